import { afterAll, beforeEach, describe, expect, test } from 'vitest';
import { fitPathForGpx } from '../../library/files/activityFiles.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { cacheGpxMetrics } from '../../library/list/metricsCache.ts';
import {
  getAllActivities,
  getAllRecordings,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import { run as readRows } from '../../library/store/libraryDatabase.ts';
import type { SentRequest } from '../../phone/test/testHttp.ts';
import type { TestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { addWithTrack, on, sharingPhone, syncAddress } from '../test/sharingPhones.ts';
import { startServices } from '../test/standInServices.ts';
import { runTalvorSync } from './talvorSync.ts';

const services = await startServices();
afterAll(services.close);
// All tests share one set of services, so what one test has sent must be gone before the next.
beforeEach(() => services.reset());

/**
 * Months count from 0, so 4 is May: the ride starts on 2024-05-01 at 07:30:10 UTC.
 */
const startMs = Date.UTC(2024, 4, 1, 7, 30, 10);
const ride = generateActivity('ride', 1, { startMs, minutes: 30 });

async function threePhones(): Promise<[TestPhone, TestPhone, TestPhone]> {
  return [await sharingPhone(services), await sharingPhone(services), await sharingPhone(services)];
}

/**
 * Takes a GPX text or the bytes of a FIT file. Both go to the same path without an extension, so
 * the name doesn't tell the importer which format it gets.
 */
const importOn = (phone: TestPhone, file: Uint8Array | string) =>
  on(phone, async () => {
    await (typeof file === 'string'
      ? phone.files.writeText('/Caches/ride', file)
      : phone.files.writeBytes('/Caches/ride', file));
    expect(await importFitFromPath('/Caches/ride')).toMatchObject({ status: 'imported' });
  });

/** All recordings on a phone, with their figures and files. The one in the list comes first. */
const recordingsOn = (phone: TestPhone) =>
  on(phone, async () => {
    const shown = (await getAllActivities()).map(({ id }) => id);
    expect(shown).toHaveLength(1);
    // The comparator looks at its first argument only. That is enough to put the shown row before
    // a single other one, but it gives no defined order among several hidden rows.
    const rows = (await getAllRecordings()).sort((one) => (shown.includes(one.id) ? -1 : 1));
    return Promise.all(
      rows.map(async ({ date, start_ms, duration_s, distance_m, gpx_path }) => {
        // Without a FIT file the path is empty, and `fit` takes over that empty value, so
        // comparing two phones also compares whether the file exists.
        const fitPath = await fitPathForGpx(gpx_path);
        return {
          figures: { date, start_ms, duration_s, distance_m },
          gpx: await phone.files.readText(gpx_path),
          fit: fitPath && (await phone.files.readBytes(fitPath)),
        };
      }),
    );
  });

/** The same ride, recorded by another device. */
const beside = toPlainGpx({
  ...ride,
  samples: ride.samples.slice(20, -40).map((sample) => ({ ...sample, latitude: sample.latitude! + 0.0002 })),
});

describe('a name under which older versions of the app have sent files', () => {
  const url = syncAddress(services);
  const headers = { 'X-Talvor-Token': 'secret' };
  // Nothing stands before the bar, because the record names no device. The start is cut to the
  // minute, so rides starting at 07:30:10 and 07:30:40 would both get this name.
  const uid = '|2024-05-01T07:30';
  const file = (format: string) => `${url}?${new URLSearchParams({ blob: '1', uid, fmt: format })}`;

  /** The record of the phone with the bike computer's file, and files of whichever phone sent its own last. */
  const send = async (rich: TestPhone, gpx: string, fit?: Uint8Array) => {
    const [row] = await on(rich, getAllActivities);
    const { date, duration_s, distance_m, end_ms } = row!;
    // `updated_at` mustn't be 0 here, as `readRecord` would replace that with the current time.
    const reported = { uid, start_time: date, duration_s, distance_m, end_ms, updated_at: 1000 };
    const records = [{ ...reported, activity_type: 'Cycling', has_track: true, has_fit: fit !== undefined }];
    const post = (address: string, body: BodyInit) => fetch(address, { method: 'POST', headers, body });
    await post(`${url}?c=activities`, JSON.stringify({ records, deleted: [] }));
    await post(file('gpx'), gpx);
    if (fit) await post(file('fit'), new Uint8Array(fit));
  };

  // The first phone never syncs: `send` has put its share on the server. The third phone has
  // imported nothing, so both recordings can reach it only through the server, after the second
  // phone's two exchanges. The second recording lacks the first 20 and last 40 samples and lies
  // 0.0002° further north, about 22 m, so its track differs from the one under the shared name.
  test('still belongs to the same track, and another phone’s recording gets another name', async () => {
    const [rich, poor, fresh] = await threePhones();
    await importOn(rich, toFit(ride));
    const [whole] = await recordingsOn(rich);
    await send(rich, whole!.gpx, toFit(ride));
    await importOn(poor, beside);
    const [lesser] = await recordingsOn(poor);
    for (const phone of [poor, poor, fresh]) await on(phone, runTalvorSync);
    expect(await (await fetch(file('gpx'), { headers })).text()).toBe(whole!.gpx);
    for (const phone of [poor, fresh]) expect(await recordingsOn(phone)).toEqual([whole, lesser]);
  });

  // The record carries the first phone's figures, but the track under its name is the second
  // phone's. With the FIT file, the new phone can restore both recordings. Without it, only the
  // track's own recording is left, and its figures must equal those that the second phone got by
  // importing it, not those in the record.
  test.each([
    ['next to the first phone’s FIT file: both recordings arrive', toFit(ride)],
    ['without a FIT file: the figures come from the track', undefined],
  ])('may hold another phone’s track, %s', async (_, fit) => {
    const [rich, poor, fresh] = await threePhones();
    await importOn(rich, toFit(ride));
    await importOn(poor, beside);
    await send(rich, beside, fit);
    await on(fresh, runTalvorSync);
    const [whole, lesser] = [...(await recordingsOn(rich)), ...(await recordingsOn(poor))];
    expect(await recordingsOn(fresh)).toEqual(fit ? [whole, lesser] : [lesser]);
  });

  test('keeps the distance that the device measured, where the track alone gives another one', async () => {
    const [rich, fresh] = await threePhones();
    await importOn(rich, beside);
    const [row] = await on(rich, getAllActivities);
    // Set before `send`, so that the record reports 5500 m while the track still yields its own
    // distance.
    await on(rich, () => updateImportedActivity(row!.id, { distance_m: 5500 }));
    await send(rich, beside);
    await on(fresh, async () => {
      await runTalvorSync();
      // Works out figures from the track between the two exchanges. If that replaced the reported
      // distance, the second exchange could carry the wrong value to the server.
      for (const copy of await getAllActivities()) await cacheGpxMetrics(copy);
      await runTalvorSync();
    });
    // `since=0` asks for all records. `toMatchObject` also compares the array's length, so a
    // second record would fail the test.
    const { records } = await (await fetch(`${url}?c=activities&since=0`, { headers })).json();
    expect(records).toMatchObject([{ uid, distance_m: 5500 }]);
  });
});

// Three recordings start within the same minute, two on one phone and one on the other, so they
// can't all have the usual name. After three exchanges the first phone knows all of them, and its
// database is then put back into the state before the update.
test('an update keeps the names that the previous version had noted, and transfers no file again', async () => {
  const [own, other] = await threePhones();
  const run = { date: '2024-05-01T07:30:10.000Z' };
  await addWithTrack(own, '20240501T073010', run);
  await addWithTrack(own, '20240501T073040', { date: '2024-05-01T07:30:40.000Z', duration_s: 7200 });
  await addWithTrack(other, 'other', { ...run, duration_s: 3700 });
  for (const phone of [own, other, own]) await on(phone, runTalvorSync);
  const names = () => readRows('SELECT id, uid FROM activities ORDER BY id');
  const before = await on(own, names);
  expect(before).toHaveLength(3);
  // Empties the names in the database, since `adoptEarlierNames` only names rows without a `uid`.
  // The same names go into the preferences, by the row's id.
  await on(own, () => readRows("UPDATE activities SET uid = ''"));
  await own.preferences.setItem(
    'talvor.sync.taken',
    JSON.stringify(Object.fromEntries(before.map(({ id, uid }) => [id, uid]))),
  );
  // Without this flag, `adoptEarlierNames` returns at once and the noted names are never read.
  await own.preferences.setItem('talvor.sync.repull.kcal1', '1');
  // Counts the requests so far, so that only those made after the update are examined.
  const asked = own.http.requests.length;
  await on(own, runTalvorSync);
  const requests = own.http.requests.slice(asked);
  // A request with a range header fetches only part of a file. One for each of the three
  // recordings is expected, and none of the remaining requests may transfer a recording's file in
  // either direction.
  const isLook = ({ headers }: SentRequest) => headers.range !== undefined;
  expect(requests.filter(isLook)).toHaveLength(3);
  expect(
    requests.filter((one) => !isLook(one)).map(({ method, url }) => `${method} ${url.split('?')[1]}`),
  ).toEqual(['GET c=activities&since=0', 'GET blob=1&uid=server&fmt=gpx', 'POST c=activities']);
  expect(await on(own, names)).toEqual(before);
});
