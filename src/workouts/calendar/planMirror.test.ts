/*
 * Checks how the plan made here reaches intervals.icu when edits come quickly, requests fail, the
 * account is missing or answers get lost. Each test starts with a new calendar that has no watch,
 * changes it through `set`, `save`, `edit` and `remove`, and compares the plan with the events on
 * the far side. Those come from scripted answers or from `serveEvents`, a small event store with
 * switches for failures. Sending isn't awaited by these calls, so the tests wait with `vi.waitFor`
 * or `settled` before they look.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { installPhone } from '../../phone/phone.ts';
import { settled } from '../../phone/test/testClock.ts';
import type { Reply, SentRequest } from '../../phone/test/testHttp.ts';
import {
  removeIntervalsIcuCredentials,
  saveIntervalsIcuCredentials,
} from '../../services/intervalsClient.ts';
import type { PhoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { loadPlan } from '../plan/planStore.ts';
import { calendarOnPhone, EVENTS } from './test/calendarOnPhone.ts';
import { createTransfers } from './transfers.ts';
import { createWorkoutCalendar, type WorkoutCalendar } from './workoutCalendar.ts';

let setting: PhoneWithWatch;
let calendar: WorkoutCalendar;

beforeEach(async () => {
  ({ setting, calendar } = await calendarOnPhone({ watch: false }));
});

const during = <T>(work: Promise<T>) => setting.phone.clock.during(work);
/**
 * Leaves the method and whatever follows the events address, so a PUT to event 7 reads `PUT/7`.
 */
const asked = () => setting.phone.http.requests.map(({ method, url }) => method + url.replace(EVENTS, ''));
const names = () => calendar.get().plan.map(({ workoutName }) => workoutName);

/**
 * The delay keeps the first POST unanswered while the test already edits and removes the same
 * entry.
 */
const slowly = (reply: object) => async () => {
  await new Promise((done) => setTimeout(done, 5));
  return reply;
};

test('quick edits and a removal find the event that the first push makes', async () => {
  const { http } = setting.phone;
  http.answer(/^(PUT|DELETE)/, {});
  http.answer(`POST ${EVENTS}`, slowly({ json: { id: 7 } }));
  calendar.set({ device: 'bryton' });
  const entry = calendar.save()!;
  // Nothing is awaited from the first save to the removal, so id 7 isn't known yet. `PUT/7` and
  // `DELETE/7` below can only be sent once the POST has been answered.
  calendar.edit(entry);
  calendar.save();
  calendar.remove(entry);
  await vi.waitFor(() => expect(asked()).toEqual(['POST', 'PUT/7', 'DELETE/7']));
  expect(await loadPlan()).toEqual([]);
});

test('a failure is shown until a request succeeds, and changes nothing here', async () => {
  const { http } = setting.phone;
  http.answer(/^GET .*events/, { json: [] });
  http.answer(/^POST/, { status: 500 });
  calendar.set({ device: 'bryton' });
  const entry = calendar.save()!;
  await vi.waitFor(() => expect(calendar.get().mirrorError).toMatch(/^intervals.icu isn’t working/));
  expect(calendar.get().plan).toMatchObject([{ uid: entry.uid }]);
  http.answer(/^POST/, { json: { id: 8 } });
  calendar.save();
  await vi.waitFor(() => expect(calendar.get().mirrorError).toBe(''));
});

/** Answers like the service. It can also be down, or lose its answers on the way. */
function serveEvents() {
  const { http } = setting.phone;
  // A `Map` keeps its insertion order, and a PUT to an existing id keeps its place. That is why
  // `titles()` can be compared in order later on.
  const events = new Map<number, Record<string, unknown>>();
  // The tests flip these switches on the returned object, and each request reads them anew.
  const there = { events, isDown: false, losesAnswers: false, refused: 0 };
  const answering = (answer: (request: SentRequest) => Reply) => (request: SentRequest) => {
    if (there.isDown) {
      there.refused++;
      return { status: 503 };
    }
    // The answer is worked out before the connection breaks, so the event is stored although the
    // caller sees a failure.
    const reply = answer(request);
    if (there.losesAnswers) throw new TypeError('The connection broke off');
    return reply;
  };
  const idOf = ({ url }: SentRequest) => Number(url.split('/').at(-1));
  // The first event gets id 70.
  let lastId = 69;
  http.answer(/^GET/, { json: {} });
  http.answer(
    /^GET .*events/,
    answering(() => ({ json: [...events.values()] })),
  );
  http.answer(
    /^POST/,
    answering(({ body }) => {
      const id = ++lastId;
      events.set(id, { ...JSON.parse(String(body)), id });
      return { json: { id } };
    }),
  );
  http.answer(
    /^PUT/,
    answering((request) => {
      events.set(idOf(request), { ...JSON.parse(String(request.body)), id: idOf(request) });
      return { json: {} };
    }),
  );
  http.answer(
    /^DELETE/,
    answering((request) => {
      events.delete(idOf(request));
      return {};
    }),
  );
  return there;
}

