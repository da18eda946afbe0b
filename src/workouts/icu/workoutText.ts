import { fmtClock, wholeNumber } from '../../base/figures.ts';
import {
  type AimedTarget,
  targetsOf,
  type WorkoutSchema,
  type WorkoutStep,
} from '../../library/workouts/workoutSchema.ts';
import { capitalised } from '../watchapps/watchSource.ts';
import type { AthleteHeart } from './heartRates.ts';

/**
 * Writes a workout as the text from which intervals.icu reads the steps of an event: "- Interval 3m 250-280w". In it,
 * "m" means minutes, a repeat is surrounded by empty lines, and a step's own words may not contain digits.
 */
export function workoutText({ steps }: WorkoutSchema, aims: TargetContext): string {
  const blocks: string[][] = [[]];
  for (const step of steps) {
    const { typeName, value } = step.type;
    if (typeName === 'repeatStart') blocks.push([`${Math.trunc(value || 1)}x`]);
    else if (typeName === 'repeatEnd') blocks.push([]);
    else blocks.at(-1)?.push(stepText(step, aims));
  }
  return blocks
    .filter((lines) => lines.length)
    .map((lines) => lines.join('\n'))
    .join('\n\n');
}

/** What the text of a target depends on. */
export interface TargetContext {
  /**
   * The service doesn't accept beats. They are sent as a share of the athlete's maximum or, without one, of the
   * threshold.
   */
  heart?: Pick<AthleteHeart, 'maxHr' | 'lthr'>;
  /** Rides have no pace on intervals.icu. */
  hasPace: boolean;
}

const LABELS: Record<string, string> = {
  warmup: 'Warm up',
  cooldown: 'Cool down',
  work: 'Interval',
  rest: 'Recovery',
};

function stepText(step: WorkoutStep, aims: TargetContext): string {
  const { type, duration } = step;
  const { durationName = '', value = 0 } = duration ?? {};
  const length = lengthText(durationName, Math.trunc(value));
  return [
    '-',
    LABELS[type.typeName] ?? capitalised(type.typeName),
    !length && UNTIL[durationName],
    length || OPEN_STEP,
    // The service reads one target, and a cadence after it.
    ...targetsOf(step)
      .filter(({ targetName }, i) => i === 0 || targetName === 'cadence')
      .map((target) => targetText(target, aims)),
    !length && 'press lap',
  ]
    .filter(Boolean)
    .join(' ');
}

/** Steps that end neither by time nor by distance are open on intervals.icu, with this estimate. */
const OPEN_STEP = '5m';
const UNTIL: Record<string, string> = {
  energy: 'until the energy is burnt',
  ascent: 'until the ascent is done',
  hr_above: 'until the heart rate is up',
  hr_below: 'until the heart rate is down',
};

function lengthText(durationName: string, value: number): string {
  if (!value) return '';
  if (durationName === 'distance') return value % 1000 ? `${value}mtr` : `${value / 1000}km`;
  if (durationName !== 'time') return '';
  const parts = [
    [Math.floor(value / 3600), 'h'],
    [Math.floor(value / 60) % 60, 'm'],
    [value % 60, 's'],
  ] as const;
  return parts.map(([amount, unit]) => (amount ? amount + unit : '')).join('');
}

/**
 * The width of an open target, as a share of its limit. The service knows only ranges, and widens a single value to both
 * sides.
 */
const OPEN_WIDTH = 0.1;

function targetText({ targetName, valueRange }: AimedTarget, { hasPace, heart = {} }: TargetContext): string {
  const { min: from, max: to = 0 } = valueRange;
  if (!from && !to) return '';
  const min = from || to * (1 - OPEN_WIDTH);
  const max = to || from * (1 + OPEN_WIDTH);
  const range = (low: number, high: number) => {
    const bounds = [low, high].map(wholeNumber);
    return [...new Set(bounds)].join('-');
  };
  // The slower pace comes first, as the service writes it.
  const paces = (slow: number, fast: number) =>
    hasPace ? `${[...new Set([slow, fast].map((minutes) => fmtClock(60 * minutes)))].join('-')}/km Pace` : '';
  switch (targetName) {
    case 'power':
      return `${range(min, max)}w`;
    case 'cadence':
      return `${range(min, max)}rpm`;
    case 'hr':
      return heartText(heart, (whole) => range((100 * min) / whole, (100 * max) / whole));
    case 'pace':
      return paces(max, min);
    case 'speed':
      return paces(60 / min, 60 / max);
  }
}

function heartText(
  { maxHr, lthr }: NonNullable<TargetContext['heart']>,
  shareOf: (whole: number) => string,
): string {
  if (maxHr) return `${shareOf(maxHr)}% HR`;
  return lthr ? `${shareOf(lthr)}% LTHR` : '';
}
