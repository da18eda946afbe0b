/*
 * Makes up a few outings from a seed, has simulated devices record them, and checks that the
 * library's list comes out the same however the recordings arrive. A story first adds whole and
 * cut-off copies, some while the app is being closed, then adds the complete recordings in
 * shuffled order and measures the result against the outings. It goes on to compare, repeat,
 * choose and delete, and ends by filling an empty phone in another order. Randomness comes from
 * one generator per seed, so an extra draw anywhere changes the rest of that story. Helpers read
 * the module's `phone` when they are called, because it is replaced during a story.
 */
import { expect, test } from 'vitest';
import { HOUR_MS } from '../../base/calendarDays.ts';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { startFitFile } from '../../virtual/generator/fitFile.ts';
import { type Random, seeded } from '../../virtual/generator/random.ts';
import { parseAnyFit, parsedFitToGpx } from '../formats/fitActivity.ts';
import { writeActivityGpx } from '../formats/gpxWriter.ts';
import { getGearCredits } from '../gear/activityGear.ts';
import { newGear, setAssignments, upsertGear } from '../gear/gearStore.ts';
import { adoptOrphanGpx } from '../list/adoptOrphanGpx.ts';
import { deleteOuting } from '../list/deleteListed.ts';
import { findWhole } from '../outings/trackComparison.ts';
import { isSpecified } from '../sports/sportNames.ts';
import { type ActivityRow, getAllActivities, getAllRecordings } from '../store/activityStore.ts';
import { run } from '../store/libraryDatabase.ts';
import { addRecording } from './addRecording.ts';
import { readFiles } from './recordingFiles.ts';
import { settle, settleRest, showInList } from './settle.ts';

/**
 * A few days in somebody's life, as their devices recorded them. Each outing was recorded by some of them: cut off,
 * late, early or twice.
 */

const STEP_MS = 60_000;
/**
 * Speeds in metres per second. The keys also serve as sport names for the gear and for rows from
 * the log.
 */
const SPORTS = { Cycling: 7, Running: 3, Hiking: 1.2 } as const;
type Sport = keyof typeof SPORTS;

interface Outing {
  /** The end of its recordings' ids. */
  key: string;
  startMs: number;
  endMs: number;
  sport: Sport;
  /** The latitude where it began, in degrees. */
  from: number;
}

/** What one device recorded of an outing. */
interface Recording {
  id: string;
  outing: Outing;
  startMs: number;
  endMs: number;
  /**
   * Shift to the east, counted in metres of latitude. At 46° north the real distance is about 0.7
   * of it.
   */
  asideM: number;
  isFit: boolean;
}

interface Point {
  ms: number;
  lat: number;
  lon: number;
  /**
   * Covered since the outing began, not since the recording did, and including any drive
   * afterwards.
   */
  metres: number;
}

/**
 * Metres per second of a device that was left on after the outing.
 */
const DRIVING = 22;
/**
 * Degrees of latitude in one metre.
 */
const METRES = 1 / 111_195;

function pointsOf({ outing, startMs, endMs, asideM }: Recording): Point[] {
  const points: Point[] = [];
  const speed = SPORTS[outing.sport];
  // Points lie on whole minutes of the clock. A recording that starts at 6:00:20 has its first
  // point at 6:01:00, and all devices on an outing share the same moments.
  for (let ms = Math.ceil(startMs / STEP_MS) * STEP_MS; ms <= endMs; ms += STEP_MS) {
    // Time up to the outing's end counts at the sport's speed, later time at driving speed. A
    // 20-minute hike recorded for 10 minutes too long gives 1200 × 1.2 + 600 × 22 = 14,640 m.
    const [out, after] = [Math.min(ms, outing.endMs) - outing.startMs, Math.max(0, ms - outing.endMs)];
    const metres = (Math.max(0, out) * speed + after * DRIVING) / 1000;
    // Depends only on the time and the device's shift, so a cut-off copy has exactly the points of
    // the complete one. A truly random wobble would make them different recordings.
    const wobble = Math.sin(ms / 47_000 + asideM) * 2;
    points.push({ ms, lat: outing.from + metres * METRES, lon: 8 + (asideM + wobble) * METRES, metres });
  }
  return points;
}

