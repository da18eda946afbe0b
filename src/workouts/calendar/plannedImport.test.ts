/*
 * Checks what an import from intervals.icu does to the plan: which event belongs to which entry,
 * what is added, moved, removed or left alone, and what the user is told. Most tests script the
 * answers of the service, run `importPlanned` on the test clock and then read the plan or the last
 * alert. The tests share `setting` and `calendar`, which are made anew before each one. The
 * `describe` block below builds entries and events that match by default, so that each case only
 * states its difference.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { settled } from '../../phone/test/testClock.ts';
import type { PhoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import type { WorkoutPlanEntry } from '../plan/planStore.ts';
import { isOutdated } from './calendarState.ts';
import { importProblem, mergeImported } from './plannedImport.ts';
import { calendarOnPhone, program } from './test/calendarOnPhone.ts';
import { createTransfers } from './transfers.ts';
import type { WorkoutCalendar } from './workoutCalendar.ts';

let setting: PhoneWithWatch;
let calendar: WorkoutCalendar;

beforeEach(async () => {
  ({ setting, calendar } = await calendarOnPhone({ watch: true }));
});

const during = <T>(work: Promise<T>) => setting.phone.clock.during(work);

test('an import keeps what was edited here, counts what is new, and reports both', async () => {
  const { http } = setting.phone;
  // The id is also the day in June: event 20 is planned on 2026-06-20.
  const event = (id: number, name: string, seconds: number, external_id?: string) => ({
    ...{ id, name, external_id, start_date_local: `2026-06-${id}T00:00:00` },
    workout_doc: { steps: [{ duration: seconds, text: 'Go' }] },
  });
  http.answer(/^GET/, { json: {} });
  http.answer(/^POST/, { json: { id: 99 } });
  http.answer(/^GET .*events/, { json: [event(20, 'Tempo', 60), event(21, 'Hills', 60)] });
  const transfers = createTransfers(calendar);
  await during(transfers.importPlanned());
  // The first entry is Tempo. Saving it under another name marks it as edited here, so the next
  // import must leave its steps at 60 seconds.
  calendar.edit(calendar.get().plan[0]!);
  calendar.set({ device: 'bryton', name: 'My tempo' });
  calendar.save();
  calendar.set({ device: 'bryton', name: 'Own', date: '2026-06-22' });
  const own = calendar.save()!;
  // Both coached workouts now last 90 seconds. The third event carries the uid of the entry made
  // here, which ties it to that entry instead of adding a second one.
  http.answer(/^GET .*events/, {
    json: [event(20, 'Tempo', 90), event(21, 'Hills', 90), event(22, 'Own', 90, `talvor:${own.uid}`)],
  });
  await during(transfers.importPlanned());
  // Only Hills counts as imported. My tempo is reported as kept, and Own was made here, so its
  // event is no news.
  expect(setting.phone.dialogs.alerts.at(-1)?.message).toMatch(
    /^1 workout imported\..*as edited here: My tempo\./,
  );
  expect(calendar.get().plan).toMatchObject([
    { workoutName: 'My tempo', workout: { steps: [{ duration: { value: 60 } }] } },
    { workoutName: 'Hills', workout: { steps: [{ duration: { value: 90 } }] } },
    { workoutName: 'Own' },
  ]);
});

test.each([{ text: '<html>Sign in to the hotel’s network</html>' }, { json: { error: 'busy' } }])(
  'an unreadable answer counts neither as an empty calendar nor as a sent workout: %j',
  async (nonsense) => {
    const { http, dialogs } = setting.phone;
    // The athlete request gets a proper answer, so the failure can only come from the events. The
    // pattern below covers both reading the list and sending a workout.
    http.answer(/athlete\/i1$/, { json: {} });
    http.answer(/events/, nonsense);
    await during(createTransfers(calendar).importPlanned());
    expect(dialogs.alerts.at(-1)?.message).toMatch(/can’t be read/);
    calendar.set({ device: 'bryton', name: 'Own' });
    calendar.save();
    await setting.phone.clock.advance(1000);
    // The workout stays in the plan and is still marked as unsent, so it can be sent later.
    expect(calendar.get()).toMatchObject({
      plan: [{ workoutName: 'Own', icuUnsent: true }],
      mirrorError: expect.stringMatching(/can’t be read/),
    });
  },
);

test('the dates of an import are checked before any request', async () => {
  const transfers = createTransfers(calendar);
  // The first text is no date, the second names a day that June doesn't have, and the third pair
  // is in the wrong order.
  for (const [importFrom, importTo] of [
    ['nonsense', '2026-06-20'],
    ['2026-06-31', '2026-07-20'],
    ['2026-06-20', '2026-06-19'],
  ]) {
    transfers.set({ importFrom, importTo });
    expect(importProblem(transfers.get())).not.toBe('');
    await transfers.importPlanned();
  }
  // Checked once after the loop, so it covers all three attempts.
  expect(setting.phone.http.requests).toEqual([]);
});

test('an entry whose steps an import has changed refuses its old program, and the editor keeps its own', async () => {
  const { http } = setting.phone;
  // The event keeps id 5 each time, so a second call with another duration changes the steps of
  // the same entry instead of adding one.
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
  // This program was asked for while the step lasted 60 seconds. The import has made it 90 since,
  // so accepting it would attach a program that doesn't fit the entry.
  calendar.handOff.accept(program('old', 1));
  expect(setting.phone.dialogs.alerts.at(-1)?.message).toMatch(/^You have changed the steps/);
  expect(calendar.get().plan[0]?.compiled).toBeUndefined();

  calendar.compile(changed);
  calendar.handOff.accept(program('new', 1));
  // The new program goes to the entry, while the one accepted at the start stays with the editor.
  expect(calendar.get()).toMatchObject({
    plan: [{ compiled: { name: 'new' } }],
    pendingApp: { name: 'own' },
  });
  expect(isOutdated(calendar.get())).toBe(false);
});

test('a workout keeps its heart rates and program, whichever devices are connected during an import', async () => {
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
  await during(calendar.open());
  const first = await importing();
  // The entry holds the beats per minute as planned, not a form that depends on a device.
  expect(first.workout?.steps[0]?.target?.valueRange).toEqual({ min: 150, max: 160 });
  calendar.compile(first);
  await settled();
  const [step] = JSON.parse(calendar.handOff.get().source!).steps;
  // If the source simply gave 160 beats per minute as a rate per second, about 2.67, multiplying
  // by 60 would lead back to 160. The difference shows that compiling uses other numbers than the
  // entry, and these mustn't get into the plan.
  expect(60 * step.target.valueRange.max).not.toBe(160);
  calendar.handOff.accept(program('x', 1));
  setting.port.unplug(watch);
  // The watch is gone by now. Had the import adapted the heart rates to the connected device, the
  // steps would differ and the program would be dropped.
  expect(await importing()).toMatchObject({ workout: first.workout, compiled: { name: 'x' } });
});

describe('an import', () => {
  const steps = (value: number) => [
    {
      type: { typeName: 'interval' },
      duration: { durationName: 'time', value },
      target: { targetName: 'none' },
    },
  ];
  // An entry that came from event `id`: `held(1, 20)` has uid `u1`, lies on 20 June and has the
  // program `of 1`. Its step lasts 60 seconds like that of `event`, so an import finds the steps
  // unchanged and keeps the program.
  const held = (id: number, day: number, changes: Partial<WorkoutPlanEntry> = {}): WorkoutPlanEntry => ({
    date: `2026-06-${day}`,
    workoutName: 'Tempo',
    uid: `u${id}`,
    icuOwned: false,
    icuEventId: id,
    icuAthlete: 'i1',
    workout: { name: 'Tempo', steps: steps(60) },
    compiled: program(`of ${id}`),
    ...changes,
  });
  // `duration` goes into the step, while the other changes replace fields of the event itself.
  const event = (id: number, day: number, { duration = 60, ...changes }: Record<string, unknown> = {}) => ({
    ...{ id, name: 'Tempo', category: 'WORKOUT', start_date_local: `2026-06-${day}T00:00:00` },
    workout_doc: { steps: [{ duration }] },
    ...changes,
  });
  // Differs from the imported steps only in `notify`, which mustn't cost the entry its program.
  const lights = steps(60).map((step) => ({ ...step, notify: { light: false, limitLight: false } }));
  const own = { icuOwned: true };
  const ownEvent = { external_id: 'talvor:u1' };

  const importing = async (before: WorkoutPlanEntry[], events: ReturnType<typeof event>[]) => {
    const { http, dialogs } = setting.phone;
    calendar.editPlan(() => before);
    http.answer(/athlete\/i1$/, { json: {} });
    // Sending fails, so entries marked `icuUnsent` are still unsent when the events are merged.
    http.answer(/^(PUT|POST)/, { status: 500 });
    // The list stops at 27 June, like the requested days. Later events can only be found by their
    // id, which is how an import learns that a workout was moved further away.
    const days = events.filter(({ start_date_local: start }) => start < '2026-06-28');
    http.answer(/events\?/, { json: days });
    http.answer(/^GET .*events\/\d+$/, ({ url }) => {
      // The slash matters: without it, a request for event 21 would also match id 1.
      const found = events.find(({ id }) => url.endsWith(`/${id}`));
      return found ? { json: found } : { status: 404 };
    });
    const transfers = createTransfers(calendar);
    // The first day is before today on the test clock. The case with a workout on the 14th relies
    // on that: it is past, so it stays although its event is gone.
    transfers.set({ importFrom: '10/06/2026', importTo: '27/06/2026' });
    await during(transfers.importPlanned());
    return dialogs.alerts.at(-1)?.message;
  };

  /** The last column is the plan afterwards: the day, the entry ("new" if it wasn't there before) and its program. */
  test.each<[string, WorkoutPlanEntry[], ReturnType<typeof event>[], string[]]>([
    [
      'workouts of the same name that the coach has swapped around',
      [held(1, 20), held(2, 22), held(3, 24)],
      [event(3, 20), event(1, 22), event(2, 24)],
      ['22 u1 of 1', '24 u2 of 2', '20 u3 of 3'],
    ],
    ['two with the same name on one day', [], [event(1, 20), event(2, 20)], ['20 new', '20 new']],
    ['an event with another name', [held(1, 20)], [event(1, 20, { name: 'Hills' })], ['20 u1 of 1']],
    ['an event that was created again', [held(1, 20)], [event(5, 20)], ['20 u1 of 1']],
    [
      'steps whose lights were set here',
      [held(1, 20, { workout: { name: '', steps: lights } })],
      [event(1, 20)],
      ['20 u1 of 1'],
    ],
    ['other steps', [held(1, 20)], [event(1, 20, { duration: 90 })], ['20 u1']],
    [
      'the event of an entry made here, next to one of the same name',
      [held(1, 20, own)],
      [event(1, 20, ownEvent), event(2, 20)],
      ['20 u1 of 1', '20 new'],
    ],
    [
      'an event with the same name as an unsent entry made here',
      [held(1, 20, { ...own, icuUnsent: true })],
      [event(5, 20)],
      ['20 u1 of 1'],
    ],
    [
      'a workout made here that was moved there',
      [held(1, 20, own)],
      [event(1, 22, ownEvent)],
      ['22 u1 of 1'],
    ],
    [
      'workouts that were moved beyond the imported days',
      [held(1, 20, own), held(2, 20)],
      [event(1, 29, ownEvent), event(2, 30)],
      ['29 u1 of 1', '30 u2 of 2'],
    ],
    [
      'a workout made here that was deleted there',
      [held(1, 20, own), held(2, 21, own)],
      [event(2, 21)],
      ['21 u2 of 2'],
    ],
    [
      'a workout made here that was deleted there, with a new one of the same name',
      [held(1, 20, own)],
      [event(5, 20)],
      ['20 new'],
    ],
    [
      'a workout made here with an unsent change',
      [held(1, 20, { ...own, icuUnsent: true })],
      [event(1, 22, ownEvent)],
      ['20 u1 of 1'],
    ],
    [
      'another athlete',
      [held(1, 20, { icuAthlete: 'i2' }), held(2, 21, { ...own, icuAthlete: 'i2' })],
      [],
      ['20 u1 of 1', '21 u2 of 2'],
    ],
    ['events that are gone', [held(1, 20), held(2, 21)], [event(2, 21)], ['21 u2 of 2']],
    [
      'nothing, which keeps what was edited here, is past, or is on other days',
      [held(1, 20, { edited: true }), held(2, 14), held(4, 30), held(5, 20)],
      [],
      ['20 u1 of 1', '14 u2 of 2', '30 u4 of 4'],
    ],
  ])('of %s', async (_, before, events, after) => {
    // When the coach swaps workouts, event 3 comes first, on the 20th, where `u1` has the same
    // name. The id decides, so `u3` moves to the 20th and `u1` follows its own event to the 22nd.
    // In the case of an event created again, event 5 fits no id, and `u1` takes it over by date
    // and name because its own event is gone.
    await importing(before, events);
    const planned = calendar.get().plan.map(({ date, uid, compiled }) => {
      const name = before.some((entry) => entry.uid === uid) ? uid : 'new';
      // An entry without a program ends after its uid, as in `20 u1` for changed steps. There the
      // program was dropped and has to be compiled again.
      return [date.slice(-2), name, ...(compiled ? [compiled.name] : [])].join(' ');
    });
    // The order counts too. It is that of the plan, not of the dates: `u1`, `u2`, `u3` stay in
    // place even when their days are swapped.
    expect(planned).toEqual(after);
  });

  test('ignores the event of a workout that was removed here but is still there', () => {
    const before = [held(1, 20)];
    const { date, workoutName: name, workout } = before[0]!;
    const dying = { date, name, workout, eventId: 5, externalId: 'talvor:u5' };
    const there = { asked: before, removed: [{ uid: 'u5' }], athlete: 'i1', skipped: [] };
    // The event has the date and name of `u1`, whose own event is gone, so it could pass for its
    // successor. Its external id belongs to the removed `u5`, which rules that out: nothing is
    // added, and `u1` still counts as gone.
    const outcome = mergeImported(before, { ...there, events: [dying], gone: before });
    expect(outcome).toEqual({ changed: [], gone: before });
  });

  test('leaves a workout that is being edited as the editor shows it, including its program', async () => {
    const before = [held(1, 20)];
    calendar.edit(before[0]!);
    await importing(before, [event(1, 20, { duration: 90 })]);
    // Saving after the import writes the entry as the editor had it, with 60 seconds and its
    // program, not the imported 90 seconds.
    calendar.set({ date: '2026-06-22' });
    calendar.save();
    expect(calendar.get().plan).toMatchObject([
      { uid: 'u1', date: '2026-06-22', workout: { steps: steps(60) }, compiled: { name: 'of 1' } },
    ]);
  });

  test('applies the coach’s changes to a workout that was only opened or compiled here', async () => {
    const before = [held(1, 20, { compiled: undefined })];
    await importing(before, [event(1, 20)]);
    calendar.edit(calendar.get().plan[0]!);
    calendar.handOff.accept(program('own', 1));
    calendar.save();
    // If opening or compiling counted as an edit, the entry would stay on the 20th. The steps are
    // the same, so it keeps the program while it moves.
    await importing([...calendar.get().plan], [event(1, 22)]);
    expect(calendar.get().plan).toMatchObject([{ date: '2026-06-22', compiled: { name: 'own' } }]);
  });

  test('that fails halfway changes nothing', async () => {
    const { http, dialogs } = setting.phone;
    const before = [held(1, 20), held(2, 21)];
    calendar.editPlan(() => before);
    http.answer(/athlete\/i1$/, { json: {} });
    // By itself this would add event 3 and remove entry 1. But the lookup of event 2 fails, which
    // rejects the whole import before anything is merged.
    http.answer(/events\?/, { json: [event(3, 22)] });
    http.answer(/events\/1$/, { status: 404 });
    http.answer(/events\/2$/, { status: 503 });
    await during(createTransfers(calendar).importPlanned());
    expect(dialogs.alerts.at(-1)?.message).toMatch(/isn’t working/);
    expect(calendar.get().plan).toEqual(before);
  });

  test('removes a whole season that was deleted there, without exceeding the service’s request limit', async () => {
    const { http, clock } = setting.phone;
    let taken: number[] = [];
    calendar.editPlan(() => Array.from({ length: 60 }, (_, i) => held(i + 1, 20)));
    http.answer(/athlete\/i1$/, { json: {} });
    http.answer(/events\?/, { json: [] });
    http.answer(/events\/\d+$/, () => {
      // Keeps the times of the requests within the last second. `push` returns the new length, so
      // the eleventh request in a second gets a 429, and refused requests count as well.
      taken = taken.filter((at) => at > clock.now() - 1000);
      return { status: taken.push(clock.now()) > 10 ? 429 : 404 };
    });
    await during(createTransfers(calendar).importPlanned());
    // The plan is only empty if all 60 lookups end with the event being gone. One that fails for
    // good would make the import change nothing.
    expect(calendar.get().plan).toEqual([]);
  });

  test('reports what was deleted, moved or renamed, instead of saying that nothing is planned', async () => {
    expect(await importing([held(1, 20)], [])).toBe(
      'No longer planned on intervals.icu, so removed here: Tempo.',
    );
    expect(await importing([], [])).toBe('Nothing is planned on those days.');
    // The entry was made here, so only its name follows the event, both in the plan and in the
    // workout itself.
    expect(await importing([held(1, 20, own)], [event(1, 20, { ...ownEvent, name: 'Hills' })])).toBe(
      'Moved or renamed on intervals.icu, and now here too: Hills.',
    );
    expect(calendar.get().plan).toMatchObject([{ workoutName: 'Hills', workout: { name: 'Hills' } }]);
    // The event only has the first 79 characters of this name. That is a shortened name, not a new
    // one, so the entry must keep the long one.
    const long = `${'x'.repeat(79)} and more`;
    const cut = { ...ownEvent, name: 'x'.repeat(79) };
    await importing(
      [held(1, 20, { ...own, workoutName: long, workout: { name: long, steps: steps(60) } })],
      [event(1, 20, cut)],
    );
    expect(calendar.get().plan).toMatchObject([{ workoutName: long }]);
  });
});
