/*
 * Brings cut and shifted copies of one generated ride to `takeRecording`, and checks its answers,
 * the rows and the files that remain. The calls within the test build on each other, so their
 * order matters: each answer depends on what the library already holds.
 */
import { beforeEach, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { type GeneratedActivity, generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { fitToGpx } from '../formats/fitActivity.ts';
import { getAllActivities, getAllRecordings } from '../store/activityStore.ts';
import { showInList, standAlone } from './settle.ts';
import { takeRecording } from './takeRecording.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

const ride = generateActivity('ride', 1, { startMs: Date.UTC(2026, 4, 1, 7, 30, 15), minutes: 60 });
/**
 * Cuts by seconds from the start, both ends included, and moves the track north by `asideM`.
 * Unmoved cuts keep the ride's own samples, so they count as parts of it; the phone's 4 m make it
 * another recording.
 */
const between = (activity: GeneratedActivity, fromS: number, toS: number, asideM = 0): GeneratedActivity => {
  const [startMs, endMs] = [activity.startMs + fromS * 1000, activity.startMs + toS * 1000];
  const samples = activity.samples
    .filter(({ timeMs }) => timeMs >= startMs && timeMs <= endMs)
    .map((sample) => ({ ...sample, latitude: sample.latitude! + asideM / 111_000 }));
  return { ...activity, startMs, endMs, samples };
};
const takeFit = (id: string, activity: GeneratedActivity) => {
  const fit = toFit(activity);
  return takeRecording({ id, fit, gpx: fitToGpx(fit) });
};
const takeGpx = (id: string, activity: GeneratedActivity) => takeRecording({ id, gpx: toPlainGpx(activity) });

test('each is kept, and the outing shown once', async () => {
  expect(await takeGpx('phone', between(ride, 0, 3600, 4))).toEqual({ taken: 'new', id: 'phone' });
  expect(await takeFit('bike', between(ride, 0, 1200))).toEqual({ taken: 'beside', id: 'bike' });
  expect(await takeFit('bike', ride)).toEqual({ taken: 'more', id: 'bike' });
  expect(await takeFit('again', ride)).toEqual({ taken: 'known', id: 'bike' });
  expect(await takeFit('part', between(ride, 100, 2000))).toEqual({ taken: 'known', id: 'bike' });
  expect((await getAllActivities()).map(({ id }) => id)).toEqual(['bike']);
  expect((await getAllRecordings()).map(({ id, beside }) => [id, beside])).toEqual([
    ['bike', ''],
    ['phone', 'bike'],
  ]);
  await showInList('phone');
  expect((await getAllActivities()).map(({ id }) => id)).toEqual(['phone']);
  // Undoes the pairing, so both are listed until one of them is chosen again.
  await standAlone('bike');
  expect(await getAllActivities()).toHaveLength(2);
  await showInList('phone');
  // The phone's GPX and the bike's GPX and FIT. The files of the bike's first 20 minutes went when
  // the whole ride replaced them, and the known copies left none.
  expect(await phone.files.list('/Documents/activities')).toHaveLength(3);
});
