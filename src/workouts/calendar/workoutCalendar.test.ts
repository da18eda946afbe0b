import { beforeEach, describe, expect, test } from 'vitest';
import { settled } from '../../phone/test/testClock.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { heldApps } from '../../virtual/watch/appsMemory.ts';
import { guidedProgram } from '../../virtual/watch/ruleProgram.ts';
import type { IcuWorkoutEntry } from '../icu/plannedWorkouts.ts';
import { loadPlan, savePlan } from '../plan/planStore.ts';
import { canSave, isOutdated, swimOf } from './calendarState.ts';
import { modeForSport } from './sportModes.ts';
import { createTransfers, mergeImported } from './transfers.ts';
import { createWorkoutCalendar, type WorkoutCalendar } from './workoutCalendar.ts';

const EVENTS = 'https://intervals.icu/api/v1/athlete/i1/events';
let setting: PhoneWithWatch;
let calendar: WorkoutCalendar;

beforeEach(async () => {
  setting = phoneWithWatch({ now: Date.UTC(2026, 5, 15, 12) });
  await saveIntervalsIcuCredentials('i1', 'key');
  calendar = createWorkoutCalendar({ watch: true, bryton: true, magene: null });
});

const during = <T>(work: Promise<T>) => setting.phone.clock.during(work);
const asked = () => setting.phone.http.requests.map(({ method, url }) => method + url.replace(EVENTS, ''));
const names = () => calendar.get().plan.map(({ workoutName }) => workoutName);
const program = (name: string) => ({ binary: guidedProgram(8, 1), activityId: 1, name });

test('a compiled workout is kept with its mode, and stands on the watch after a sync', async () => {
  const watch = setting.plugIn('Emu', { logs: [] });
  await during(calendar.open());
  setting.phone.http.answer(`POST ${EVENTS}`, { json: { id: 7 } });
  calendar.handOff.accept(program('x'));
  calendar.addForWatch();
  expect(setting.phone.dialogs.alerts.at(-1)?.message).toBe('Pick a sport mode.');
  calendar.chooseMode('Running');
  calendar.set({ name: ' Hills ', date: '2026-06-31' });
  expect(canSave(calendar.get())).toBe(false);
  calendar.set({ date: '2026-06-17' });
  calendar.addForWatch();
  await settled();
  expect(calendar.get()).toMatchObject({ name: 'My workout', pendingApp: null });
  expect(await loadPlan()).toMatchObject([
    { workoutName: 'Hills', mode: 'Running', modePicked: true, device: 'suunto', icuEventId: 7 },
  ]);

  const transfers = createTransfers(calendar);
  await during(transfers.syncWatch());
  expect(transfers.get().syncResult).toMatchObject({ added: ['Wed 17/06 Hills'] });
  expect(heldApps(watch)).toMatchObject([{ name: 'Wed 17/06 Hills', isWorkout: true, steps: 8 }]);
});

test('what is added before the stored plan arrives stays beside it', async () => {
  await savePlan(() => [{ date: '2026-06-20', workoutName: 'Old', uid: 'old' }]);
  const opened = calendar.open();
  calendar.set({ device: 'bryton', name: 'New' });
  calendar.addForBike();
  await during(opened);
  expect(names()).toEqual(['Old', 'New']);
  expect((await loadPlan()).map(({ workoutName }) => workoutName)).toEqual(['Old', 'New']);
});

test('a second tap adds no second ride, be it new or edited', async () => {
  calendar.set({ device: 'bryton', name: 'Hills' });
  const first = calendar.addForBike();
  expect(calendar.addForBike().uid).toBe(first.uid);
  calendar.edit(first);
  calendar.set({ date: '2026-06-18' });
  calendar.addForBike();
  calendar.addForBike();
  expect(calendar.get().plan).toMatchObject([{ uid: first.uid, date: '2026-06-18' }]);
  calendar.set({ date: '2026-06-19' });
  calendar.addForBike();
  await settled();
  expect((await loadPlan()).map(({ date }) => date)).toEqual(['2026-06-18', '2026-06-19']);
});

