/*
 * Pulls the cable of a virtual watch at one point after another of a change, and checks what the
 * watch holds once the app has linked it again. Jobs share one form, so the tables can combine any
 * of them as preparation, as the change under test and as what follows. Each round starts from the
 * same saved text of the watch and ends when the job gets through before the cut. The first test
 * uses one phone and cuts the repair too; the second lets another phone write between the cut and
 * the repair.
 */
import { expect, test } from 'vitest';
import { linkedJob } from '../devices/watch/watchJobs.ts';
import { createNavBackup, listNavBackups } from '../navigation/backup/navBackups.ts';
import { restoreNavBackup } from '../navigation/backup/restoreNavBackup.ts';
import { addPoiToWatch, removePoisFromWatch } from '../navigation/pois/changePois.ts';
import { readOnWatchPois } from '../navigation/pois/readPois.ts';
import { removeRouteFromWatch, uploadRoute } from '../navigation/routes/changeRoutes.ts';
import { readOnWatchNavigation } from '../navigation/routes/navigationOnWatch.ts';
import { installPhone } from '../phone/phone.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../virtual/test/phoneWithWatch.ts';
import { appContents, appsByMode, heldApps } from '../virtual/watch/appsMemory.ts';
import { heldRoutes } from '../virtual/watch/heldRoutes.ts';
import { heldSportModes } from '../virtual/watch/heldSportModes.ts';
import type { Codename } from '../virtual/watch/models.ts';
import { guidedProgram, ruleProgram } from '../virtual/watch/ruleProgram.ts';
import { type VirtualWatch, watchFromText, watchToText } from '../virtual/watch/virtualWatch.ts';
import { createSportModes } from '../watchconfig/sportModes/sportModes.ts';
import type { WorkoutPlan } from '../workouts/plan/planStore.ts';
import { syncCalendar } from '../workouts/plan/syncCalendar.ts';
import { installCompiledApp } from '../workouts/watchapps/installApp.ts';
import { writePlannedMoves } from '../workouts/watchapps/plannedMoves.ts';

/**
 * An odd step also makes the cuts alternate between whole and split pages: 10, 13, 16 and so on.
 */
const STEP = 3;

/** Each returns "" once it is done, or else the message that the user sees. */
type Job = (phone: PhoneWithWatch['phone']) => Promise<string>;

/**
 * For work that reports its failure as a phase instead of rejecting. An error without a message
 * becomes "?", so that it isn't mistaken for success.
 */
const reported = async (work: (report: (progress: { phase: string; error?: string }) => void) => unknown) => {
  let error = '';
  await work((progress) => {
    if (progress.phase === 'error') error = progress.error ?? '?';
  });
  return error;
};
/**
 * The counterpart of reported for work that rejects.
 */
const failureOf = (work: Promise<unknown>) =>
  work.then(
    () => '',
    (error: Error) => error.message,
  );

const route = (name: string, count: number, lat: number) => ({
  name,
  points: Array.from({ length: count }, (_, i) => ({ lat: lat + i / 1000, lon: 6, alt: null })),
  waypoints: ['Start', 'Hut', 'End'].map((name, i) => ({ lat: lat + i / 500, lon: 6, name, pointIndex: i })),
  distanceM: 222,
  ascentM: 0,
  descentM: 0,
  timestampSec: 0,
});
/**
 * The route is identified by its name in the table: sending Valley with 90 points and then with
 * the default 150 is the case of a changed route.
 */
const send =
  (name: string, count = 150, lat = 45): Job =>
  () =>
    reported((report) => uploadRoute(route(name, count, lat), report));
const addPoi =
  (name: string, latitude = 45): Job =>
  () =>
    reported((report) => addPoiToWatch(name, latitude, 6, report));
/**
 * The POI is looked up when the job runs, because removing needs the entry as the watch holds it
 * at that time.
 */
const removePoi: Job = () =>
  failureOf(
    readOnWatchPois().then((pois) => removePoisFromWatch([pois.find(({ name }) => name === 'Home')!])),
  );

const install =
  (name: string, field: number): Job =>
  () =>
    reported((report) =>
      installCompiledApp(
        { binary: ruleProgram([31], 400), activityId: 3, name },
        { mode: 1, display: 1, field },
        report,
      ),
    );
