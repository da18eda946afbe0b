/*
 * Checks which entries survive storage and loading, what becomes of damaged text, and what a
 * failing store costs. The cases compare the loaded plan with the raw text under the key, because
 * loading can itself write.
 */
import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { loadPlan, savePlan, type WorkoutPlanEntry } from './planStore.ts';

const KEY = 'workoutCalendarPlan.v1';
const entry = (date: string, more: Partial<WorkoutPlanEntry> = {}) => ({
  date,
  workoutName: date,
  uid: date,
  ...more,
});

test('a plan is loaded with its programs, without workouts older than a week', async () => {
  // A week before this clock is 2026-06-08, which is still kept. 2026-06-07 is a day too old.
  const phone = installTestPhone({ now: Date.UTC(2026, 5, 15, 1) });
  const compiled = { binary: Uint8Array.of(1, 2, 255), activityId: 3, name: 'Tempo' };
  await savePlan(() => [entry('2026-06-07'), entry('2026-06-08'), entry('2026-06-20', { compiled })]);
  // Saving doesn't drop old entries, so the one with the program is still third. Only the load
  // below deletes the first.
  expect(JSON.parse((await phone.preferences.getItem(KEY)) ?? '')[2].compiled.binary).toBe('AQL/');

  expect(await loadPlan()).toEqual([entry('2026-06-08'), entry('2026-06-20', { compiled })]);
  expect(await phone.preferences.getItem(KEY)).not.toContain('2026-06-07');
});

// Event ids are compared as text, so 7 and "7" are one event and its first entry stays. "someday"
// sorts after dates in digits, so it doesn't count as old.
test.each([
  ['no plan', 'so long', []],
  ['no list', '{}', []],
  ['other things in it', '[null, 4, {"date": 5}, {"date": "someday"}]', [{ date: 'someday' }]],
  [
    'a program that can’t be read',
    '[{"date": "2027-01-01", "compiled": {"binary": "%"}}]',
    [{ date: '2027-01-01' }],
  ],
  [
    'an event that two phones have imported',
    '[{"date": "2027-01-01", "icuEventId": 7}, {"date": "2027-01-02"}, {"date": "2027-01-03", "icuEventId": "7"}]',
    [{ date: '2027-01-01' }, { date: '2027-01-02' }],
  ],
])('reads a stored text with %s', async (_, text, plan) => {
  const phone = installTestPhone();
  await phone.preferences.setItem(KEY, text);
  expect(await loadPlan()).toMatchObject(plan);
  expect(await phone.preferences.getItem(KEY)).toBe(text);
});

test('a temporary storage failure doesn’t lose the plan', async () => {
  const phone = installTestPhone();
  await savePlan(() => [entry('2026-06-20')]);
  phone.preferences.fail = true;
  expect(await loadPlan()).toEqual([]);
  // This edit is lost without an error, but the stored entry of the 20th stays.
  await savePlan((plan) => [...plan, entry('2026-06-21')]);
  phone.preferences.fail = false;
  await savePlan((plan) => [...plan, entry('2026-06-22')]);
  expect((await loadPlan()).map(({ date }) => date)).toEqual(['2026-06-20', '2026-06-22']);
});
