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

/** A planned workout as the compiler site takes it for the watch, which watches over one target a step. */

/** What it shows during a step without a text of its own. */
export const PHASE_WORD: Record<string, string> = { ...TYPE_LABELS, rest: either('Rest', 'Repos') };

export const LONGEST_TEXT = 29;

export const capitalised = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** Every step says something on the watch, as much as it shows: with its words, the targets over which nobody watches. */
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
      // It shows no accents.
      text: shortName(unaccented(words), LONGEST_TEXT, firstLetters, aims).trim(),
      ...(notify && { notify }),
    };
  }),
});

type Beats = (beats: number) => number;

/** From the plan's units to those of the compiler site: beats, turns and metres a second, seconds a metre, watts, joules. */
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

/** The end of a zone that has none, in any of the plan's units. */
const HIGHEST = 9999;

/** In the plan's units. The watch beeps outside them. */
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
 * The text for the compiler site. Heart rates are brought to the watch's maximum where both are known: the same share of
 * the way from rest there.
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
