import { beforeEach, describe, expect, test } from 'vitest';
import { listWorkouts } from '../../devices/bike/bryton/workouts.ts';
import { installPhone } from '../../phone/phone.ts';
import { settled } from '../../phone/test/testClock.ts';
import type { Reply, SentRequest } from '../../phone/test/testHttp.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { createBryton } from '../../virtual/bike/bryton.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { heldApps } from '../../virtual/watch/appsMemory.ts';
import { guidedProgram, ruleProgram } from '../../virtual/watch/ruleProgram.ts';
import type { IcuWorkoutEntry } from '../icu/plannedWorkouts.ts';
import { loadPlan, savePlan } from '../plan/planStore.ts';
import { defaultStep, defaultSteps, toWorkout } from '../steps/stepRows.ts';
import { canSave, isOutdated, swimOf } from './calendarState.ts';
import { importProblem, mergeImported } from './plannedImport.ts';
import { modeForSport } from './sportModes.ts';
import { createTransfers } from './transfers.ts';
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
/** For the workout that the editor begins with, unless it leads through another number of steps. */
const program = (name: string, steps = 8) => ({ binary: guidedProgram(steps, 1), activityId: 1, name });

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
    expect(calendar.get()).toMatchObject({
      mirrorError: expect.stringMatching(/^intervals.icu: 500\./),
      plan: [{ uid: entry.uid }],
    });
    http.answer(/^POST/, { json: { id: 8 } });
    calendar.addForBike();
    await answered();
    expect(calendar.get().mirrorError).toBe('');
  });
});

test('what intervals.icu missed while it was down goes there later', async () => {
  const { http } = setting.phone;
  const events = new Map<number, Record<string, unknown>>();
  let isDown = false;
  const unlessDown = (answer: (request: SentRequest) => Reply) => (request: SentRequest) =>
    isDown ? { status: 503 } : answer(request);
  const idOf = ({ url }: SentRequest) => Number(url.split('/').at(-1));
  http.answer(/^GET/, { json: {} });
  http.answer(
    /^GET .*events/,
    unlessDown(() => ({ json: [...events.values()] })),
  );
  http.answer(
    /^POST/,
    unlessDown(({ body }) => {
      const id = 70 + events.size;
      events.set(id, { ...JSON.parse(String(body)), id });
      return { json: { id } };
    }),
  );
  http.answer(
    /^PUT/,
    unlessDown((request) => {
      events.set(idOf(request), { ...JSON.parse(String(request.body)), id: idOf(request) });
      return { json: {} };
    }),
  );
  http.answer(
    /^DELETE/,
    unlessDown((request) => {
      events.delete(idOf(request));
      return {};
    }),
  );
  const add = (name: string) => {
    calendar.set({ device: 'bryton', name, date: '2026-06-20', editing: null });
    return calendar.addForBike();
  };
  const passed = () => new Promise((done) => setTimeout(done, 30));
  const titles = () => [...events.values()].map(({ name }) => name);
  const [kept, dropped] = [add('Kept'), add('Dropped')];
  await passed();
  expect(titles()).toEqual(['Kept', 'Dropped']);

  isDown = true;
  calendar.edit(calendar.get().plan.find(({ uid }) => uid === kept.uid)!);
  calendar.set({ name: 'Changed' });
  calendar.addForBike();
  calendar.remove(calendar.get().plan.find(({ uid }) => uid === dropped.uid)!);
  add('New');
  await passed();
  expect(calendar.get().mirrorError).toMatch(/^intervals\.icu: 503.*later/);
  expect(titles()).toEqual(['Kept', 'Dropped']);

  isDown = false;
  installPhone({ ...setting.phone });
  calendar = createWorkoutCalendar({ watch: false, bryton: true, magene: null });
  await during(calendar.open());
  await passed();
  expect(titles()).toEqual(['Changed', 'New']);
  await during(createTransfers(calendar).importPlanned());
  expect(names().sort()).toEqual(['Changed', 'New']);
  expect(events.size).toBe(2);
});

test('an import leaves alone what was edited here, counts what is new, and says both', async () => {
  const { http } = setting.phone;
  const event = (id: number, name: string, seconds: number, external_id?: string) => ({
    ...{ id, name, external_id, start_date_local: `2026-06-${id}T00:00:00` },
    workout_doc: { steps: [{ duration: seconds, text: 'Go' }] },
  });
  http.answer(/^GET/, { json: {} });
  http.answer(/^POST/, { json: { id: 99 } });
  http.answer(/^GET .*events/, { json: [event(20, 'Tempo', 60), event(21, 'Hills', 60)] });
  const transfers = createTransfers(calendar);
  await during(transfers.importPlanned());
  calendar.edit(calendar.get().plan[0]!);
  calendar.set({ device: 'bryton', name: 'My tempo' });
  calendar.addForBike();
  calendar.set({ name: 'Own', date: '2026-06-22' });
  const own = calendar.addForBike();
  http.answer(/^GET .*events/, {
    json: [event(20, 'Tempo', 90), event(21, 'Hills', 90), event(22, 'Own', 90, `talvor:${own.uid}`)],
  });
  await during(transfers.importPlanned());
  expect(setting.phone.dialogs.alerts.at(-1)?.message).toMatch(
    /^Imported 1\..*as you edited here: My tempo\./,
  );
  expect(calendar.get().plan).toMatchObject([
    { workoutName: 'My tempo', workout: { steps: [{ duration: { value: 60 } }] } },
    { workoutName: 'Hills', workout: { steps: [{ duration: { value: 90 } }] } },
    { workoutName: 'Own' },
  ]);
});