/** The files that the device gives, up to that moment. */
function filesOf(recording: Recording, untilMs = Number.POSITIVE_INFINITY) {
  const points = pointsOf(recording).filter(({ ms }) => ms <= untilMs);
  const { sport } = recording.outing;
  if (!recording.isFit) {
    const written = points.map(({ ms, lat, lon }) => ({
      lat,
      lon,
      time: new Date(ms).toISOString(),
    }));
    // Phones give no sport, and handhelds call everything a hike.
    const name = recording.id.startsWith('phone') ? '' : 'Hiking';
    return { gpx: writeActivityGpx({ creator: 'Handheld', name, points: written }) };
  }
  const file = startFitFile();
  const seconds = (ms: number) => Math.round((ms - Date.UTC(1989, 11, 31)) / 1000);
  // FIT stores angles as 32-bit integers, with 2^31 for 180°. 46° becomes 548,801,377.
  const semicircles = (degrees: number) => Math.round((degrees * 2 ** 31) / 180);
  for (const { ms, lat, lon, metres } of points)
    file.message(
      20,
      [
        [253, 'uint32'],
        [0, 'sint32'],
        [1, 'sint32'],
        [5, 'uint32'],
        [3, 'uint8'],
      ],
      [
        seconds(ms),
        semicircles(lat),
        semicircles(lon),
        (metres - points[0]!.metres) * 100,
        100 + ((ms / STEP_MS) % 40),
      ],
    );
  const [first, last] = [points[0]!, points.at(-1)!];
  const codes = { Cycling: 2, Running: 1, Hiking: 17 };
  // The session sums up the recording from its first point to its last, with times in milliseconds
  // and the distance in centimetres. Metres from before a late start are left out.
  file.message(
    18,
    [
      [253, 'uint32'],
      [2, 'uint32'],
      [7, 'uint32'],
      [8, 'uint32'],
      [9, 'uint32'],
      [5, 'enum'],
    ],
    [
      seconds(last.ms),
      seconds(first.ms),
      last.ms - first.ms,
      last.ms - first.ms,
      (last.metres - first.metres) * 100,
      codes[sport],
    ],
  );
  const fit = file.finish();
  // The GPX is made from what can be read back from the FIT file, not from the points, so the two
  // agree even where the FIT values were rounded.
  const read = parseAnyFit(fit);
  return { fit, gpx: parsedFitToGpx(read, read.sport ?? '') };
}

/**
 * The position sets the shift: the watch gets 3 to 9 m, the bike 15 to 21 m. Even with 2 m of
 * wobble on both sides, their tracks stay apart. Other helpers recognise devices by these names at
 * the start of an id.
 */
const DEVICES = ['watch', 'bike', 'handheld', 'phone'];

function makeStory(random: Random): Recording[] {
  const recordings: Recording[] = [];
  const record = (outing: Outing, device: string) => {
    const lengthMs = outing.endMs - outing.startMs;
    // All three are drawn for each recording. If it is both early and left on, the early end wins.
    const [isLate, isEarly, isLeftOn] = [0.2, 0.2, 0.1].map((chance) => random.next() < chance);
    recordings.push({
      id: `${device}.${outing.key}`,
      outing,
      startMs: outing.startMs + (isLate ? lengthMs * 0.5 * random.next() : random.between(0, 60_000)),
      endMs: isEarly
        ? outing.endMs - lengthMs * 0.3 * random.next()
        : outing.endMs + (isLeftOn ? random.between(0.2, 1) * HOUR_MS : -random.between(0, 60_000)),
      asideM: random.between(3, 9) + 12 * DEVICES.indexOf(device),
      isFit: device === 'watch' || device === 'bike',
    });
  };
  let at = Date.UTC(2026, 4, 1, 6);
  for (let number = random.whole(1, 3); number > 0; number--) {
    const lengthMs = random.whole(20, 90) * 60_000;
    const sport = random.pick(Object.keys(SPORTS) as Sport[]);
    const outing = { key: `${number}`, startMs: at, endMs: at + lengthMs, sport, from: 46 + random.next() };
    // The pause can be shorter than the time a device stays on. After a pause of 10 minutes, one
    // left on for 40 runs 30 minutes into the next outing.
    at += lengthMs + random.whole(10, 300) * 60_000;
    const devices = DEVICES.filter(() => random.next() < 0.6);
    for (const device of devices.length ? devices : ['watch']) record(outing, device);
    // Somebody else's track from the same hours.
    if (random.next() < 0.2) record({ ...outing, key: `friend${number}`, from: outing.from + 5 }, 'phone');
  }
  return recordings;
}

