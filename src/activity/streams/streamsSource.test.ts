/*
 * Exercises streamsSource against a test phone with scripted HTTP answers and its own files. The
 * cases follow a recording from download to stored file to decoded cache, then cover the messages
 * for failures, the refresh of zones and the filter on planned workouts. The order of calls inside
 * a test matters, since later ones build on what earlier ones stored.
 */
import { gzipSync } from 'node:zlib';
import { beforeEach, expect, test } from 'vitest';
import { getAverageHeartRates, saveActivityMetrics } from '../../library/store/activityStore.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { intervalsApi, saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { getPlanned, getStreams, getZoneGroups } from './streamsSource.ts';

const fit = toFit(generateActivity('run', 1, { minutes: 5 }));

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

test('a FIT file from the training log is fetched once and kept', async () => {
  const activity = { id: 'icu:i1', gpx_path: '' };
  await expect(getStreams(activity)).rejects.toThrow('Connect intervals.icu in Settings');
  // Saved so that the download has something to forget.
  await saveActivityMetrics(activity.id, 1, '{}', { avgHr: 100 });

  await saveIntervalsIcuCredentials('i7', 'key');
  // This answer isn't FIT, so the download goes on to the second address, whose gzipped bytes it
  // unpacks.
  phone.http.answer(`${intervalsApi()}/activity/i1/file`, { text: '<gpx/>' });
  phone.http.answer(`${intervalsApi()}/activity/i1/fit-file`, { bytes: gzipSync(fit) });
  expect((await getStreams(activity))?.channels).toContain('hr');
  // Values from before, when the list didn't know the file, are forgotten.
  expect(await getAverageHeartRates()).toEqual(new Map());
  const asked = phone.http.requests.length;

  // Twelve other files push it out of memory.
  for (let i = 0; i < 12; i++) {
    // Eleven would still fit beside the first recording; the twelfth is the 13th entry and evicts
    // it.
    await phone.files.writeBytes(`${phone.files.documents}/activities/run${i}.fit`, fit);
    await getStreams({ id: `run${i}`, gpx_path: '' });
  }
  // Decoded anew from the stored file, so no request is added.
  expect((await getStreams(activity))?.channels).toContain('hr');
  expect(phone.http.requests).toHaveLength(asked);
});

test.each([
  [403, 'doesn’t accept the athlete ID and key'],
  [429, 'too many requests'],
  [500, 'working at the moment'],
  [404, 'has no FIT file for this activity'],
  [200, 'gave an answer that can’t be read'],
])('the error for status %d from the training log says what is wrong', async (status, message) => {
  await saveIntervalsIcuCredentials('i7', 'key');
  // The pattern matches both download addresses, so a 404 is met twice before the last message.
  phone.http.answer(/i1/, { status, text: '<html>' });
  const asked = getStreams({ id: 'icu:i1', gpx_path: '' });
  await expect(phone.clock.during(asked)).rejects.toThrow(new RegExp(message));
});

test('an activity without a FIT has no streams, and one whose FIT is damaged says so', async () => {
  // The id isn't one from the log, so nothing is downloaded.
  const activity = { id: '20260101T100000', gpx_path: '/nowhere/a.gpx' };
  expect(await getStreams(activity)).toBeNull();
  await phone.files.writeBytes('/nowhere/a.fit', Uint8Array.of(...fit.slice(0, 14), 5, 0, 0));
  await expect(getStreams(activity)).rejects.toThrow('damaged');
});

test('zones come from the stored copy, which the next look refreshes', async () => {
  await saveIntervalsIcuCredentials('i7', 'key');
  const address = `${intervalsApi()}/athlete/i7/sport-settings`;
  phone.http.answer(address, { json: [{ types: ['Ride'], ftp: 250 }] });
  expect((await getZoneGroups())[0]).toMatchObject({ types: ['Ride'], ftp: 250, hr_zones: null });
  phone.http.answer(address, { json: [{ types: ['Ride'], ftp: 260 }] });
  // The old value comes back at once, while the request for 260 runs unawaited; hence the polling
  // below.
  expect((await getZoneGroups())[0]?.ftp).toBe(250);
  await expect.poll(async () => (await getZoneGroups())[0]?.ftp).toBe(260);
  // Not a list, so even a forced refresh falls back to the stored 260.
  phone.http.answer(address, { json: { error: 'maintenance' } });
  expect((await getZoneGroups(true))[0]?.ftp).toBe(260);
});

test('only workouts with steps count as planned, and only a complete date is requested', async () => {
  await saveIntervalsIcuCredentials('i7', 'key');
  const planned = { name: 'Ramp', type: 'Ride', workout_doc: { steps: [{ duration: 60 }] } };
  const address = `${intervalsApi()}/athlete/i7/events?oldest=2026-01-02&newest=2026-01-02T23:59:59&category=WORKOUT`;
  phone.http.answer(address, { json: [{ name: 'Note', workout_doc: { steps: [] } }, planned] });
  expect(await getPlanned('2026-01-02')).toEqual([planned]);
  // Month and day need two digits, and the empty answer comes before any request.
  expect(await getPlanned('2026-1-2')).toEqual([]);
});
