import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';

/** What is typed into the interval timer's card; all but the name are numbers, of minutes or repeats. */
export interface IntervalFields {
  name: string;
  warmup: string;
  repeats: string;
  work: string;
  rest: string;
  cooldown: string;
}

export const DEFAULT_INTERVALS: IntervalFields = {
  name: 'Intervals',
  warmup: '10',
  repeats: '5',
  work: '3',
  rest: '2',
  cooldown: '5',
};

/** The whole number that a text begins with; 0 for none. */
export const leadingNumber = (text: string): number => Number.parseInt(text, 10) || 0;

export const intervalsName = ({ name }: IntervalFields): string => name.trim() || DEFAULT_INTERVALS.name;

export function buildWorkout(fields: IntervalFields): WorkoutSchema {
  const step = (typeName: string, minutes: number) =>
    minutes > 0
      ? [
          {
            type: { typeName },
            duration: { durationName: 'time', value: minutes * 60 },
            target: { targetName: 'none' },
          },
        ]
      : [];
  return {
    name: intervalsName(fields),
    steps: [
      ...step('warmup', leadingNumber(fields.warmup)),
      { type: { typeName: 'repeatStart', value: Math.max(1, leadingNumber(fields.repeats)) } },
      ...step('interval', Math.max(1, leadingNumber(fields.work))),
      ...step('recovery', leadingNumber(fields.rest)),
      { type: { typeName: 'repeatEnd' } },
      ...step('cooldown', leadingNumber(fields.cooldown)),
    ],
  };
}