/**
 * Days must have two digits, as they go into the date unpadded: 15 gives 2026-06-15. Without days
 * the plan is empty, which is how sync() removes the workouts.
 */
const planned = (...days: number[]): WorkoutPlan =>
  days.map((day) => ({
    date: `2026-06-${day}`,
    workoutName: `No. ${day}`,
    uid: String(day),
    mode: 'Running',
    compiled: { binary: guidedProgram(4, 1), activityId: 0, name: '' },
  }));
const sync =
  (...days: number[]): Job =>
  ({ clock }) =>
    reported((report) => syncCalendar(planned(...days), clock.now(), true, report));
const planMoves =
  (count: number): Job =>
  () => {
    // One move a day from 15 June on. The count is part of each name, so moves left over from a
    // plan of 20 can be told from those of a plan of 30.
    const moves = Array.from({ length: count }, (_, dayOffset) => ({
      ...{ activityId: 3, durationMinutes: 60, intensity: 2, name: `Run ${count}` },
      dayOffset,
    }));
    return reported((report) => writePlannedMoves(moves, { year: 2026, month: 6, day: 15 }, report));
  };
const editModes =
  (edit: (modes: ReturnType<typeof createSportModes>) => Promise<void>): Job =>
  async (phone) => {
    const modes = createSportModes();
    await modes.open();
    // Sport modes report failures as alerts. Those from opening are dropped, so the result is
    // about the edit alone.
    phone.dialogs.alerts.length = 0;
    await edit(modes);
    return phone.dialogs.alerts.at(-1)?.message ?? '';
  };
const restore: Job = async () => {
  const backups = await listNavBackups();
  return failureOf(restoreNavBackup(backups.at(-1)!.prefix));
};

/**
 * The latitudes differ too: 46, 46.1, 46.2 and so on.
 */
const many = (job: (name: string, lat: number) => Job, count: number): Job[] =>
  Array.from({ length: count }, (_, i) => job(`No. ${i}`, 46 + i / 10));

/**
 * No job here sends this route, so the virtual watch must hold it from the start.
 */
const removeRoute: Job = () => failureOf(removeRouteFromWatch('Seafront'));
const backUp: Job = () => failureOf(createNavBackup());
/**
 * The order counts: the cases that take the first two entries leave out Tides, which is then
 * installed as the change or as the other phone's job.
 */
const withApps = [sync(15, 16), install('Moon phase', 0), install('Tides', 1)];

/**
 * These three serve as the next job. Each must succeed whether or not the change before it took
 * effect, and must not undo it.
 */
const anotherPoi = addPoi('Bench', 47);
const anotherRoute = send('Other', 60, 48);
const otherMode = editModes((modes) => modes.changeMode(2, { autolap: 400 }));

/**
 * The before jobs prepare the watch, job is the change that gets cut off, and next is a later
 * change that shows whether the watch can still be written to.
 */
const jobs: [what: string, codename: Codename, before: Job[], job: Job, next: Job][] = [
  ['a new route', 'Emu', [send('Ridge', 200, 44)], send('Valley'), anotherRoute],
  ['a changed route', 'Emu', [send('Ridge', 200, 44), send('Valley', 90)], send('Valley'), anotherPoi],
  ['a removed route', 'Emu', [send('Ridge', 200, 44)], removeRoute, anotherRoute],
  ['a new POI', 'Emu', many(addPoi, 15), addPoi('Café'), anotherPoi],
  ['a removed POI', 'Emu', many(addPoi, 40), removePoi, anotherPoi],
  [
    'a backup',
    'Jabiru',
    [...many(addPoi, 20), backUp, addPoi('Café'), send('Valley')],
    restore,
    anotherRoute,
  ],
  ['an app', 'Emu', withApps.slice(0, 2), withApps[2]!, otherMode],
  ['other workouts', 'Emu', withApps, sync(17, 18, 19), otherMode],
  ['removed workouts', 'Emu', withApps, sync(), otherMode],
  ['planned moves', 'Emu', [planMoves(20)], planMoves(30), otherMode],
  [
    'a changed sport mode',
    'Emu',
    withApps,
    editModes((modes) => modes.changeMode(0, { name: 'A' })),
    otherMode,
  ],
  [
    'a new sport mode',
    'Emu',
    [editModes((modes) => modes.remove({ name: 'Home trainer' })), ...withApps],
    editModes((modes) => modes.create('Yoga', 10)),
    otherMode,
  ],
  [
    'a removed sport mode',
    'Emu',
    withApps,
    editModes((modes) => modes.remove({ name: 'Home trainer' })),
    otherMode,
  ],
  ['a new route', 'Duck', [send('Ridge', 200, 44)], send('Valley'), anotherPoi],
  ['a new POI', 'Duck', many(addPoi, 15), addPoi('Café'), anotherPoi],
  ['a backup', 'Duck', [...many(addPoi, 20), backUp, addPoi('Café'), send('Valley')], restore, anotherPoi],
  ['a changed sport mode', 'Duck', [], editModes((modes) => modes.changeMode(1, { name: 'A' })), anotherPoi],
];

