/*
 * Runs the workout calendar and its transfers against a virtual phone and virtual watches, from
 * the editor through the stored plan to the programs that the watch holds. Each test starts with a
 * new calendar on Monday, 15 June 2026, which explains the dates and weekdays in the expected
 * labels. The calendar isn't opened beforehand, so a test decides itself when the plan and the
 * sport modes are read. A call to `handOff.accept` plays the part of a program coming back from
 * the compiler site. Two tables at the end of the file's middle part check the choice of a sport
 * mode by itself.
 */
import { beforeEach, expect, test } from 'vitest';
import { settled } from '../../phone/test/testClock.ts';
import type { PhoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { heldApps } from '../../virtual/watch/appsMemory.ts';
import { ruleProgram } from '../../virtual/watch/ruleProgram.ts';
import { deviceInfo } from '../../virtual/watch/virtualWatch.ts';
import { loadPlan, savePlan } from '../plan/planStore.ts';
import { defaultStep, defaultSteps, toWorkout } from '../steps/stepRows.ts';
import { compiled } from '../test/trainingLog.ts';
import { swimOf } from './calendarState.ts';
import { canSave } from './editedEntry.ts';
import { modeForSport } from './sportModes.ts';
import { calendarOnPhone, EVENTS, program } from './test/calendarOnPhone.ts';
import { createTransfers } from './transfers.ts';
import { createWorkoutCalendar, type WorkoutCalendar } from './workoutCalendar.ts';

let setting: PhoneWithWatch;
let calendar: WorkoutCalendar;

// This calendar has a watch and a Bryton, but no Magene. No watch is plugged in yet, so tests that
// need one call `plugIn` themselves.
beforeEach(async () => {
  ({ setting, calendar } = await calendarOnPhone({ watch: true }));
});

const during = <T>(work: Promise<T>) => setting.phone.clock.during(work);
const names = () => calendar.get().plan.map(({ workoutName }) => workoutName);

test('a compiled workout is saved with its mode, and is on the watch after a sync', async () => {
  const watch = setting.plugIn('Emu', { logs: [] });
  await during(calendar.open());
  // The id in this answer has to arrive in the stored entry as `icuEventId`.
  setting.phone.http.answer(`POST ${EVENTS}`, { json: { id: 7 } });
  calendar.handOff.accept(program('x'));
  // The program is there, but no mode has been chosen, so this first attempt has to be refused.
  calendar.save();
  expect(setting.phone.dialogs.alerts.at(-1)?.message).toBe('Choose a sport mode first.');
  calendar.chooseMode('Running');
  // June has 30 days, so this date doesn't exist and the workout can't be saved. The spaces around
  // the name must be gone in the stored entry.
  calendar.set({ name: ' Hills ', date: '2026-06-31' });
  expect(canSave(calendar.get())).toBe(false);
  calendar.set({ date: '2026-06-17' });
  calendar.save();
  await settled();
  // After saving, the editor has its default name again and no longer holds the program, so the
  // next workout can't get it by mistake.
  expect(calendar.get()).toMatchObject({ name: 'My workout', pendingApp: null });
  expect(await loadPlan()).toMatchObject([
    { workoutName: 'Hills', mode: 'Running', modePicked: true, device: 'suunto', icuEventId: 7 },
  ]);

  const transfers = createTransfers(calendar);
  await during(transfers.syncWatch());
  expect(transfers.get().syncResult).toMatchObject({ added: ['Wed 17/06 Hills'] });
  // The 8 steps are those of `program`, which match the default workout in the editor.
  expect(heldApps(watch)).toMatchObject([{ name: 'Wed 17/06 Hills', isWorkout: true, steps: 8 }]);
});

test('another watch offers its own sport modes', async () => {
  const first = setting.plugIn('Emu', { logs: [] });
  await during(calendar.open());
  const offered = calendar.get().modes;
  setting.port.unplug(first);
  // Only a serial number that differs from the last one read starts a new reading. `hearWatch`
  // doesn't wait for it, so the next line does.
  calendar.hearWatch(deviceInfo(setting.plugIn('Jabiru', { logs: [] })));
  await during(calendar.knownModes());
  expect(calendar.get().modes).not.toEqual(offered);
});

test('a workout added before the stored plan has loaded is added to it', async () => {
  await savePlan(() => [{ date: '2026-06-20', workoutName: 'Old', uid: 'old' }]);
  // Deliberately not awaited: the workout below is saved while the stored plan is still being
  // loaded.
  const opened = calendar.open();
  // A new workout for a bike computer needs neither a mode nor a program, so it can be saved at
  // once.
  calendar.set({ device: 'bryton', name: 'New' });
  calendar.save();
  await during(opened);
  expect(names()).toEqual(['Old', 'New']);
  expect((await loadPlan()).map(({ workoutName }) => workoutName)).toEqual(['Old', 'New']);
});

test('editing a ride doesn’t duplicate it, and the same ride may be planned twice on one day', async () => {
  const ride = { device: 'bryton', name: 'Commute' } as const;
  calendar.set(ride);
  const first = calendar.save()!;
  // The entry keeps its uid in the editor, so saving replaces it instead of adding another one.
  calendar.edit(first);
  calendar.set({ date: '2026-06-18' });
  calendar.save();
  expect(calendar.get().plan).toMatchObject([{ uid: first.uid, date: '2026-06-18' }]);
  // Each pass saves a new workout with a uid of its own. Name and date are the same, but they
  // don't identify an entry, so both rides stay.
  for (const _ of ['there', 'back']) {
    calendar.set({ ...ride, date: '2026-06-19' });
    calendar.save();
  }
  await settled();
  expect((await loadPlan()).map(({ date }) => date)).toEqual(['2026-06-18', '2026-06-19', '2026-06-19']);
});

test('a swim mode adapts the steps to swimming, and an edited swim shows its lengths', async () => {
  setting.plugIn('Emu', { logs: [] });
  await during(calendar.open());
  const [warmup, ...rest] = calendar.get().rows;
  // 0.4 km has to become 400 m once the pool mode is chosen, because choosing a mode fits the
  // steps to it.
  calendar.set({ rows: [{ ...warmup!, durationKind: 'distance_km', durationValue: 0.4 }, ...rest] });
  calendar.chooseMode('Pool swimming');
  expect(swimOf(calendar.get())).toBe('pool');
  expect(calendar.get().rows[0]).toMatchObject({ durationKind: 'distance_m', durationValue: 400 });
  calendar.setSwimming({ poolLength: 50 });
  calendar.handOff.accept(program('x'));
  calendar.save();
  const [entry] = calendar.get().plan;
  // These values differ from those of the entry, to show that `edit` restores the entry's own. In
  // its 50 m pool, 400 m are 8 lengths; with the 25 m set here, they would be 16.
  calendar.set({ mode: '', poolLength: 25 });
  calendar.edit(entry!);
  expect(calendar.get()).toMatchObject({ mode: 'Pool swimming', poolLength: 50, editing: entry!.uid });
  expect(calendar.get().rows[0]).toMatchObject({ durationKind: 'lengths', durationValue: 8 });
});

test('a program is saved only with the steps it was compiled from, and kept when only the date changes', async () => {
  setting.plugIn('Emu', { logs: [] });
  await during(calendar.open());
  calendar.chooseMode('Running');
  const { rows } = calendar.get();
  // No need to wait: `source` notes the steps before its first `await`, so the change in the next
  // line already comes too late for them.
  calendar.source();
  calendar.set({ rows: rows.with(0, { ...rows[0]!, durationValue: 20 }) });
  calendar.handOff.accept(program('x'));
  // The program belongs to the steps before the change, so nothing may be saved. With the old rows
  // back, the same program fits again.
  calendar.save();
  expect(calendar.get().plan).toEqual([]);
  calendar.set({ rows });
  calendar.save();
  const [entry] = calendar.get().plan;

  // This program waits in the editor for a new workout. `edit` must replace it with the entry's
  // own, or the entry would be saved with the wrong one.
  calendar.handOff.accept(program('of another workout'));
  calendar.edit(entry!);
  calendar.set({ date: '2026-06-18' });
  calendar.save();
  expect(calendar.get().plan).toMatchObject([{ date: '2026-06-18', compiled: { name: 'x' } }]);
});

test('a sync waits for the sport modes, so that a ride doesn’t end up in the wrong one', async () => {
  setting.plugIn('Emu', { logs: [] });
  // The delay keeps the modes unknown while the ride is opened and the sync starts.
  setting.port.control.delay(500, 'readCustomModesRaw');
  const ride = { date: '2026-06-20', workoutName: 'Ride', uid: 'r', sport: 'Ride', compiled: program('x') };
  calendar.editPlan(() => [ride]);
  // Without known modes, the ride would fall back to this mode of the editor, which is the wrong
  // one for it.
  calendar.set({ mode: 'Running' });
  void calendar.open();
  calendar.edit(ride);
  const transfers = createTransfers(calendar);
  await during(transfers.syncWatch());
  // When the modes arrive, the ride in the editor gets the one that suits it, since nobody has
  // picked a mode for it.
  expect(calendar.get().mode).toBe('Cycling');
  expect(transfers.get().syncResult).toMatchObject({ added: ['Sat 20/06 Ride'], displaysAdded: ['Cycling'] });
});

test('a sync that can’t read the sport modes doesn’t put a ride into the mode of another workout', async () => {
  const watch = setting.plugIn('Emu', { logs: [] });
  const ride = { date: '2026-06-20', workoutName: 'Ride', uid: 'r', sport: 'Ride', compiled: program('x') };
  // The entry already has an unsuitable mode, but without `modePicked`. As long as no modes are
  // known, `modeForEntry` would return “Running”.
  calendar.editPlan(() => [{ ...ride, mode: 'Running' }]);
  // One failure for each of the two attempts below. The third sync can read the modes and puts the
  // ride into “Cycling”.
  for (let read = 0; read < 2; read++) setting.port.control.failNext('readCustomModesRaw', 'cable');
  const transfers = createTransfers(calendar);
  for (let attempt = 0; attempt < 2; attempt++) {
    await during(transfers.syncWatch());
    expect(transfers.get()).toMatchObject({ syncResult: null, syncProgress: { error: 'cable' } });
  }
  expect(heldApps(watch)).toEqual([]);
  await during(transfers.syncWatch());
  expect(transfers.get().syncResult).toMatchObject({ displaysAdded: ['Cycling'] });
});

test('a program that doesn’t fit the workout is refused when it arrives', async () => {
  const lastMessage = () => setting.phone.dialogs.alerts.at(-1)?.message;
  // The default workout has 8 steps, so a guided program with 5 can't belong to it.
  calendar.handOff.accept(program('x', 5));
  expect(lastMessage()).toMatch('5 steps, but the workout has 8');
  // The other two aren't guided programs: the first is a program of another kind, the second just
  // three bytes.
  calendar.handOff.accept({ binary: ruleProgram([31], 4711), activityId: 3, name: 'x' });
  expect(lastMessage()).toMatch('not the program of a guided workout');
  calendar.handOff.accept({ binary: Uint8Array.of(1, 2, 3), activityId: 3, name: 'x' });
  expect(lastMessage()).toMatch('not the program of a guided workout');
  expect(calendar.get().pendingApp).toBeNull();
});

test('the program of another workout is refused, even if both have the same number of steps', async () => {
  const entry = (uid: string, minutes: number) => ({
    date: '2026-06-20',
    workoutName: uid,
    uid,
    workout: toWorkout(uid, [defaultStep('interval', minutes)]),
  });
  // All three have a single step, so the number of steps can't tell them apart. The first and the
  // last also have the same duration and may share a program.
  const entries = [entry('VO2', 3), entry('Easy', 60), entry('VO2 again', 3)];
  calendar.editPlan(() => entries);
  calendar.compile(entries[0]!);
  await settled();
  // Stands in for the compiler site: makes the program from the source for “VO2”. The loop then
  // offers this one program to every entry.
  const result = compiled(calendar.handOff.get().source!);
  for (const one of entries) {
    calendar.compile(one);
    calendar.handOff.accept(result);
  }
  const alerts = setting.phone.dialogs.alerts.map(({ message }) => message);
  // Only “Easy” is refused. For “VO2 again”, the entry that already has the program has the same
  // steps, so it isn't the program of another workout.
  expect(alerts.filter((message) => message?.startsWith('This is the program for “VO2”'))).toHaveLength(1);
  expect(calendar.get().plan.map((one) => one.compiled !== undefined)).toEqual([true, false, true]);
});

test('a program that was requested for an entry reaches it, even if the entry has moved in the list', async () => {
  const entry = (uid: string) => ({
    date: '2026-06-20',
    workoutName: uid,
    uid,
    workout: toWorkout(uid, defaultSteps()),
  });
  calendar.editPlan(() => [entry('a'), entry('b')]);
  calendar.compile(entry('b'));
  // Moves “b” from index 1 to 0 while its program is awaited. The entry is found by its uid, so
  // the program still reaches it.
  calendar.remove(entry('a'));
  calendar.handOff.accept(program('x'));
  expect(calendar.get()).toMatchObject({
    compiling: null,
    pendingApp: null,
    plan: [{ compiled: { name: 'x' } }],
  });

  calendar.compile(entry('b'));
  // Now the entry itself disappears. Its program isn't lost, but waits in the editor.
  calendar.remove(entry('b'));
  calendar.handOff.accept(program('y'));
  expect(calendar.get()).toMatchObject({ pendingApp: { name: 'y' }, plan: [] });
});

test('a sync reports a workout without a sport mode, and continues with the others', async () => {
  setting.plugIn('Emu', { logs: [] });
  const entry = (uid: string, sport: string) => ({ date: '2026-06-20', workoutName: uid, uid, sport });
  // No mode suits “Yoga”, and the editor has none to fall back on. The failure of this entry must
  // not keep the run from reaching the watch.
  calendar.editPlan(() => [entry('a', 'Yoga'), { ...entry('b', 'Run'), compiled: program('b') }]);
  const transfers = createTransfers(calendar);
  await during(transfers.syncWatch());
  expect(transfers.get().syncResult).toMatchObject({
    added: ['Sat 20/06 b'],
    refused: [{ label: 'Sat 20/06 a', reason: 'Choose a sport mode first.' }],
  });
});

// All modes here have the same `activityId`, so only their names can decide. “Trekking” wins
// although “Walking” comes first in the list, because “trek” stands before “walk” among the
// keywords for a hike.
test.each([
  ['Hike', ['Walking', 'Trekking'], 'Trekking'],
  ['Ride', ['Running', 'Vélo route'], 'Vélo route'],
  ['Ride', [], ''],
  ['Yoga', ['Running'], ''],
])('%s with the modes %o runs in "%s"', (sport, modes, mode) => {
  expect(
    modeForSport(
      sport,
      modes.map((name) => ({ name, activityId: 1 })),
    ),
  ).toBe(mode);
});

// “Brunch ride” contains “run”, so the names alone would send a run there. “Course” contains none
// of the keywords for running and is found only by its activity. `TrailRun` and `MountainBikeRide`
// have no mode of their own here and get the one for running or riding.
test.each([
  ['TrailRun', 'Course'],
  ['MountainBikeRide', 'Brunch ride'],
  ['Run', 'Course'],
  ['Yoga', ''],
])('%s runs in the mode named "%s", by what that mode records', (sport, mode) => {
  const modes = [
    { name: 'Brunch ride', activityId: 4 },
    { name: 'Course', activityId: 3 },
  ];
  expect(modeForSport(sport, modes)).toBe(mode);
});

test('without a watch, a run can move to another day, stays a run, and later reaches the watch', async () => {
  const aim = { targetKind: 'pace', targetMin: 4, targetMax: 5 };
  const step = { ...defaultStep('interval'), durationKind: 'distance_km', durationValue: 8, ...aim };
  const workout = toWorkout('Long run', [step]);
  const run = {
    date: '2026-06-20',
    workoutName: 'Long run',
    uid: 'r',
    sport: 'Run',
    icuOwned: false,
    workout,
  };
  // Two runs with the same steps: one for any device and without a program, the other for the
  // watch with a program for its single step.
  await savePlan(() => [
    run,
    { ...run, uid: 'own', device: 'suunto', icuOwned: true, compiled: program('x', 1) },
  ]);

  const alone = createWorkoutCalendar({ watch: false, bryton: false, magene: 'C4:06' });
  await during(alone.open());
  for (const [i, day] of ['2026-06-18', '2026-06-19'].entries()) {
    alone.edit(alone.get().plan[i]!);
    alone.set({ date: day, name: `Easy ${i}` });
    // This calendar knows no sport modes, but that must not keep existing entries from being
    // saved.
    expect(canSave(alone.get())).toBe(true);
    alone.save();
  }
  expect(alone.get()).toMatchObject({ device: 'magene', editing: null, name: 'My workout' });
  const [moved, own] = await loadPlan();
  expect(moved).toMatchObject({ date: '2026-06-18', workoutName: 'Easy 0', sport: 'Run', edited: true });
  // Editing must not tie the run to a device when nobody chose one.
  expect(moved).not.toHaveProperty('device');
  expect(own).toMatchObject({ date: '2026-06-19', device: 'suunto', compiled: { name: 'x' } });
  // The distance in kilometres and the pace range have to survive the way through the editor
  // unchanged.
  expect(own?.workout?.steps).toEqual(workout.steps);

  const watch = setting.plugIn('Emu', { logs: [] });
  // The calendar from `beforeEach` hasn't loaded the plan yet. The sync does that itself, and so
  // sees the changes of the other calendar. Only “Easy 1” has a program, so only it arrives on the
  // watch.
  await during(createTransfers(calendar).syncWatch());
  expect(heldApps(watch).map(({ name }) => name)).toEqual(['Fri 19/06 Easy 1']);
});

test('a sync removes the last workout from the watch with the plan, but not when the plan can’t be read', async () => {
  const watch = setting.plugIn('Emu', { logs: [] });
  const run = { date: '2026-06-20', workoutName: 'Run', uid: 'r', sport: 'Run', compiled: program('x') };
  await savePlan(() => [run]);
  await during(createTransfers(calendar).syncWatch());
  expect(heldApps(watch)).toHaveLength(1);

  const later = createWorkoutCalendar({ watch: true, bryton: false, magene: null });
  const transfers = createTransfers(later);
  // `later` still has the empty plan that it started with. If the sync took that for the user's
  // plan, it would remove the run from the watch.
  setting.phone.preferences.fail = true;
  await during(transfers.syncWatch());
  setting.phone.preferences.fail = false;
  expect(transfers.get().syncProgress).toMatchObject({ phase: 'error' });
  expect(heldApps(watch)).toHaveLength(1);

  await during(later.open());
  // Now the plan is known and really becomes empty, so the same sync has to remove the run.
  later.remove(run);
  await during(transfers.syncWatch());
  expect(transfers.get().syncResult).toMatchObject({ removed: ['Sat 20/06 Run'] });
  expect(heldApps(watch)).toEqual([]);
});
