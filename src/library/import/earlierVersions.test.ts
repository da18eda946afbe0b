/*
 * Fills a library with mistakes of earlier versions, runs the migration, settleRest and
 * correctEarlier over it, and checks the list and the gear ledger. Times are minutes from one
 * fixed start, so overlaps can be read off the numbers. The clock is moved while gear is made,
 * because the correction weighs a part's age against the ride's start.
 */
import { expect, test } from 'vitest';
import { DAY_MS } from '../../base/calendarDays.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { writeGpxFile } from '../files/activityFiles.ts';
import { crediting, getGearLedger } from '../gear/activityGear.ts';
import { newGear, setAssignments, upsertGear } from '../gear/gearStore.ts';
import { getAllActivities, markActivitySynced, saveActivityMetrics } from '../store/activityStore.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { openAndMigrate } from '../store/schema.ts';
import { correctEarlier } from './earlierVersions.ts';
import { settleRest } from './settle.ts';

const startMs = Date.UTC(2026, 4, 1, 7);
const at = (minute: number) => new Date(startMs + minute * 60_000).toISOString();
/**
 * Negative minutes lie before startMs. The empty gpx_path matters: correctEarlier skips rows
 * without a track file, so it reads only the ride again.
 */
const activity = (
  id: string,
  minute: number,
  minutes: number,
  distance_m: number,
  activity_type: string,
) => ({
  id,
  date: at(minute),
  start_ms: startMs + minute * 60_000,
  end_ms: startMs + (minute + minutes) * 60_000,
  duration_s: minutes * 60,
  distance_m,
  activity_type,
  d_plus: 0,
  synced_at: 1,
  gpx_path: '',
  beside: '',
});

test('what the previous version got wrong is corrected by itself', async () => {
  const phone = installTestPhone();
  phone.clock.set(startMs - 300 * DAY_MS);
  const [bike, shoes] = [newGear('Bike', 'Bike'), newGear('Shoes', 'Shoes')];
  phone.clock.set(startMs + 5 * DAY_MS);
  const chain = newGear('Chain', 'Other', bike.id);
  for (const gear of [bike, shoes, chain]) await upsertGear(gear);
  // The setup credits neither the run nor the next ride, so their gear in the final ledger has to
  // come from these assignments.
  await setAssignments('Running', [shoes.id]);
  await setAssignments('Cycling', [bike.id]);

  // The gym session hid the run, and was credited to its shoes.
  const gym = { ...activity('icu:1', 0, 90, 0, 'Weight training'), date: at(0).slice(0, 19) };
  const jog = activity('run', 30, 20, 4000, 'Running');
  await markActivitySynced(gym, { ...jog, beside: gym.id });

  // The file contains the track twice, so the ride counted as twice as long, began half an hour too early, and hid the
  // next one.
  const ride = generateActivity('ride', 1, { startMs: startMs + DAY_MS, minutes: 60 });
  const gpx = toPlainGpx(ride);
  const trk = /<trk>[\s\S]*<\/trk>/.exec(gpx)![0];
  const path = await writeGpxFile('ride', gpx.replace(trk, trk + trk), true);
  // 1410 is 30 minutes before the true start at 1440, and 1410 + 124 = 1534 runs past 1510, where
  // the next ride starts. Read again, the ride lasts about 60 minutes; 124 is more than 60 × 1.5 =
  // 90, so its figures are replaced.
  const doubled = activity('ride', 1410, 124, 60_000, 'Cycling');
  const next = activity('next', 1440 + 70, 50, 9000, 'Cycling');
  await markActivitySynced({ ...doubled, gpx_path: path! }, { ...next, beside: 'ride' });
  await saveActivityMetrics('ride', 1, JSON.stringify({ durationS: 7440, maxSpeedMh: 0 }), {});
  // What a handheld calls a hike stays hidden behind the tour, even before the correction.
  const tour = activity('tour', -1440, 100, 40_000, 'Cycling');
  await markActivitySynced(tour, { ...activity('hike', -1440, 99, 39_000, 'Hiking'), beside: tour.id });
  // The chain is newer than the ride.
  await runTogether(
    [
      { ...gym, gear_id: shoes.id },
      { ...doubled, gear_id: bike.id },
      { ...doubled, gear_id: chain.id },
    ].map(crediting),
  );

  // Makes openAndMigrate take the library for one of schema version 3.
  await run('PRAGMA user_version = 3');
  await openAndMigrate();
  expect((await getAllActivities()).map(({ id }) => id)).not.toContain('hike');
  await settleRest();
  await correctEarlier();
  const all = await getAllActivities();
  expect(all.find(({ id }) => id === ride.sport)?.start_ms).toBe(ride.startMs);
  const shown = all.map(({ id, distance_m }) => [id, Math.round(distance_m / 1000)]);
  expect(shown).toEqual([
    ['next', 9],
    ['ride', 32],
    ['run', 4],
    ['icu:1', 0],
    ['tour', 40],
  ]);
  const credited = (await getGearLedger()).map(({ gearId, distanceM }) => [
    gearId,
    Math.round(distanceM / 1000),
  ]);
  // The order of the ledger doesn't matter, so both sides are sorted. The chain has no line, as it
  // was made four days after the ride, and the shoes' 4 km are the run's.
  expect(credited.sort()).toEqual(
    [
      [bike.id, 32],
      [bike.id, 9],
      [shoes.id, 4],
    ].sort(),
  );
});