test('the days of an import are looked at before anybody is asked', async () => {
  const transfers = createTransfers(calendar);
  for (const [importFrom, importTo] of [
    ['nonsense', '2026-06-20'],
    ['2026-06-31', '2026-07-20'],
    ['2026-06-20', '2026-06-19'],
  ]) {
    transfers.set({ importFrom, importTo });
    expect(importProblem(transfers.get())).not.toBe('');
    await transfers.importPlanned();
  }
  expect(asked()).toEqual([]);
});

test('a sync waits for the sport modes: a ride goes into none of the others', async () => {
  setting.plugIn('Emu', { logs: [] });
  setting.port.control.delay(500, 'readCustomModesRaw');
  const ride = { date: '2026-06-20', workoutName: 'Ride', uid: 'r', sport: 'Ride', compiled: program('x') };
  calendar.editPlan(() => [ride]);
  calendar.set({ mode: 'Running' });
  void calendar.open();
  calendar.edit(ride);
  const transfers = createTransfers(calendar);
  await during(transfers.syncWatch());
  expect(calendar.get().mode).toBe('Cycling');
  expect(transfers.get().syncResult).toMatchObject({ added: ['Sat 20/06 Ride'], displaysAdded: ['Cycling'] });
});

test('the program of something else is refused as it comes', async () => {
  const told = () => setting.phone.dialogs.alerts.at(-1)?.message;
  calendar.handOff.accept({ binary: guidedProgram(5, 1), activityId: 1, name: 'x' });
  expect(told()).toMatch('5 steps, but the workout has 8');
  calendar.handOff.accept({ binary: ruleProgram([31], 4711), activityId: 3, name: 'x' });
  expect(told()).toMatch('not the program of a guided workout');
  calendar.handOff.accept({ binary: Uint8Array.of(1, 2, 3), activityId: 3, name: 'x' });
  expect(told()).toMatch('not the program of a guided workout');
  expect(calendar.get().pendingApp).toBeNull();
});

test('each week’s workout of one name has its own place on a Bryton', async () => {
  const bryton = createBryton();
  bryton.plugIn();
  setting.phone.native.modules.BrytonUsb = bryton.module;
  const entry = (day: number, name: string, minutes: number) => ({
    ...{ date: `2026-06-${day}`, workoutName: name, uid: `${day}` },
    workout: toWorkout(name, [defaultStep('interval', minutes)]),
  });
  calendar.editPlan(() => [entry(18, 'Tempo', 20), entry(25, 'Tempo', 30), entry(26, 'Easy', 40)]);
  const before = await listWorkouts();
  await during(createTransfers(calendar).sendAllToBryton());
  const sent = (await listWorkouts()).filter((name) => !before.includes(name));
  expect(sent.sort()).toEqual(['06-18 Tempo.fit', '06-25 Tempo.fit', 'Easy.fit']);
});

test('what couldn’t be sent is named, with the reason', async () => {
  const workout = { name: 'Swim', steps: [] };
  calendar.editPlan(() => [{ date: '2026-06-20', workoutName: 'Swim', uid: 's', workout }]);
  const bryton = createBryton();
  bryton.plugIn();
  setting.phone.native.modules.BrytonUsb = bryton.module;
  bryton.control.failNext('writeFile', 'The device is full');
  const transfers = createTransfers(calendar);
  await during(transfers.sendAllToBryton());
  expect(transfers.get().brytonStatus).toBe('Sent 0 to Bryton. Failed: Swim (The device is full)');
});

test('a program that was asked for an entry goes to it, wherever it stands by then', async () => {
  const entry = (uid: string) => ({
    date: '2026-06-20',
    workoutName: uid,
    uid,
    workout: toWorkout(uid, defaultSteps()),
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
  calendar.handOff.accept(program('old', 1));
  expect(setting.phone.dialogs.alerts.at(-1)?.message).toMatch(/^The steps have changed/);
  expect(calendar.get().plan[0]?.compiled).toBeUndefined();

  calendar.compile(changed);
  calendar.handOff.accept(program('new', 1));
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
  calendar.handOff.accept(program('x', 1));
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
    const { merged: found } = mergeImported(
      [{ ...entry, icuEventId: entry.workoutName === 'x' ? 3 : 1 }],
      events,
    );
    expect(found).toMatchObject(merged);
    expect(found.map(({ compiled }) => compiled !== undefined)).toEqual(
      merged.map((one) => 'compiled' in one),
    );
    if (merged.length === 2) expect(found[0]?.uid).toBe(found[1]?.uid);
  });
});

test('a workout without a sport mode is named by a sync, which goes on with the others', async () => {
  setting.plugIn('Emu', { logs: [] });
  const entry = (uid: string, sport: string) => ({ date: '2026-06-20', workoutName: uid, uid, sport });
  calendar.editPlan(() => [entry('a', 'Yoga'), { ...entry('b', 'Run'), compiled: program('b') }]);
  const transfers = createTransfers(calendar);
  await during(transfers.syncWatch());
  expect(transfers.get().syncResult).toMatchObject({
    added: ['Sat 20/06 b'],
    refused: [{ label: 'Sat 20/06 a', reason: 'Pick a sport mode.' }],
  });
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