test('a swim mode fits the steps to the water, and an edited swim shows its lengths', async () => {
  setting.plugIn('Emu', { logs: [] });
  await during(calendar.open());
  const [warmup, ...rest] = calendar.get().rows;
  calendar.set({ rows: [{ ...warmup!, durationKind: 'distance_km', durationValue: 0.4 }, ...rest] });
  calendar.chooseMode('Pool swimming');
  expect(swimOf(calendar.get())).toBe('pool');
  expect(calendar.get().rows[0]).toMatchObject({ durationKind: 'distance_m', durationValue: 400 });
  calendar.setSwimming({ poolLength: 50 });
  calendar.handOff.accept(program('x'));
  calendar.addForWatch();
  const [entry] = calendar.get().plan;
  calendar.set({ mode: '', poolLength: 25 });
  calendar.edit(entry!);
  expect(calendar.get()).toMatchObject({ mode: 'Pool swimming', poolLength: 50, editing: entry!.uid });
  expect(calendar.get().rows[0]).toMatchObject({ durationKind: 'lengths', durationValue: 8 });
});

test('a program goes only with the steps it was compiled from, and stays when only the day changes', async () => {
  setting.plugIn('Emu', { logs: [] });
  await during(calendar.open());
  calendar.chooseMode('Running');
  const { rows } = calendar.get();
  calendar.source();
  calendar.set({ rows: rows.with(0, { ...rows[0]!, durationValue: 20 }) });
  calendar.handOff.accept(program('x'));
  calendar.addForWatch();
  expect(calendar.get().plan).toEqual([]);
  calendar.set({ rows });
  calendar.addForWatch();
  const [entry] = calendar.get().plan;

  calendar.handOff.accept(program('of another workout'));
  calendar.edit(entry!);
  calendar.set({ date: '2026-06-18' });
  calendar.addForWatch();
  expect(calendar.get().plan).toMatchObject([{ date: '2026-06-18', compiled: { name: 'x' } }]);
});

describe('the mirror', () => {
  const slowly = (reply: object) => async () => {
    await new Promise((done) => setTimeout(done, 5));
    return reply;
  };
  const answered = () => new Promise((done) => setTimeout(done, 40));

  test('quick edits and a removal find the event that the first push makes', async () => {
    const { http } = setting.phone;
    http.answer(/^(PUT|DELETE)/, {});
    http.answer(`POST ${EVENTS}`, slowly({ json: { id: 7 } }));
    calendar.set({ device: 'bryton' });
    const entry = calendar.addForBike();
    calendar.edit(entry);
    calendar.addForBike();
    calendar.remove(entry);
    await answered();
    expect(asked()).toEqual(['POST', 'PUT/7', 'DELETE/7']);
    expect(await loadPlan()).toEqual([]);
  });

  test('a failure is told until a request succeeds, and changes nothing here', async () => {
    const { http } = setting.phone;
    http.answer(/^POST/, { status: 500 });
    calendar.set({ device: 'bryton' });
    const entry = calendar.addForBike();
    await answered();
    expect(calendar.get()).toMatchObject({ mirrorError: 'intervals.icu: 500', plan: [{ uid: entry.uid }] });
    http.answer(/^POST/, { json: { id: 8 } });
    calendar.addForBike();
    await answered();
    expect(calendar.get().mirrorError).toBe('');
  });
});

test('a program that was asked for an entry goes to it, wherever it stands by then', async () => {
  const entry = (uid: string) => ({
    date: '2026-06-20',
    workoutName: uid,
    uid,
    workout: { name: uid, steps: [] },
  });
  calendar.editPlan(() => [entry('a'), entry('b')]);
  calendar.compile(entry('b'));
  calendar.remove(entry('a'));
  calendar.handOff.accept(program('x'));
  expect(calendar.get()).toMatchObject({
    compiling: null,
    pendingApp: null,
    plan: [{ compiled: { name: 'x' } }],
  });

  calendar.compile(entry('b'));
  calendar.remove(entry('b'));
  calendar.handOff.accept(program('y'));
  expect(calendar.get()).toMatchObject({ pendingApp: { name: 'y' }, plan: [] });
});

test('a program stays out of an entry whose steps an import has changed, and the editor keeps its own', async () => {
  const { http } = setting.phone;
  const importing = async (value: number) => {
    const steps = [{ duration: value, text: 'Go' }];
    const event = { id: 5, category: 'WORKOUT', name: 'Tempo', start_date_local: '2026-06-20T00:00:00' };
    http.answer(/^GET .*events/, { json: [{ ...event, type: 'Run', workout_doc: { steps } }] });
    await during(createTransfers(calendar).importPlanned());
    return calendar.get().plan[0]!;
  };
  http.answer(/^GET/, { json: {} });
  calendar.handOff.accept(program('own'));
  calendar.compile(await importing(60));
  const changed = await importing(90);
  calendar.handOff.accept(program('old'));
  expect(setting.phone.dialogs.alerts.at(-1)?.message).toMatch(/^The steps have changed/);
  expect(calendar.get().plan[0]?.compiled).toBeUndefined();

  calendar.compile(changed);
  calendar.handOff.accept(program('new'));
  expect(calendar.get()).toMatchObject({
    plan: [{ compiled: { name: 'new' } }],
    pendingApp: { name: 'own' },
  });
  expect(isOutdated(calendar.get())).toBe(false);
});

