/*
 * Checks that recordings of one ride end up as a single activity, whichever way and in whatever
 * order they arrive. The first test brings whole and cut files of the same recording through file
 * import, direct storing and watch sync, in an order drawn from a seed, and ends with the complete
 * ride. The second brings recordings by different devices, derived from the watch's log with other
 * start and end times. Both adopt orphaned GPX files after each arrival, before they look at the
 * list.
 */
import { expect, test } from 'vitest';
import { fitPathForGpx } from '../../library/files/activityFiles.ts';
import { fitToGpx } from '../../library/formats/fitActivity.ts';
import { getGearLedger } from '../../library/gear/activityGear.ts';
import { newGear, setAssignments, upsertGear } from '../../library/gear/gearStore.ts';
import { addRecording } from '../../library/import/addRecording.ts';
import { importFitFromPath } from '../../library/import/importActivity.ts';
import { adoptOrphanGpx } from '../../library/list/adoptOrphanGpx.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import type { GeneratedActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { seeded } from '../../virtual/generator/random.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { recordActivity } from '../../virtual/watch/virtualWatch.ts';
import { activityOf } from '../../virtual/watch/watchLogs.ts';
import { runSync } from './syncRun.ts';

/** A ride that was recorded once, and arrives in parts or as a whole, from every possible source. */
async function rideFromAllSources(seed: number) {
  // The run's number seeds every choice, so a failing run can be repeated with the same parts in
  // the same order.
  const { next: chance, pick } = seeded(`parts ${seed}`);
  const { phone, plugIn } = phoneWithWatch();
  const watch = plugIn('Emu', { logs: [] });
  await recordActivity(watch, 'ride');
  const log = watch.logs[0]!;
  const [fit, gpx] = [toFit(activityOf(log)), new TextEncoder().encode(toPlainGpx(activityOf(log)))];
  // Keeps the first 20 to 95 % of the bytes, so the file breaks off wherever the cut falls, even
  // within a record.
  const partOf = (file: Uint8Array) => file.slice(0, file.length * (0.2 + 0.75 * chance()));
  const importFile = async (file: Uint8Array) => {
    await phone.files.writeBytes('/Caches/ride', file);
    await importFitFromPath('/Caches/ride');
  };
  // The id is the same each time, so a later arrival meets what an earlier one stored under it.
  const store = async (fit: Uint8Array) => addRecording({ id: 'bryton_1', gpx: fitToGpx(fit), fit });
  const sync = (forceRefresh: boolean) => runSync(() => {}, undefined, { forceRefresh });
  const sources = [
    () => importFile(partOf(pick([fit, gpx]))),
    () => importFile(pick([fit, gpx])),
    () => store(pick([fit, partOf(fit)])),
    async () => {
      const part = pick([fit, partOf(fit)]);
      const track = fitToGpx(part);
      await addRecording({ id: 'garmin_1', ...pick([{ gpx: track, fit: part }, { gpx: track }]) });
    },
    () => sync(chance() < 0.5),
    async () => {
      // For this one sync the log covers only 0.2 to 1.2 hours; with a draw of 0.5 it is 0.7
      // hours, or 2,520,000 ms. The limit is lifted afterwards, so that a later sync can deliver
      // the whole ride.
      log.recordedMs = 3_600_000 * (0.2 + chance());
      await sync(true);
      log.recordedMs = undefined;
    },
  ];
  return { arrive: () => pick(sources)(), arriveWhole: () => importFile(fit) };
}

test.each(Array.from({ length: 8 }, (_, at) => at))(
  'in whatever order parts of a ride arrive, nothing is lost, and the complete ride leaves one activity: run %s',
  async (seed) => {
    const { arrive, arriveWhole } = await rideFromAllSources(seed);
    const bike = newGear('Bike', 'Bike');
    await upsertGear(bike);
    // The bike is assigned before anything arrives, so that the ledger can show at the end whether
    // the ride was counted once.
    await setAssignments('Cycling', [bike.id]);
    let longest = 0;
    for (const next of [arrive, arrive, arrive, arrive, arrive, arriveWhole]) {
      await next();
      await adoptOrphanGpx();
      const lengths = (await getAllActivities()).map(({ distance_m }) => distance_m);
      // A new arrival may shorten the longest activity by less than 6 %: after 20 km, more than
      // 18.8 km must remain. In the first round any distance above 0 will do, but an empty list
      // fails, as its maximum is -Infinity.
      expect(Math.max(...lengths)).toBeGreaterThan(longest * 0.94);
      longest = Math.max(...lengths);
    }
    const [whole, ...others] = await getAllActivities();
    expect(others).toEqual([]);
    expect(await fitPathForGpx(whole!.gpx_path)).not.toBeNull();
    // A precision of -2 allows a difference of less than 50 m. Distance left over from replaced
    // parts would exceed that, or add another entry.
    expect(await getGearLedger()).toMatchObject([{ distanceM: expect.closeTo(whole!.distance_m, -2) }]);
  },
);

/**
 * What another device recorded of the same activity, switched on and off at other times, and some metres to the side.
 */
function byOtherDevice(activity: GeneratedActivity, fromS: number, toS: number): GeneratedActivity {
  const [startMs, endMs] = [activity.startMs + fromS * 1000, activity.endMs - toS * 1000];
  // The track swings to both sides by up to fromS / 600,000 degrees of latitude: with 60 s that is
  // 0.0001°, about 11 m.
  const samples = activity.samples
    .filter(({ timeMs }) => timeMs >= startMs && timeMs <= endMs)
    .map((sample, i) => ({ ...sample, latitude: sample.latitude! + (Math.sin(i / 40) * fromS) / 600_000 }));
  return { ...activity, startMs, endMs, samples };
}

test.each([
  ['watch bike handheld', 1],
  ['handheld bike watch', 1],
  ['handheld watch bike', 1],
  ['bike handheld watch', 1],
  ['early watch handheld', 1],
  ['early handheld watch', 1],
])('a ride recorded by several devices (%s) is listed once, with its device’s file', async (order, count) => {
  const { plugIn } = phoneWithWatch();
  const watch = plugIn('Emu', { logs: [] });
  await recordActivity(watch, 'ride');
  const ride = activityOf(watch.logs[0]!);
  const trackOf = async (fromS: number, toS: number) =>
    addRecording({ id: 'garmin_1', gpx: toPlainGpx(byOtherDevice(ride, fromS, toS)) });
  const sources: Record<string, () => Promise<unknown>> = {
    watch: () => runSync(() => {}),
    bike: async () => {
      const fit = toFit(byOtherDevice(ride, 60, 40));
      await addRecording({ id: 'bryton_1', gpx: fitToGpx(fit), fit });
    },
    handheld: () => trackOf(20, 120),
    // It was switched off during the ride.
    early: () => trackOf(40, 2400),
  };
  for (const source of order.split(' ')) {
    await sources[source]!();
    await adoptOrphanGpx();
  }
  const rows = await getAllActivities();
  expect(rows).toHaveLength(count);
  const files = await Promise.all(rows.map(({ gpx_path }) => fitPathForGpx(gpx_path)));
  // The handheld brings only GPX, so the one activity left must have the FIT file of the watch or
  // the bike, even if the handheld came first.
  expect(files.filter(Boolean)).toHaveLength(1);
});