/** Closes the app after this many steps, and opens it again. */
async function inNewApp(steps: number, job: () => Promise<unknown>): Promise<void> {
  const { openDatabase, files, preferences } = phone;
  let left = steps;
  // Only writes and inserts use up steps. With 2 steps, two succeed and the third fails; from then
  // on everything fails, reads included, as nothing runs in a closed app.
  const isClosed = (isStep: boolean) => left < 0 || (isStep && left-- <= 0);
  files.fail = (operation) => isClosed(/^(write|move|remove|copy)/.test(operation));
  openDatabase.fail = (_, sql) => isClosed(sql.startsWith('INSERT'));
  await job().catch(() => {});
  files.fail = false;
  openDatabase.fail = false;
  // The database, files and preferences outlive the restart, and the rest of the phone starts
  // anew.
  phone = Object.assign(installTestPhone(), { openDatabase, files, preferences });
}

let phone = installTestPhone();
async function newPhone() {
  phone = installTestPhone();
  const bike = newGear('Bike', 'Bike');
  await upsertGear(bike);
  // With gear on each sport, `checkLibrary` can tell from the credits whether an activity was
  // counted twice or not at all.
  for (const sport of Object.keys(SPORTS)) await setAssignments(sport, [bike.id]);
}

const add = async (recording: Recording, untilMs?: number) =>
  addRecording({ id: recording.id, ...filesOf(recording, untilMs) });

/** The training log's copy of an outing, which came there from one of the devices. */
const addLog = ({ id, outing, startMs, endMs }: Recording): Promise<void> =>
  addLogged(id, startMs, endMs, {
    distance_m: ((Math.min(endMs, outing.endMs) - startMs) / 1000) * SPORTS[outing.sport],
    activity_type: outing.sport,
  });

/** The last ones may stand for any sport. */
const GYM_SPORTS = ['Weight training', 'Yoga / pilates', 'Circuit training', 'Indoor training'];

/** A long gym session around a run, which only the log has. */
const addGym = ({ key, startMs, endMs }: Outing, activity_type: string): Promise<void> =>
  addLogged(`gym.${key}`, startMs - HOUR_MS / 2, endMs + 3 * HOUR_MS, { distance_m: 0, activity_type });

/**
 * Puts a row without a track straight into `settle`, since the log has no files to bring. The
 * empty `gpx_path` also keeps it out of the file count in `checkLibrary`.
 */
async function addLogged(
  id: string,
  startMs: number,
  endMs: number,
  figures: Pick<ActivityRow, 'distance_m' | 'activity_type'>,
): Promise<void> {
  const row = {
    ...figures,
    id: `icu:${id}`,
    synced_at: phone.clock.now(),
    gpx_path: '',
    date: new Date(startMs).toISOString().slice(0, 19),
    start_ms: startMs,
    end_ms: endMs,
    duration_s: Math.round((endMs - startMs) / 1000),
    d_plus: 0,
    device: '',
    updated_at: phone.clock.now(),
    energy_kcal: 0,
  };
  await settle({ startMs, endMs }, { rows: [row] });
}

