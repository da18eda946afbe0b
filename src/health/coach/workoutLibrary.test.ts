import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { WORKOUT_LIBRARY } from './workoutLibrary.ts';
import { type IntensityBand, normalizeName, pickWorkouts } from './workoutPicks.ts';

test('each workout is complete, and its figures match its steps', () => {
  expect(WORKOUT_LIBRARY).toHaveLength(55);
  expect(new Set(WORKOUT_LIBRARY.map(({ name }) => name)).size).toBe(55);
  expect(WORKOUT_LIBRARY.map(({ dur }) => dur)).toEqual(
    WORKOUT_LIBRARY.map(({ dur }) => dur).sort((a, b) => a - b),
  );
  for (const { name, steps, dur, tss, if: factor } of WORKOUT_LIBRARY) {
    const average = steps.reduce((sum, [seconds, percent]) => sum + seconds * percent, 0) / dur / 100;
    const hardest = Math.max(...steps.map(([, percent]) => percent)) / 100;
    expect(hardest, name).toBeLessThanOrEqual(1.2);
    // An uneven workout costs more than its average.
    if (hardest) expect(factor >= average - 0.01 && factor < hardest, name).toBe(true);
    expect(Math.abs(tss - (factor ** 2 * dur) / 36), name).toBeLessThan(1);
  }
});

test('each day gets two workouts, and the next day brings a new one', () => {
  const phone = installTestPhone();
  const pick = (intensity: IntensityBand, done: string[] = []) =>
    pickWorkouts(intensity, 90, new Set(done.map(normalizeName))).map(({ name }) => name);
  const today = pick('endurance');
  phone.clock.set(phone.clock.now() + 86_400_000);
  expect(pick('endurance')[0]).toBe(today[1]);
  expect(pick('endurance')).toHaveLength(2);

  const recovery = [...new Set([...pick('recovery'), ...pick('recovery', pick('recovery'))])];
  expect(recovery).toHaveLength(3);
  expect(pick('recovery', recovery.slice(1))).toEqual([recovery[0]]);
  expect(pick('recovery', recovery)).toEqual(pick('recovery'));
});