/**
 * Clearing `editing` makes the save add an entry, even if another one was opened before.
 */
const add = (name: string) => {
  calendar.set({ device: 'bryton', name, date: '2026-06-20', editing: null });
  return calendar.save()!;
};

test('what intervals.icu missed while it was down is sent later', async () => {
  const there = serveEvents();
  const { events } = there;
  const titles = () => [...events.values()].map(({ name }) => name);
  const [kept, dropped] = [add('Kept'), add('Dropped')];
  await vi.waitFor(() => expect(titles()).toEqual(['Kept', 'Dropped']));

  there.isDown = true;
  // The entry is looked up again because the plan's copy has received its event id since `add`
  // returned.
  calendar.edit(calendar.get().plan.find(({ uid }) => uid === kept.uid)!);
  calendar.set({ name: 'Changed' });
  calendar.save();
  calendar.remove(calendar.get().plan.find(({ uid }) => uid === dropped.uid)!);
  add('New');
  // One refusal each for the edit, the removal and the new entry.
  await vi.waitFor(() => expect(there.refused).toBe(3));
  await settled();
  expect(calendar.get().mirrorError).toMatch(
    /^intervals\.icu isn’t working .*\)\. Your change will be sent later\.$/,
  );
  expect(titles()).toEqual(['Kept', 'Dropped']);

  there.isDown = false;
  // A new calendar has to find the unsent changes in what was stored, as after a restart.
  installPhone({ ...setting.phone });
  calendar = createWorkoutCalendar({ watch: false, bryton: true, magene: null });
  await during(calendar.open());
  await vi.waitFor(() => expect(titles()).toEqual(['Changed', 'New']));
  await during(createTransfers(calendar).importPlanned());
  expect(names().sort()).toEqual(['Changed', 'New']);
  expect(events.size).toBe(2);
});

test('changes made without an account are sent once there is one, and no import undoes them', async () => {
  const { events } = serveEvents();
  const [moved, removed] = [add('Moved'), add('Removed')];
  await vi.waitFor(() => expect(events.size).toBe(2));
  await settled();
  await removeIntervalsIcuCredentials();
  calendar.edit(calendar.get().plan.find(({ uid }) => uid === moved.uid)!);
  calendar.set({ date: '2026-06-22' });
  calendar.save();
  calendar.remove(calendar.get().plan.find(({ uid }) => uid === removed.uid)!);
  await settled();
  await saveIntervalsIcuCredentials('i1', 'key');
  // Until they are sent, the far side still has the old date and the removed workout. The checks
  // below don't wait, so the late changes must have arrived when this import ends.
  await during(createTransfers(calendar).importPlanned());
  expect(calendar.get().plan).toMatchObject([{ workoutName: 'Moved', date: '2026-06-22' }]);
  // `toMatchObject` also compares the length of arrays, so the event of the removed workout must
  // be gone.
  expect([...events.values()]).toMatchObject([{ start_date_local: '2026-06-22T00:00:00' }]);
});

test('when the answer to a new event is lost, an edit doesn’t duplicate it and a removal doesn’t leave it behind', async () => {
  const there = serveEvents();
  there.losesAnswers = true;
  const [edited, removed] = [add('Edited'), add('Removed')];
  await vi.waitFor(() => expect(there.events.size).toBe(2));
  await settled();
  there.losesAnswers = false;
  // No answer ever brought an id for these two entries, so their events have to be found in
  // another way.
  calendar.edit(edited);
  calendar.set({ name: 'New name' });
  calendar.save();
  calendar.remove(removed);
  await vi.waitFor(() => expect([...there.events.values()]).toMatchObject([{ name: 'New name' }]));
  await during(createTransfers(calendar).importPlanned());
  expect(names()).toEqual(['New name']);
});