/** What the list shows, whatever the ids of its activities are. */
const shown = async () =>
  (await getAllActivities())
    .map(({ start_ms, end_ms, distance_m }) => `${start_ms} ${end_ms} ${Math.round(distance_m)}`)
    .sort();

/**
 * Compares the part of the id after the dot, without trailing underscores: "phone.friend2_"
 * belongs to "friend2", and "icu:watch.2" to "2".
 */
const isOf =
  ({ key }: Outing) =>
  ({ id }: ActivityRow) =>
    id.replace(/_+$/, '').split('.')[1] === key;

async function checkLibrary(recordings: readonly Recording[], gymCount: number): Promise<void> {
  const all = (await getAllRecordings()).filter(({ gpx_path }) => gpx_path);
  const isGym = ({ id }: ActivityRow) => id.startsWith('icu:gym');
  const inList = await getAllActivities();
  const listed = inList.filter((row) => !isGym(row));
  expect(inList.length - listed.length, 'gym sessions').toBe(gymCount);
  for (const recording of recordings) {
    const rows = all.filter(isOf(recording.outing));
    const own = filesOf(recording);
    // "first" means that the stored files contain all of this recording. Any row of the outing may
    // be the one, whatever id it has.
    const held = await Promise.all(rows.map(async (row) => findWhole((await readFiles(row.gpx_path))!, own)));
    expect(held, `${recording.id} is there completely`).toContain('first');
  }
  // Recordings of one outing share the same object. A friend's outing is a copy with its own key,
  // so it is checked separately.
  for (const outing of new Set(recordings.map((one) => one.outing))) {
    const own = recordings.filter((one) => one.outing === outing);
    // Leaves out the drive home, which is no part of the outing.
    const distanceOf = ({ startMs, endMs }: Recording) =>
      ((Math.min(endMs, outing.endMs) - startMs) / 1000) * SPORTS[outing.sport];
    const longest = Math.max(...own.map(distanceOf));
    const rows = listed.filter(isOf(outing)).sort((a, b) => a.start_ms! - b.start_ms!);
    const listedM = rows.reduce((sum, { distance_m }) => sum + distance_m, 0);
    const most = ((outing.endMs - outing.startMs) / 1000) * SPORTS[outing.sport] * 1.1;
    // One good recording ended with the outing, and no two devices were left on for the drive home.
    const isUndriven =
      own.some((one) => one.endMs <= outing.endMs && distanceOf(one) > longest * 0.93) &&
      own.filter(({ endMs }) => endMs > outing.endMs).length < 2;
    const overlap = rows.reduce(
      (sum, row, at) => sum + Math.max(0, (rows[at - 1]?.end_ms ?? 0) - row.start_ms!),
      0,
    );
    // Devices note their position once a minute.
    const atEnds = ((2 * STEP_MS) / 1000) * SPORTS[outing.sport];
    // For a 60-minute ride recorded fully, that is 25,200 × 0.85 − 840 = 20,580 m, while `most` is
    // 27,720 m. If a drive may have disturbed the choice, half is enough.
    const least = longest * (isUndriven ? 0.85 : 0.5) - atEnds;
    expect(listedM, `${outing.key} is listed completely`).toBeGreaterThan(least);
    if (isUndriven && !overlap) expect(listedM, `${outing.key} is listed once`).toBeLessThan(most);
  }
  const credits = (await getGearCredits()).map(({ id, distance_m }) => `${id} ${Math.round(distance_m)}`);
  // Gear isn't credited with recordings from the log, which its totals include, nor with an unknown sport. But both may
  // take over the gear of another recording.
  const withGear = listed.filter(
    ({ id, activity_type }) =>
      (!id.startsWith('icu:') && isSpecified(activity_type)) || credits.some((one) => one.startsWith(id)),
  );
  expect(credits.sort()).toEqual(
    withGear.map(({ id, distance_m }) => `${id} ${Math.round(distance_m)}`).sort(),
  );
  // One GPX per recording with a track, and a FIT file more for watch and bike. Leftovers of
  // closed apps or replaced parts would raise the number.
  const files = await phone.files.list('/Documents/activities');
  expect(files).toHaveLength(all.length + all.filter(({ id }) => /^(watch|bike)/.test(id)).length);
}

