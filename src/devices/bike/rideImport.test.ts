import { beforeEach, expect, test } from 'vitest';
import { deleteActivityFiles } from '../../library/files/activityFiles.ts';
import { getGearLedger } from '../../library/gear/activityGear.ts';
import { newGear, setAssignments, upsertGear } from '../../library/gear/gearStore.ts';
import { deleteActivity } from '../../library/import/deletedActivities.ts';
import type { SyncProgress } from '../../library/import/syncProgress.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import { getAllActivities, markActivitySynced } from '../../library/store/activityStore.ts';
import { startFitFile } from '../../virtual/generator/fitFile.ts';
import { totalsOf } from '../../virtual/generator/totals.ts';
import { type PhoneWithBikes, phoneWithBikes } from '../../virtual/test/phoneWithBikes.ts';
import { activityOf } from '../../virtual/watch/watchLogs.ts';
import { syncBrytonRides } from './bryton/rideImport.ts';
import { importRides } from './importRides.ts';
import { syncMageneRides } from './magene/rideImport.ts';

let bikes: PhoneWithBikes;
let reports: SyncProgress[];
beforeEach(() => {
  bikes = phoneWithBikes();
  reports = [];
});

const onProgress = (progress: SyncProgress) => void reports.push(progress);
const importBryton = () => bikes.during(syncBrytonRides(onProgress));
const importMagene = () => bikes.during(syncMageneRides(bikes.magene.address, onProgress));
const filesOf = async (ending: string) => {
  const files = await bikes.phone.files.sizesBelow(`${bikes.phone.files.documents}/activities`);
  return [...files].filter(([path, size]) => path.endsWith(ending) && size > 0).length;
};

/** An activity that came from elsewhere. */
async function fromElsewhere(startMs: number, duration_s: number): Promise<string> {
  const id = `other ${startMs}`;
  await markActivitySynced({
    id,
    synced_at: 1,
    gpx_path: '',
    date: new Date(startMs).toISOString(),
    duration_s,
    distance_m: 20_000,
    d_plus: 0,
    activity_type: 'Cycling',
  });
  return id;
}

test('each ride on a Bryton is imported once, with the device’s own figures', async () => {
  const { bryton } = bikes;
  expect(await importBryton()).toBe(3);
  await adoptOrphanGpx();
  const newest = activityOf(bryton.state.rides.at(-1)!);
  const [activity] = await getAllActivities();
  expect(activity).toMatchObject({
    date: new Date(newest.startMs).toISOString(),
    activity_type: 'Cycling',
    distance_m: Math.round(totalsOf(newest).distanceM * 10) / 10,
  });

  await deleteActivity(activity!.id);
  bryton.record('ride');
  expect(await importBryton()).toBe(1);
  expect(reports.at(-1)).toEqual({ phase: 'done', current: 1, total: 1, newCount: 1 });
  expect(await importBryton()).toBe(0);
});

test('a ride that another device recorded too is shown once, and stays away if the user deleted that recording', async () => {
  const [recorded, deleted, falseStart] = bikes.bryton.state.rides.map(activityOf);
  const seconds = (ride: typeof recorded) => totalsOf(ride!).elapsedS;
  await fromElsewhere(recorded!.startMs + 60_000, seconds(recorded));
  await deleteActivity(await fromElsewhere(deleted!.startMs - 60_000, seconds(deleted)));
  await fromElsewhere(falseStart!.startMs + 200_000, 130);
  await importBryton();
  expect(await getAllActivities()).toHaveLength(2);
  expect(await importBryton()).toBe(0);
  expect(reports.at(-1)).toMatchObject({ phase: 'done', total: 0 });
});

test('rides add to the wear of their sport’s default gear', async () => {
  const bike = newGear('Bike', 'Bike');
  await upsertGear(bike);
  await setAssignments('Cycling', [bike.id]);
  const count = await importBryton();
  await adoptOrphanGpx();
  expect(await getGearLedger()).toHaveLength(count);
});

test('a cable that is pulled midway is reported, and the next import gets the rest', async () => {
  const { bryton, phone } = bikes;
  bryton.control.delay(100);
  const importing = syncBrytonRides(onProgress);
  while (!reports.some(({ newCount }) => newCount === 1)) await phone.clock.advance(20);
  bryton.unplug();
  expect(await bikes.during(importing)).toBe(0);
  expect(reports.at(-1)).toMatchObject({
    phase: 'error',
    error: 'The Bryton was unplugged too early. Sync again to load the rest.',
  });
  bryton.plugIn();
  expect(await importBryton()).toBe(2);
  expect([await filesOf('.gpx'), await filesOf('.fit')]).toEqual([3, 3]);
});

test('a phone without room is reported, and the rides are imported once there is some', async () => {
  const { phone } = bikes;
  phone.files.fail = (_, path) => path.includes('activities/');
  for (const importRides of [importBryton, importMagene]) {
    expect(await importRides()).toBe(0);
    expect(reports.at(-1)).toMatchObject({ phase: 'error', error: expect.stringMatching(/./) });
  }
  phone.files.fail = () => false;
  expect([await importBryton(), await importMagene()]).toEqual([3, 2]);
});