/**
 * Does nothing itself; it is run for what linking brings with it, the repair of a half-finished
 * change.
 */
const lookAtWatch: Job = () => linkedJob(async () => '');

/** What the watch itself and the app find in its memory. */
async function contents(watch: VirtualWatch): Promise<string> {
  const { waypoints } = await readOnWatchNavigation();
  const held = [
    heldRoutes(watch),
    heldSportModes(watch),
    appContents(watch),
    waypoints,
    await readOnWatchPois(),
  ];
  // Sorting within each list makes the comparison ignore where an entry lies in memory. The apps
  // and their modes are left in order, so there a different order counts as a difference.
  const inOrder = held.map((list) => list.map((one) => JSON.stringify(one)).sort());
  return JSON.stringify([...inOrder, heldApps(watch), appsByMode(watch)]);
}

test.each(jobs)(
  '%s on %s: if the cable is pulled during the change, the watch has all of it or nothing',
  async (_, codename, before, job, next) => {
    const { phone, port, plugIn } = phoneWithWatch({ now: new Date(2026, 5, 15, 12).getTime() });
    let watch = plugIn(codename, { logs: [] });
    // A second passes on the phone's clock before each job, so that successive jobs don't start at
    // the same time.
    const run = async (work: Job) => {
      await phone.clock.advance(1000);
      return phone.clock.during(work(phone));
    };
    for (const each of before) expect(await run(each)).toBe('');
    // Kept as text, so that no round can alter the starting point of the next. Only the watch is
    // reset: the phone keeps what it stored in earlier rounds.
    const prepared = watchToText(watch);
    const resetWatch = () => {
      // The old watch has to be unplugged before the variable points to its replacement.
      port.unplug(watch);
      watch = watchFromText(prepared);
      port.plugIn(watch);
    };
    const after = async (...works: Job[]) => {
      resetWatch();
      for (const work of works) expect(await run(work)).toBe('');
      return contents(watch);
    };
    // The references come from uninterrupted runs: the change never happened, it happened before
    // the next job, or it was made after it. The last two are kept apart because the order of the
    // jobs may show in the contents.
    const without = await after(next);
    const whole = await after(job, next);
    const again = await after(next, job);

    // The first pieces are tried one by one; after them, a long write is much the same throughout.
    for (let pieces = 0; ; pieces += pieces < 10 ? 1 : STEP) {
      // Odd numbers of pieces cut within a page, even ones between pages.
      const midPage = pieces % 2 === 1;
      resetWatch();
      port.unplugAfter(pieces, midPage);
      const failure = await run(job);
      // Still plugged in means that the job needed no more than this many pieces, so every later
      // cut would come too late as well.
      if (port.isPlugged(watch)) break;
      // The cable is pulled again while the app repairs the watch.
      port.plugIn(watch);
      // The repair is cut after 0 to 3 pieces, and at the other kind of place than the job: 5
      // pieces within a page are followed by 1 piece and a cut between pages.
      port.unplugAfter(pieces % 4, !midPage);
      // Linking may fail here because of the second cut, and that is no failure of the test.
      await run(lookAtWatch).catch(() => {});
      // Takes back the pending cut. The watch is then plugged in again in case that cut was
      // reached.
      port.unplugAfter(-1);
      port.plugIn(watch);
      expect(await run(next)).toBe('');
      const held = await contents(watch);
      // After a reported failure, both the old and the new state are fine. If the job reported
      // success in spite of the cut, only the whole change will do.
      expect([failure ? without : whole, whole], `after ${pieces} pieces: ${failure}`).toContain(held);
      // The user tries again. That must lead to the same contents whether the first attempt was
      // undone or completed.
      await run(job);
      expect(await contents(watch), `again, after ${pieces} pieces`).toBe(again);
    }
    port.unplugAfter(-1);
  },
);