test('a workout that is imported again without the watch keeps its heart rates, and so its program', async () => {
  const { http } = setting.phone;
  const steps = [{ duration: 60, hr: { units: 'bpm', start: 150, end: 160 } }];
  http.answer(/^GET/, { json: { sportSettings: [{ types: ['Run'], hr_zones: [120, 200], max_hr: 200 }] } });
  http.answer(/^GET .*events/, {
    json: [{ id: 5, name: 'Tempo', start_date_local: '2026-06-20', workout_doc: { steps } }],
  });
  const importing = async () => {
    await during(createTransfers(calendar).importPlanned());
    return calendar.get().plan[0]!;
  };
  const watch = setting.plugIn('Emu', { logs: [] });
  const first = await importing();
  expect(first.workout?.steps[0]?.target?.valueRange).not.toEqual({ min: 150, max: 160 });
  calendar.compile(first);
  calendar.handOff.accept(program('x'));
  setting.port.unplug(watch);
  expect(await importing()).toMatchObject({ workout: first.workout, compiled: { name: 'x' } });
});

describe('an import', () => {
  const steps = (value: number) => [
    { type: { typeName: 'interval' }, duration: { durationName: 'time', value } },
  ];
  const noLights = { light: false, limitLight: false };
  const event = (changes: Partial<IcuWorkoutEntry>): IcuWorkoutEntry => ({
    date: '2026-06-20',
    mode: '',
    name: 'Tempo',
    workout: { name: 'Tempo', steps: steps(60) },
    eventId: 1,
    ...changes,
  });
  const held = {
    date: '2026-06-20',
    workoutName: 'Tempo',
    uid: 'u',
    workout: { name: 'Tempo', steps: steps(60) },
    compiled: program('Tempo'),
  };

  test.each([
    [
      'the same event again',
      held,
      [event({ name: 'Tempo 2' })],
      [{ uid: 'u', workoutName: 'Tempo 2', compiled: {} }],
    ],
    [
      'the steps of an entry that got its lights here',
      {
        ...held,
        workout: { name: 'Tempo', steps: steps(60).map((step) => ({ ...step, notify: noLights })) },
      },
      [event({})],
      [{ uid: 'u', compiled: {} }],
    ],
    ['an event with other steps', held, [event({ workout: { name: '', steps: steps(90) } })], [{ uid: 'u' }]],
    ['the mirror of an own entry', held, [event({ externalId: 'talvor:u' })], []],
    ['what stands on the day of an own entry', { ...held, icuOwned: true }, [event({ eventId: 5 })], []],
    [
      'two of one name',
      { ...held, workoutName: 'x' },
      [event({ eventId: 8 }), event({ eventId: 9 })],
      [{}, {}],
    ],
  ])('%s', (_, entry, events, merged) => {
    const found = mergeImported([{ ...entry, icuEventId: entry.workoutName === 'x' ? 3 : 1 }], events);
    expect(found).toMatchObject(merged);
    expect(found.map(({ compiled }) => compiled !== undefined)).toEqual(
      merged.map((one) => 'compiled' in one),
    );
    if (merged.length === 2) expect(found[0]?.uid).toBe(found[1]?.uid);
  });
});

test('workouts without a sport mode stop a sync, and are named', async () => {
  calendar.editPlan(() => [{ date: '2026-06-20', workoutName: 'a', uid: 'a', sport: 'Yoga' }]);
  await createTransfers(calendar).syncWatch();
  expect(setting.phone.dialogs.alerts.at(-1)?.message).toBe('Pick a sport mode. (2026-06-20 Yoga)');
});

test.each([
  ['Hike', ['Walking', 'Trekking'], 'Trekking'],
  ['Ride', ['Running', 'Vélo route'], 'Vélo route'],
  ['Ride', [], ''],
  ['Yoga', ['Running'], ''],
])('%s in %o runs in "%s"', (sport, modes, mode) => {
  expect(
    modeForSport(
      sport,
      modes.map((name) => ({ name, activityId: 1 })),
    ),
  ).toBe(mode);
});
