/*
 * Runs whole syncs against a virtual watch and checks what its memory then holds. Each case syncs
 * a plan, often after installing other apps or spoiling the memory, and compares the returned
 * result, the reported phases and the apps that the sport modes run. Sport modes refer to apps by
 * position, so many cases check those references as well as the list of apps. The watch, the clock
 * and the list of reports are shared within a case and made anew before the next one.
 */
import { beforeEach, expect, test } from 'vitest';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { appsByMode, heldApps } from '../../virtual/watch/appsMemory.ts';
import { guidedProgram, ruleProgram } from '../../virtual/watch/ruleProgram.ts';
import type { VirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import type { AppsProgress } from '../watchapps/appsOnWatch.ts';
import { buildAppsRegion } from '../watchapps/appsRegion.ts';
import { installCompiledApp } from '../watchapps/installApp.ts';
import type { WorkoutPlanEntry } from './planStore.ts';
import { syncCalendar } from './syncCalendar.ts';

/**
 * Where the region of apps begins in the watch's memory. Cases write here directly to set up apps
 * without an install, or to spoil the region.
 */
const APPS = 1048576;
let setting: ReturnType<typeof phoneWithWatch>;
let watch: VirtualWatch;
let progress: AppsProgress[];

beforeEach(() => {
  // Months count from 0, so this is 15 June, a Monday. It is noon in local time, as the sync takes
  // today's date from the local calendar.
  setting = phoneWithWatch({ now: new Date(2026, 5, 15, 12).getTime() });
  watch = setting.plugIn('Emu', { logs: [] });
  progress = [];
});

const report = (step: AppsProgress) => void progress.push(step);
const during = <T>(work: Promise<T>) => setting.phone.clock.during(work);
const appNames = () => heldApps(watch).map(({ name }) => name);

/**
 * The number of steps shapes the program, so the same day and name with another number stands for
 * a changed workout.
 */
const entry = (day: number, workoutName: string, steps = 2, mode = 'Running'): WorkoutPlanEntry => ({
  date: `2026-06-${day}`,
  workoutName,
  uid: workoutName,
  mode,
  compiled: { binary: guidedProgram(steps, 1), activityId: 0, name: workoutName },
});
const sync = (plan: WorkoutPlanEntry[], write = true) =>
  during(syncCalendar(plan, setting.phone.clock.now(), write, report));
/**
 * Installs an app that isn't a guided workout, so a sync must leave it alone whatever its name.
 * Mode 1 is the one that the cases below see as Windsurfing.
 */
const install = (name: string, field = 0) =>
  during(
    installCompiledApp(
      { binary: ruleProgram([31], 400), activityId: 3, name },
      { mode: 1, display: 1, field },
      report,
    ),
  );

// The 14th is past. Of the other seven, the 15th to the 19th take the five places and two wait.
// The 15th holds its place without a program, so only four are written. Names are cut to 18
// letters, such as "No. 16 of a very l".
test('the watch gets the next five workouts, each with a screen and its own id', async () => {
  const plan = [20, 18, 14, 21, 19, 17, 16].map((day) => entry(day, `No. ${day} of a very long name`));
  const result = await sync([...plan, { ...entry(15, 'Later'), compiled: undefined }]);
  expect(result).toEqual({
    removed: [],
    added: [16, 17, 18, 19].map(
      (day) => `${['Tue', 'Wed', 'Thu', 'Fri'][day - 16]} ${day}/06 No. ${day} of a very l`,
    ),
    pendingCompile: ['Mon 15/06 Later'],
    displaysAdded: ['Running'],
    waiting: ['Sat 20/06 No. 20 of a very l', 'Sun 21/06 No. 21 of a very l'],
    refused: [],
  });
  expect(heldApps(watch).map(({ ruleId, steps, isWorkout }) => [ruleId, steps, isWorkout])).toEqual(
    [1, 2, 3, 4].map((id) => [id, 2, true]),
  );
  expect(progress.map(({ phase }) => phase)).toEqual([
    ...['connecting', 'reading', 'writingApps', 'writingModes', 'verifying', 'done'],
  ]);
});

// The two installed apps start at positions 3 and 4, behind three workouts. Removing two of those
// moves them to 1 and 2, and the changed workout goes to the end, so the rules must be renumbered
// for each app to run as before.
test('past workouts are removed, changed ones are replaced, and every app still runs where it did', async () => {
  await sync([entry(15, 'Past'), entry(16, 'Same ’n’ kept'), entry(17, 'Changed')]);
  expect(await install('Moon phase')).toBe(true);
  expect(await install('Tides', 1)).toBe(true);
  const running = { Windsurfing: ['Moon phase', 'Tides'] };
  expect(appsByMode(watch)).toEqual(running);

  setting.phone.clock.set(new Date(2026, 5, 16, 12).getTime());
  const plan = [entry(15, 'Past'), entry(16, 'Same ’n’ kept'), entry(17, 'Changed', 5)];
  expect(await sync(plan)).toMatchObject({
    removed: ['Mon 15/06 Past', 'Wed 17/06 Changed'],
    added: ['Wed 17/06 Changed'],
    displaysAdded: [],
  });
  expect(appNames()).toEqual(["Tue 16/06 Same 'n' kept", 'Moon phase', 'Tides', 'Wed 17/06 Changed']);
  expect(appsByMode(watch)).toEqual(running);
  // A second sync must find nothing to do, although the programs on the watch were given rule ids
  // of their own when they were added.
  expect(await sync(plan)).toMatchObject({ removed: [], added: [] });

  await sync([]);
  expect(appNames()).toEqual(['Moon phase', 'Tides']);
  expect(appsByMode(watch)).toEqual(running);
});

// An app belongs to the plan only if it is guided and its name begins with a real day and month.
// "30/30 VMA" is guided, but there is no month 30. "10/10 VMA" and "Tue 16/06 Tempo" begin with
// dates, but aren't guided. So the planned Tempo is added beside its namesake, and later removed
// without it.
test('apps that the user put there stay, whatever their names', async () => {
  const theirs = { binary: guidedProgram(3, 1), activityId: 1, name: '30/30 VMA' };
  watch.memory.write(APPS, buildAppsRegion([], theirs, 1));
  const timers = ['10/10 VMA', 'Tue 16/06 Tempo', '30/30'];
  for (const [field, name] of timers.entries()) await install(name, field);
  const running = { Windsurfing: timers };
  expect(appsByMode(watch)).toEqual(running);
  await sync([entry(16, 'Tempo')]);
  expect(appNames()).toEqual(['30/30 VMA', ...timers, 'Tue 16/06 Tempo']);
  await sync([]);
  expect(appNames()).toEqual(['30/30 VMA', ...timers]);
  expect(appsByMode(watch)).toEqual(running);
});

// The rule still points to position 0 after the apps are wiped. With an empty plan nothing takes
// that position, so the rule is left as it is. Once Tempo would take it, the rule is switched off,
// or Windsurfing would run Tempo.
test('a rule that points to no app is left alone until an app would take that position', async () => {
  await install('Moon phase');
  watch.memory.write(APPS, new Uint8Array(4));
  // The install has reported phases of its own, which would spoil the check below.
  progress = [];
  await sync([]);
  expect(progress.map(({ phase }) => phase)).not.toContain('writingModes');
  await sync([entry(16, 'Tempo')]);
  expect(appsByMode(watch)).toEqual({});
});

// A number takes its space from the 18 letters: "Intervals in the h" becomes "Intervals in the 2".
// A name with no letters that the watch can show becomes "Workout". The step counts differ to
// prove that each label stays with its own program.
test('all workouts of one day reach the watch, even if their names, or their shortened names, are the same', async () => {
  const names = [
    'My workout',
    'My workout',
    'Intervals in the hills, morning',
    'Intervals in the hills, evening',
    '🚴‍♀️',
  ];
  await sync(names.map((name, i) => entry(16, name, 2 + i)));
  const onWatch = ['My workout', 'My workout 2', 'Intervals in the h', 'Intervals in the 2', 'Workout'];
  expect(heldApps(watch).map(({ name, steps }) => [name, steps])).toEqual(
    onWatch.map((name, i) => [`Tue 16/06 ${name}`, 2 + i]),
  );
});

test('a workout that has to be compiled again is reported, and its earlier version is removed from the watch', async () => {
  await sync([entry(16, 'Tempo')]);
  const changed = { ...entry(16, 'Tempo'), compiled: undefined };
  expect(await sync([changed])).toMatchObject({
    removed: ['Tue 16/06 Tempo'],
    added: [],
    pendingCompile: ['Tue 16/06 Tempo'],
  });
  expect(appNames()).toEqual([]);
});

// No sport mode is called Curling, so both are refused. The unchanged one is recognised by its
// name and program, whatever its mode, and keeps its place. The changed one no longer matches and
// may not be added, so the watch has neither version of it.
test('a workout that is refused later stays on the watch if it is unchanged, and is removed if it has changed', async () => {
  await sync([entry(16, 'Same'), entry(17, 'Changed')]);
  const refused = await sync([entry(16, 'Same', 2, 'Curling'), entry(17, 'Changed', 3, 'Curling')]);
  expect(refused).toMatchObject({ removed: ['Wed 17/06 Changed'], refused: [{}, {}] });
  expect(appNames()).toEqual(['Tue 16/06 Same']);
});

// The other guided workout takes one of the five places, which leaves four for the plan, and the
// 20th waits. The dry run must return exactly what the real sync returns.
test('workouts of other software keep their places, and a dry run writes nothing', async () => {
  const foreign = buildAppsRegion([], { binary: guidedProgram(3, 1), activityId: 1, name: 'Theirs' }, 1);
  watch.memory.write(APPS, foreign);
  const plan = [16, 17, 18, 19, 20].map((day) => entry(day, 'Mine'));
  const rehearsed = await sync(plan, false);
  expect(appNames()).toEqual(['Theirs']);
  expect(rehearsed).toMatchObject({ waiting: ['Sat 20/06 Mine'] });
  expect(await sync(plan)).toEqual(rehearsed);
  expect(heldApps(watch).map(({ ruleId }) => ruleId)).toEqual([1, 2, 3, 4, 5]);
});

// June has 30 days, so the 31st is dropped before labels are made, just like "soon". Neither is
// reported as waiting to be compiled.
test('a workout with an invalid date never gets onto the watch', async () => {
  expect(
    await sync([
      { ...entry(16, 'x'), date: '2026-06-31' },
      { ...entry(16, 'y'), date: 'soon' },
    ]),
  ).toMatchObject({
    added: [],
    pendingCompile: [],
  });
});

const cutRead = () => setting.port.control.cutNext('readRegion', 900);

test.each([
  [
    'a region that isn’t a list of apps',
    () => watch.memory.write(APPS, Uint8Array.of(3, 0, 1, 0)),
    'could not be read',
  ],
  [
    'a region that claims to be longer than it is',
    () => watch.memory.write(APPS, Uint8Array.of(1, 0, 3, 0, 12, 0, 0, 0, 0, 0, 1, 0)),
    'could not be read',
  ],
  ['answers cut short', () => [cutRead(), cutRead(), cutRead()], 'could not be read'],
  [
    'sport modes that the app doesn’t understand',
    () => watch.memory.write(8192 + 12000, Uint8Array.of(1)),
    'doesn’t understand everything in the sport modes',
  ],
])('nothing is written when there are %s', async (_, spoil, message) => {
  // Spoiling comes before the copy is taken, so the comparison below shows that the sync left even
  // the spoiled region as it was.
  spoil();
  const before = watch.memory.read(APPS, 4096);
  expect(await sync([entry(16, 'x')])).toBeNull();
  expect(progress.at(-1)).toMatchObject({ phase: 'error', error: expect.stringContaining(message) });
  expect(setting.port.control.operations().filter((name) => name.startsWith('write'))).toEqual([]);
  expect(watch.memory.read(APPS, 4096)).toEqual(before);
});

// Removing the past workout moves Moon phase from position 1 to 0, and the apps are written before
// the sport modes. When the modes are refused, their rule still points to 1, so the earlier apps
// have to come back.
test('when the sport modes can’t be written, the apps are restored to where those look for them', async () => {
  await sync([entry(15, 'Past')]);
  await install('Moon phase');
  setting.port.control.answerNext('writeCustomModesRaw', false);
  expect(await sync([])).toBeNull();
  expect(progress.at(-1)).toEqual({ phase: 'error', error: 'The watch refused this change.' });
  expect(appsByMode(watch)).toEqual({ Windsurfing: ['Moon phase'] });
});

// Refused workouts take no place and don't stop the sync. Their labels come from the plan, so the
// empty name of the compiled program doesn't matter.
test('an app that can’t run on the watch, or is another kind of program, doesn’t hold up the others', async () => {
  const unfit = {
    ...entry(16, 'Timer'),
    compiled: { binary: ruleProgram([31], 4711), activityId: 3, name: '' },
  };
  const result = await sync([unfit, entry(17, 'Tempo'), entry(18, 'Curl', 2, 'Curling')]);
  expect(result).toMatchObject({
    added: ['Wed 17/06 Tempo'],
    refused: [
      { label: 'Tue 16/06 Timer', reason: expect.stringContaining('not the program of a guided workout') },
      { label: 'Thu 18/06 Curl', reason: expect.stringContaining('no sport mode “Curling”') },
    ],
  });
  expect(appNames()).toEqual(['Wed 17/06 Tempo']);
});

test('a lost link doesn’t count as a missing region', async () => {
  setting.port.control.failNext('readMemoryMapRaw', 'The cable was pulled out');
  expect(await sync([entry(16, 'Tempo')])).toBeNull();
  expect(progress.at(-1)).toMatchObject({ error: 'The cable was pulled out' });
});

test('a sport mode takes three apps at most, and a full region takes none', async () => {
  for (const name of ['One', 'Two', 'Three']) expect(await install(name)).toBe(true);
  expect(await install('Four')).toBe(false);
  expect(progress.at(-1)).toMatchObject({ error: expect.stringContaining('shows 3 apps already') });
  // This goes to another sport mode than the three apps, so the size of the program is what stops
  // it, not the limit of three.
  const large = { binary: ruleProgram(Array(32768).fill(31), 1), activityId: 0, name: 'Large' };
  expect(await during(installCompiledApp(large, { mode: 0, display: 0, field: 0 }, report))).toBe(false);
  expect(progress.at(-1)).toMatchObject({ error: expect.stringContaining('no room for this app, and') });
  expect(appNames()).toEqual(['One', 'Two', 'Three']);
  const damaged = { ...large, binary: large.binary.slice(0, 900) };
  await during(installCompiledApp(damaged, { mode: 0, display: 0, field: 0 }, report));
  expect(progress.at(-1)).toMatchObject({ error: expect.stringContaining('damaged. Nothing was written') });
  // With a planned workout on the watch, the message about the lack of room changes: it now
  // suggests removing one.
  await sync([entry(16, 'Tempo')]);
  await during(installCompiledApp(large, { mode: 0, display: 0, field: 0 }, report));
  expect(progress.at(-1)).toMatchObject({ error: expect.stringContaining('remove one in the Training') });
});
