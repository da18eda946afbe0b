import type { WorkoutStep } from '../../library/workouts/workoutSchema.ts';

/**
 * The steps as they are ridden, with every repeat written out. A repeat that is never closed ends with the workout, and
 * an end without a start counts for nothing.
 */
export function writtenOut(steps: readonly WorkoutStep[]): WorkoutStep[] {
  const whole: WorkoutStep[] = [];
  const open: { times: number; steps: WorkoutStep[] }[] = [];
  const current = () => open.at(-1)?.steps ?? whole;
  const close = () => {
    const block = open.pop();
    for (let time = 0; block && time < block.times; time++) current().push(...block.steps);
  };
  for (const step of steps) {
    const { typeName, value } = step.type;
    if (typeName === 'repeatStart') open.push({ times: Math.max(1, Math.ceil(value || 1)), steps: [] });
    else if (typeName === 'repeatEnd') close();
    else current().push(step);
  }
  while (open.length) close();
  return whole;
}

/** In the order of the numbers by which both bike computers know them. */
export const INTENSITIES = ['work', 'recovery', 'warmup', 'cooldown'] as const;
export type Intensity = (typeof INTENSITIES)[number];

export function intensityOf({ type }: WorkoutStep): Intensity {
  if (type.typeName === 'rest') return 'recovery';
  return INTENSITIES.find((intensity) => intensity === type.typeName) ?? 'work';
}

/** Names a step that a device can't end, for an error: "an energy step". */
export const stepEndingBy = (durationName: string): string =>
  `${/^[aeiou]/.test(durationName) ? 'an' : 'a'} ${durationName} step`;