/**
 * Here both phones change the same kind of data, which the first test doesn't cover: there, the
 * next job has to leave the change intact.
 */
const othersToo: typeof jobs = [
  ['a new route', 'Emu', [], send('Valley'), send('Valley')],
  ['removed workouts', 'Emu', withApps, sync(), sync(20, 21)],
  ['other workouts', 'Emu', withApps.slice(0, 2), sync(17, 18, 19), withApps[2]!],
  ['planned moves', 'Emu', [planMoves(20)], planMoves(30), planMoves(25)],
];

test.each([...jobs, ...othersToo])(
  '%s on %s: a change cut off by a pulled cable destroys nothing that another phone wrote afterwards',
  async (_, codename, before, job, otherJob) => {
    const now = new Date(2026, 5, 15, 12).getTime();
    // The other phone's clock is half an hour ahead, so the two phones don't agree on the time.
    const [own, other] = [phoneWithWatch({ now }), phoneWithWatch({ now: now + 1_800_000 })];
    const run = async ({ phone }: PhoneWithWatch, work: Job) => {
      // The app's code works with the phone that is installed, so this is what decides which of
      // the two runs the job.
      installPhone(phone);
      await phone.clock.advance(1000);
      return phone.clock.during(work(phone));
    };
    installPhone(own.phone);
    let watch = own.plugIn(codename, { logs: [] });
    const moveTo = ({ port }: PhoneWithWatch, next = watch) => {
      // It is unplugged from both phones, as the caller doesn't say where it was. This comes
      // before the assignment because it is about the old watch.
      for (const { port } of [own, other]) port.unplug(watch);
      watch = next;
      port.plugIn(watch);
    };
    for (const each of before) expect(await run(own, each)).toBe('');
    const prepared = watchToText(watch);
    const resetWatch = () => moveTo(own, watchFromText(prepared));
    // Leaves out the list of changes, so that two texts differ only if something else about the
    // watch does.
    const memory = () => watchToText({ ...watch, changes: [] });
    const after = async (...works: [PhoneWithWatch, Job][]) => {
      resetWatch();
      for (const [phone, work] of works) {
        moveTo(phone);
        expect(await run(phone, work)).toBe('');
      }
      return contents(watch);
    };
    // With no jobs at all, this is the prepared watch as the app reads it.
    const untouched = await after();
    const without = await after([other, otherJob]);
    const both = await after([own, job], [other, otherJob]);

    for (let pieces = 0; ; pieces += 5) {
      resetWatch();
      own.port.unplugAfter(pieces, pieces % 2 === 1);
      await run(own, job);
      if (own.port.isPlugged(watch)) break;
      // Taken between the cut and the other phone's job, to tell later whether that job wrote
      // anything.
      const cut = memory();
      moveTo(other);
      await run(other, otherJob);
      const written = memory();
      const { alerts } = own.phone.dialogs;
      // Earlier alerts are dropped, so that a warning found below comes from this repair.
      alerts.length = 0;
      moveTo(own);
      await run(own, lookAtWatch);
      // Data written over a half-finished change can't be separated from it: it stays, and the user is warned.
      const isWarned = alerts.some(({ title }) => title === 'Check your watch') && memory() === written;
      // If the other phone wrote nothing, the repair must bring back the prepared state. If it did
      // write, its data must be there, with or without the cut-off change.
      const whole = written === cut ? [untouched] : [without, both];
      if (!isWarned) expect(whole, `after ${pieces} pieces`).toContain(await contents(watch));
    }
    own.port.unplugAfter(-1);
  },
);
