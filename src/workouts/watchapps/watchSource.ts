import { either } from '../../base/language.ts';
import { firstLetters, plainLatin, shortName, unaccented } from '../../base/letters.ts';
import { isSwim } from '../../library/sports/fitSports.ts';
import {
  type ByTarget,
  type ValueRange,
  type WorkoutSchema,
  withTolerance,
} from '../../library/workouts/workoutSchema.ts';
import type { HrProfile } from '../../watchconfig/wearer.ts';
import { karvonenRescale } from '../icu/heartRates.ts';
import type { WorkoutPlanEntry } from '../plan/planStore.ts';
import { TYPE_LABELS, targetText } from '../steps/stepTexts.ts';

/**
 * Writes a planned workout in the form that the compiler site accepts for the watch. The watch monitors only one target
 * per step.
 */

/** What the watch shows during a step that has no text. */
export const PHASE_WORD: Record<string, string> = { ...TYPE_LABELS, rest: either('Rest', 'Repos') };

export const LONGEST_TEXT = 29;

export const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/**
 * Gives every step a text for the watch, within the length that it can show. The text also contains the targets that
 * the watch doesn't monitor.
 */
export const withDefaultLabels = (workout: WorkoutSchema, isSwim = false): WorkoutSchema => ({
  ...workout,
  steps: workout.steps.map((step) => {
    const { typeName = '' } = step.type;
    if (typeName === 'repeatStart' || typeName === 'repeatEnd') return step;
    const { also = [], text, notify, ...rest } = step;
    const words = plainLatin(text ?? '') || PHASE_WORD[typeName] || capitalised(typeName) || 'Step';
    const aims = also.map((target) => ` ${plainLatin(targetText(target, isSwim))}`).join('');
    return {
      ...rest,
      // The watch shows no accents.
      text: shortName(unaccented(words), LONGEST_TEXT, firstLetters, aims).trim(),
      ...(notify && { notify }),
    };
  }),
});

type Beats = (beats: number) => number;

/**
 * Converts the plan's units to those of the compiler site: beats, revolutions and metres per second, seconds per metre,
 * watts, joules.
 */
const toSi = (onWatch: Beats): ByTarget<(value: number) => number> => {
  const heart = (beats: number) => onWatch(beats) / 60;
  return {
    hr: heart,
    cadence: (turns) => turns / 60,
    power: (watts) => watts,
    speed: (kmh) => kmh / 3.6,
    pace: (minutes) => minutes * 0.06,
    energy: (kcal) => kcal * 4184,
    hr_above: heart,
    hr_below: heart,
  };
};

/** The upper limit for a zone without one, in any of the plan's units. */
const HIGHEST = 9999;

/** Returns the limits outside which the watch beeps, in the plan's units. */
export function limitsOnWatch(range: ValueRange): Required<ValueRange> {
  const { min, max } = withTolerance(range);
  return { min, max: max || HIGHEST };
}

export function withSiUnits(workout: WorkoutSchema, onWatch: Beats = (beats) => beats): WorkoutSchema {
  const si = toSi(onWatch);
  const inSi = (name: string, value: number) => si[name]?.(value) ?? value;
  return {
    ...workout,
    steps: workout.steps.map(({ ...step }) => {
      const { target, duration } = step;
      if (target?.valueRange) {
        const { targetName } = target;
        const { min, max } = limitsOnWatch(target.valueRange);
        step.target = { targetName, valueRange: { min: inSi(targetName, min), max: inSi(targetName, max) } };
      }
      if (duration) step.duration = { ...duration, value: inSi(duration.durationName, duration.value) };
      return step;
    }),
  };
}

/**
 * Returns the text for the compiler site. Heart rates are converted to the watch's maximum where both are known, so
 * that they keep their share of the range from rest to maximum.
 */
export function workoutSource(
  workout: WorkoutSchema,
  { maxHr, sport = '' }: Pick<WorkoutPlanEntry, 'maxHr' | 'sport'>,
  watch: HrProfile | null,
): string {
  const onWatch = (beats: number) =>
    beats && maxHr && watch ? karvonenRescale(beats, maxHr, watch.maxHr, watch.restHr) : beats;
  return JSON.stringify(withSiUnits(withDefaultLabels(workout, isSwim(sport)), onWatch), null, 2);
}