const shuffled = <T>(list: readonly T[], random: Random): T[] =>
  list
    .map((item) => [random.next(), item] as const)
    .sort(([one], [other]) => one - other)
    .map(([, item]) => item);

async function runStory(seed: number): Promise<void> {
  const random = seeded(`story ${seed}`);
  const recordings = makeStory(random);
  await newPhone();
  for (let count = random.whole(0, 6); count > 0; count--) {
    const recording = random.pick(recordings);
    const { startMs, endMs } = recording;
    // About 70% are cut off, somewhere after the first tenth. Without a limit, the complete files
    // are brought.
    const until = random.next() < 0.7 ? startMs + (endMs - startMs) * random.between(0.1, 1) : undefined;
    if (random.next() < 0.3) {
      await inNewApp(random.whole(0, 12), () => add(recording, until));
      // Takes in tracks that were written before the app closed but have no row yet.
      await adoptOrphanGpx();
    } else await Promise.all([add(recording, until), add(random.pick(recordings))]);
  }
  const logged = recordings.filter(() => random.next() < 0.3);
  const first = recordings.find(
    ({ outing }) => outing.sport === 'Running' && !outing.key.startsWith('friend'),
  );
  const gym = random.next() < 0.3 ? first?.outing : undefined;
  const gymSport = random.pick(GYM_SPORTS);
  const addAll = async () => {
    const jobs = [
      ...recordings.map((one) => () => add(one)),
      ...logged.map((one) => () => addLog(one)),
      ...(gym ? [() => addGym(gym, gymSport)] : []),
    ];
    // Jobs are functions, so each one starts only when the one before has finished. Each call of
    // `addAll` draws a new order.
    for (const job of shuffled<() => Promise<unknown>>(jobs, random)) await job();
  };
  await addAll();
  await checkLibrary(recordings, gym ? 1 : 0);

  const list = await shown();
  // Overwrites what each row was beside, so the list can't simply be left as it was.
  await run('UPDATE activities SET beside = id');
  await settleRest();
  expect(await shown(), 'compared again').toEqual(list);
  for (const recording of shuffled(recordings, random)) expect((await add(recording)).outcome).toBe('known');
  expect(await shown(), 'brought again').toEqual(list);

  const rows = await getAllRecordings();
  const chosen = random.pick(rows);
  await showInList(chosen.id);
  const deleted = random.pick(await getAllActivities());
  // `chosen` was read before the choice, so its `beside` still names the recording that was listed
  // in its place.
  const isChosenLeft = deleted.id !== chosen.id && deleted.id !== chosen.beside;
  await deleteOuting(deleted);
  const left = await shown();
  // Bringing everything once more must neither restore what was deleted nor undo the choice.
  for (const recording of shuffled(recordings, random)) await add(recording);
  expect(await shown(), 'chosen and deleted').toEqual(left);
  if (isChosenLeft) expect((await getAllActivities()).map(({ id }) => id)).toContain(chosen.id);

  await newPhone();
  await addAll();
  expect(await shown(), 'in another order').toEqual(list);
}

const COUNT = Number(process.env.STORIES ?? 100);
/**
 * To repeat only story 17, set FIRST_STORY to 17 and STORIES to 1.
 */
const FIRST = Number(process.env.FIRST_STORY ?? 0);
test(
  'the library ends up the same, whatever was cut off, completed or repeated, in whatever order',
  async () => {
    // A failed story doesn't stop the others. The message gives their full number, the list only
    // the first 20.
    const failures: string[] = [];
    for (let seed = FIRST; seed < FIRST + COUNT; seed++)
      await runStory(seed).catch((error) => failures.push(`story ${seed}: ${error.message}`));
    expect(failures.slice(0, 20), `${failures.length} of ${COUNT}`).toEqual([]);
  },
  COUNT * 10_000,
);
