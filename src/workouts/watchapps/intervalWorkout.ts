import { typedMinutes, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import { durationHint, MOST_REPEATS, tooManyRepeats } from '../steps/workoutProblem.ts';

/** What is typed into the interval timer's card. All fields except the name hold numbers: minutes, or repeats. */
export interface IntervalFields {
  name: string;
  warmup: string;
  repeats: string;
  work: string;
  rest: string;
  cooldown: string;
}

export const DEFAULT_INTERVALS: IntervalFields = {
  name: either('Intervals', 'Intervalles'),
  warmup: '10',
  repeats: '5',
  work: '3',
  rest: '2',
  cooldown: '5',
};

/** Returns the whole number at the start of a text, or 0. */
export const leadingNumber = (text: string): number => Number.parseInt(text, 10) || 0;

/** Returns 0 for an empty text, and NaN for an unreadable one. */
const secondsOf = (text: string): number => (text.trim() ? wholeNumber(60 * typedMinutes(text)) : 0);

/** Returns why the typed values can't make a timer, or null when they can. */
export function intervalsProblem({ repeats, warmup, work, rest, cooldown }: IntervalFields): string | null {
  if (leadingNumber(repeats) > MOST_REPEATS) return tooManyRepeats();
  const unread = [warmup, cooldown, work, rest].find((text) => Number.isNaN(secondsOf(text)));
  if (unread === undefined) return null;
  return either(`“${unread}” isn’t a duration. `, `« ${unread} » n’est pas une durée. `) + durationHint;
}

export const intervalsName = ({ name }: IntervalFields): string => name.trim() || DEFAULT_INTERVALS.name;

export function buildWorkout(fields: IntervalFields): WorkoutSchema {
  const step = (typeName: string, seconds: number) =>
    seconds > 0
      ? [
          {
            type: { typeName },
            duration: { durationName: 'time', value: seconds },
            target: { targetName: 'none' },
          },
        ]
      : [];
  return {
    name: intervalsName(fields),
    steps: [
      ...step('warmup', secondsOf(fields.warmup)),
      { type: { typeName: 'repeatStart', value: Math.max(1, leadingNumber(fields.repeats)) } },
      ...step('interval', secondsOf(fields.work) || 60),
      ...step('recovery', secondsOf(fields.rest)),
      { type: { typeName: 'repeatEnd' } },
      ...step('cooldown', secondsOf(fields.cooldown)),
    ],
  };
}
