import type { Both } from '../../base/defineTexts.ts';
import { either } from '../../base/language.ts';
import { expandRepeats, type WorkoutSchema, type WorkoutStep } from '../../library/workouts/workoutSchema.ts';

/** The steps with all repeats written out. On a bike computer, each repeat is ridden at least once. */
export const flatSteps = ({ steps = [] }: WorkoutSchema): WorkoutStep[] =>
  expandRepeats(steps, (count) => Math.max(1, Math.ceil(count || 1)));

/** In the order of the codes that both bike computers use. */
export const INTENSITIES = ['work', 'recovery', 'warmup', 'cooldown'] as const;
export type Intensity = (typeof INTENSITIES)[number];

export function intensityOf({ type }: WorkoutStep): Intensity {
  if (type.typeName === 'rest') return 'recovery';
  return INTENSITIES.find((intensity) => intensity === type.typeName) ?? 'work';
}

/** The name of a step that a device can't end, for an error message. */
export const stepEndingBy = (durationName: string): string =>
  either(...(ENDINGS[durationName] ?? ['another kind of step', 'une étape d’un autre genre']));

const BY_HEART_RATE: Both<string> = ['a heart-rate step', 'une étape à la fréquence cardiaque'];
const ENDINGS: Readonly<Record<string, Both<string>>> = {
  time: ['a time step', 'une étape au temps'],
  distance: ['a distance step', 'une étape à la distance'],
  ascent: ['an ascent step', 'une étape au dénivelé'],
  energy: ['an energy step', 'une étape à l’énergie'],
  lap: ['a lap step', 'une étape qui finit par la touche Lap'],
  hr_above: BY_HEART_RATE,
  hr_below: BY_HEART_RATE,
};
