import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { fitPathForGpx } from '../../library/files/activityFiles.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { cacheGpxMetrics } from '../../library/list/metricsCache.ts';
import { correctFigures, getAllActivities } from '../../library/store/activityStore.ts';
import { deleteActivity } from '../../library/store/deletedActivities.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toGpx, toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { seeded } from '../../virtual/generator/random.ts';
import { inNewPage, on, sharingPhone, syncAddress } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);
beforeEach(() => services.reset());

const startMs = Date.UTC(2024, 4, 1, 7, 30, 10);
const ride = generateActivity('ride', 1, { startMs, minutes: 30 });

async function threePhones(): Promise<[TestPhone, TestPhone, TestPhone]> {
  return [await sharingPhone(services), await sharingPhone(services), await sharingPhone(services)];
}

const importOn = (phone: TestPhone, file: Uint8Array | string) =>
  on(phone, async () => {
    await (typeof file === 'string'
      ? phone.files.writeText('/Caches/ride', file)
      : phone.files.writeBytes('/Caches/ride', file));
    expect(await importFitFromPath('/Caches/ride')).toMatchObject({ status: 'imported' });
  });

/** The one activity of a phone, with all that belongs to it. */
const recordingOn = (phone: TestPhone) =>
  on(phone, async () => {
    const [row, ...others] = await getAllActivities();
    expect(others).toEqual([]);
    const { date, start_ms, duration_s, distance_m, gpx_path } = row!;
    const fitPath = await fitPathForGpx(gpx_path);
    return {
      figures: { date, start_ms, duration_s, distance_m },
      gpx: await phone.files.readText(gpx_path),
      fit: fitPath && (await phone.files.readBytes(fitPath)),
    };
  });

const elsewhere = toPlainGpx(generateActivity('ride', 2, { startMs: startMs + 20_000, minutes: 29 }));

describe.each([
  ['off a bike computer', 'a GPX of the same ride', toFit(ride), toPlainGpx(ride)],
  ['off a bike computer', 'what another device recorded', toFit(ride), elsewhere],
  ['off a watch, with its heart rate,', 'a GPX of the same ride', toGpx(ride), toPlainGpx(ride)],
])('a ride %s on one phone, and %s on another', (_, __, full, gpx) => {
  test.each([1, 2, 3, 4, 5, 6])(
    'in whatever order they sync, and whatever breaks off: run %s',
    async (run) => {
      const { next: chance, pick } = seeded(`recordings ${run}`);
      const [rich, poor, fresh] = await threePhones();
      await importOn(rich, full);
      await importOn(poor, gpx);
      const [whole, lesser] = [await recordingOn(rich), await recordingOn(poor)];
      const sync = (phone: TestPhone, mishap = { closesAfter: Number.POSITIVE_INFINITY, losesAnswer: 0 }) =>
        inNewPage(phone, runTalvorSync, mishap);
      for (let step = 0; step < 8; step++) {
        const closesAfter = chance() < 0.4 ? Math.floor(chance() * 25) : Number.POSITIVE_INFINITY;
        await sync(pick([rich, poor, fresh]), {
          closesAfter,
          losesAnswer: chance() < 0.3 ? Math.ceil(chance() * 7) : 0,
        });
      }
      for (const phone of [rich, poor, fresh, rich, poor, fresh]) expect(await sync(phone)).toBe(true);
      expect(await recordingOn(rich)).toEqual(whole);
      // Of the same ride, it may get the device's file too.
      expect(await recordingOn(poor)).toMatchObject({ figures: lesser.figures, gpx: lesser.gpx });
      expect(await recordingOn(fresh)).toEqual(whole);
      const late = await sharingPhone(services);
      await sync(late);
      expect(await recordingOn(late)).toEqual(whole);
    },
  );
});

test('an outing that one phone deletes goes from all that have a recording of it', async () => {
  const [rich, poor, fresh] = await threePhones();
  await importOn(rich, toFit(ride));
  await importOn(poor, toPlainGpx(ride));
  for (const phone of [rich, poor, rich, poor]) await on(phone, runTalvorSync);
  await on(poor, async () => deleteActivity((await getAllActivities())[0]!.id));
  for (const phone of [poor, rich, fresh, poor]) {
    await on(phone, runTalvorSync);
    expect(await on(phone, getAllActivities)).toEqual([]);
  }
});

describe('what older versions of the app have sent under one name', () => {
  const url = syncAddress(services);
  const headers = { 'X-Talvor-Token': 'secret' };
  const uid = '|2024-05-01T07:30';
  const file = (format: string) => `${url}?${new URLSearchParams({ blob: '1', uid, fmt: format })}`;

  /** The record of the phone with the bike computer's file, and files of whichever phone sent its own last. */
  const send = async (rich: TestPhone, gpx: string, fit?: Uint8Array) => {
    const [row] = await on(rich, getAllActivities);
    const { date, duration_s, distance_m, end_ms } = row!;
    const told = { uid, start_time: date, duration_s, distance_m, end_ms, updated_at: 1000 };
    const records = [{ ...told, activity_type: 'Cycling', has_track: true, has_fit: fit !== undefined }];
    const post = (address: string, body: BodyInit) => fetch(address, { method: 'POST', headers, body });
    await post(`${url}?c=activities`, JSON.stringify({ records, deleted: [] }));
    await post(file('gpx'), gpx);
    if (fit) await post(file('fit'), new Uint8Array(fit));
  };

  test('is never replaced by less', async () => {
    const [rich, poor, fresh] = await threePhones();
    await importOn(rich, toFit(ride));
    const whole = await recordingOn(rich);
    await send(rich, whole.gpx, toFit(ride));
    await importOn(poor, elsewhere);
    for (const phone of [poor, poor, fresh]) await on(phone, runTalvorSync);
    expect(await (await fetch(file('gpx'), { headers })).text()).toBe(whole.gpx);
    expect(await recordingOn(fresh)).toEqual(whole);
  });

  test.each([
    ['with the file of the first phone, which is taken whole', toFit(ride)],
    ['without it: the track tells the figures', undefined],
  ])('may be the track of another phone, %s', async (_, fit) => {
    const [rich, poor, fresh] = await threePhones();
    await importOn(rich, toFit(ride));
    await importOn(poor, elsewhere);
    await send(rich, elsewhere, fit);
    await on(fresh, runTalvorSync);
    expect(await recordingOn(fresh)).toEqual(await recordingOn(fit ? rich : poor));
  });

  test('tells the length that the device told, where the track alone would tell another one', async () => {
    const [rich, fresh] = await threePhones();
    await importOn(rich, elsewhere);
    const [row] = await on(rich, getAllActivities);
    await on(rich, () => correctFigures(row!.id, { ...row!, distance_m: 5500 }));
    await send(rich, elsewhere);
    await on(fresh, async () => {
      await runTalvorSync();
      for (const copy of await getAllActivities()) await cacheGpxMetrics(copy);
      await runTalvorSync();
    });
    const { records } = await (await fetch(`${url}?c=activities&since=0`, { headers })).json();
    expect(records).toMatchObject([{ uid, distance_m: 5500 }]);
  });
});