test('if a Magene disconnects in the middle of a file, the next import still gets every ride whole', async () => {
  const { magene, phone } = bikes;
  magene.record('ride');
  const importing = syncMageneRides(magene.address, onProgress);
  while (!reports.some(({ newCount }) => newCount === 1)) await phone.clock.advance(20);
  await phone.clock.advance(100);
  magene.switchOff();
  expect(await bikes.during(importing)).toBe(0);
  expect(reports.at(-1)).toMatchObject({ phase: 'error', error: 'The C406 is not connected' });
  expect([await filesOf('.gpx'), await filesOf('.fit')]).toEqual([1, 1]);

  magene.switchOn();
  expect(await importMagene()).toBe(2);
  expect(await importMagene()).toBe(0);
  await adoptOrphanGpx();
  expect((await getAllActivities()).map(({ date }) => Date.parse(date)).sort()).toEqual(
    magene.memory.rides.map(({ startMs }) => startMs),
  );
});

test('a Magene that never lists its rides counts as a failure, not as an empty device', async () => {
  bikes.magene.control.answerNext('write', undefined);
  expect(await importMagene()).toBe(0);
  expect(reports.at(-1)).toMatchObject({ phase: 'error', error: 'The C406 didn’t send its activities' });
});

const START = 1_100_000_000;
/** A file with a summary and nothing else. */
function summaryFile(startS: number, seconds: number, metres: number): Uint8Array {
  const file = startFitFile();
  const fields = [2, 7, 9].map((field) => [field, 'uint32'] as const);
  file.message(18, fields, [startS, seconds * 1000, metres * 100]);
  return file.finish();
}

const importers = { Bryton: () => importBryton(), Magene: () => importMagene() };
const ridesOf = { Bryton: () => bikes.bryton.state.rides, Magene: () => bikes.magene.memory.rides };

test.each(['Bryton', 'Magene'] as const)(
  'a ride on a %s that continues after an import is imported whole',
  async (bike) => {
    const [importRides, rides] = [importers[bike], ridesOf[bike]()];
    const latest = rides.at(-1)!;
    latest.recordedMs = 1_800_000;
    expect(await importRides()).toBe(rides.length);
    await adoptOrphanGpx();
    const lengths = async () =>
      (await getAllActivities()).map(({ duration_s }) => duration_s).sort((a, b) => a - b);
    expect(Math.min(...(await lengths()))).toBeCloseTo(1800, -2);
    // It was the latest, but is no longer.
    latest.recordedMs = undefined;
    bikes[bike === 'Bryton' ? 'bryton' : 'magene'].record('ride');
    expect(await importRides()).toBe(2);
    await adoptOrphanGpx();
    expect(await lengths()).toEqual(
      rides.map((ride) => Math.round(totalsOf(activityOf(ride)).timerS)).sort((a, b) => a - b),
    );
    expect(await importRides()).toBe(0);
  },
);

test('a ride that was read in its first minute is imported once it is long enough', async () => {
  const { rides } = bikes.bryton.state;
  rides.at(-1)!.recordedMs = 15_000;
  expect(await importBryton()).toBe(rides.length - 1);
  rides.at(-1)!.recordedMs = undefined;
  expect(await importBryton()).toBe(1);
});

test('a latest ride that the user deleted is imported again if it continues', async () => {
  const latest = bikes.bryton.state.rides.at(-1)!;
  latest.recordedMs = 1_800_000;
  await importBryton();
  await adoptOrphanGpx();
  const [newest] = await getAllActivities();
  await deleteActivity(newest!.id);
  await deleteActivityFiles(newest!.gpx_path);
  expect(await importBryton()).toBe(0);
  latest.recordedMs = undefined;
  expect(await importBryton()).toBe(1);
});

test('an import waits for a long ride as long as data arrives, and reports a ride that stops midway', async () => {
  // Seven bytes at a time.
  bikes = phoneWithBikes({ magene: { mtu: 23 } });
  const { magene, phone } = bikes;
  magene.memory.rides[0]!.minutes = 150;
  let passing = 500;
  const { on } = magene.module;
  phone.native.modules.MageneBle = {
    ...magene.module,
    on: (name, listener) =>
      on(name, (event) => (event.ch === 'cc02' || passing-- > 0 ? listener(event) : undefined)),
  };
  const importInSeconds = async () => {
    const began = phone.clock.now();
    const count = await importMagene();
    return { count, seconds: (phone.clock.now() - began) / 1000 };
  };
  expect(await importMagene()).toBe(0);
  expect(reports.at(-1)).toMatchObject({ phase: 'done', total: 2, missingCount: 2 });
  passing = Number.POSITIVE_INFINITY;
  const whole = await importInSeconds();
  expect(whole.count).toBe(2);
  expect(whole.seconds).toBeGreaterThan(25);
  // Checking the latest ride's size is enough.
  const again = await importInSeconds();
  expect(again.count).toBe(0);
  expect(again.seconds).toBeLessThan(3);
});

test('rides that are junk or already there aren’t counted as new, and none is read again', async () => {
  const rides = new Map(
    [
      ['junk', 0, 45, 80],
      ['short but far', 0, 45, 150],
      ['after a false start', 60, 1800, 9000],
      ['at the same time', 90, 1800, 9000],
      ['way back', 3660, 1800, 9000],
    ].map(([id, afterS, seconds, metres]) => [
      `c406_${id}`,
      summaryFile(START + Number(afterS), Number(seconds), Number(metres)),
    ]),
  );
  const read = async (id: string) => rides.get(id)!;
  const importAll = () => importRides({ ids: [...rides.keys()], read, creator: '' }, () => {});
  expect(await importAll()).toMatchObject({ total: 5, newCount: 3 });
  expect(await getAllActivities()).toHaveLength(3);
  expect(await importAll()).toMatchObject({ total: 0, newCount: 0 });
});
