import { clamp, wrapped } from '../../base/figures.ts';
import { deviationOf, leastBy, mean, sumOf } from '../../base/lists.ts';

/** One night. Unknown values are left out. */
export interface SleepScoreInput {
  durationMin?: number | null;
  efficiencyPct?: number | null;
  /** Minutes awake after falling asleep. */
  wasoMin?: number | null;
  /** Shares of the time asleep. */
  lightPct?: number | null;
  deepPct?: number | null;
  remPct?: number | null;
  /** The hour on the clock. Above 12, it is the evening before. */
  onsetHourLocal?: number | null;
  /** The standard deviation of the midpoints of recent nights. `regularityDays` is the number of nights. */
  midSleepSdHours?: number | null;
  regularityDays?: number | null;
}

export interface SleepScore {
  /** 0 to 100, not rounded. */
  score: number;
  state: 'good' | 'average' | 'poor';
  /** How much of the possible input was available, up to 1. */
  completeness: number;
  /** The factor that lowered the score most. */
  bottleneck?: string;
}

/** Goes from y0 to y1 while x goes from x0 to x1, and stays constant outside. */
function linear(x: number, x0: number, x1: number, y0: number, y1: number): number {
  const within = clamp(x, Math.min(x0, x1), Math.max(x0, x1));
  return y0 + ((within - x0) / (x1 - x0)) * (y1 - y0);
}

function scoreDuration(minutes: number): number {
  const hours = minutes / 60;
  if (hours > 10.5) return 0;
  const beyond = hours < 7 ? hours - 7 : Math.max(0, hours - 9);
  return Math.exp(-(beyond ** 2) / 2);
}

const scoreEfficiency = (percent: number): number => 1 / (1 + Math.exp(-50 * (percent / 100 - 0.9)));

const scoreWaso = (minutes: number): number => 1 / (1 + (Math.max(minutes - 20, 0) / 30) ** 2);

const lightSleepPenalty = (lightPct: number) => (lightPct > 65 ? Math.exp(-((lightPct - 65) ** 2) / 98) : 1);

function scoreArchitecture(minutes: number, deepPct: number, remPct: number, lightPct = 0): number {
  const share = (percent: number, best: number) => {
    const own = (percent / 100) * minutes;
    return Math.min(1, own / best) * Math.exp(-((own - best) ** 2) / 3200);
  };
  const stages = 0.45 * share(deepPct, 90) + 0.45 * share(remPct, 100);
  return clamp(stages * lightSleepPenalty(lightPct) + 0.1, 0, 1);
}

/** Returns the hour on the clock, from 0 to 24. */
export function midSleepHour(onsetHour: number, minutes: number): number {
  const hour = (onsetHour > 12 ? onsetHour - 24 : onsetHour) + minutes / 120;
  return wrapped(hour, 24);
}

function scoreTiming(onsetHour: number, minutes: number): number {
  const middle = midSleepHour(onsetHour, minutes);
  const late = middle > 5.5 ? Math.exp(-((middle - 5.5) ** 2) / 0.5) : 1;
  return clamp(Math.exp(-((middle - 3.5) ** 2) / 2) * late, 0, 1);
}

const scoreRegularity = (sdHours: number): number => 1 / (1 + sdHours ** 2);

/**
 * Returns the standard deviation of hours on the clock, even around midnight, or null for fewer than two.
 * Nothing in the app calls this yet.
 */
export function midSleepSd(hours: readonly number[]): number | null {
  const [first] = hours;
  if (first === undefined || hours.length < 2) return null;
  const unwrapped = hours.map((hour) => {
    const apart = hour - first;
    return hour + (apart > 12 ? -24 : apart < -12 ? 24 : 0);
  });
  return deviationOf(unwrapped);
}

const WEIGHTS = { duration: 0.3, continuity: 0.2, architecture: 0.25, timing: 0.15, regularity: 0.1 };
type Component = keyof typeof WEIGHTS;

function continuity({ efficiencyPct, wasoMin, lightPct }: SleepScoreInput, duration: number): number {
  const known = mean([
    efficiencyPct == null ? null : scoreEfficiency(efficiencyPct),
    wasoMin == null ? null : scoreWaso(wasoMin),
  ]);
  return known ?? 0.9 * lightSleepPenalty(lightPct ?? 0) + 0.1 * duration;
}

/** Rates one night's sleep from 0 to 100: the mean of what is known, limited by its weakest factor. */
export function computeSleepScore(night: SleepScoreInput): SleepScore | null {
  const { durationMin, lightPct, deepPct, remPct, onsetHourLocal, midSleepSdHours, regularityDays } = night;
  if (durationMin == null) return null;
  const duration = scoreDuration(durationMin);
  const scores: Partial<Record<Component, number>> = { duration, continuity: continuity(night, duration) };
  /** The limits that each factor sets to the score, as shares of 1. */
  const caps: [name: string, cap: number][] = [];

  if (remPct != null) caps.push(['rem', linear((remPct / 100) * durationMin, 40, 60, 0.65, 1)]);
  if (deepPct != null) caps.push(['n3', linear((deepPct / 100) * durationMin, 40, 70, 0.6, 1)]);
  caps.push(['tst', linear(durationMin / 60, 5, 6.5, 0.5, 1)]);
  if (deepPct != null && remPct != null) {
    scores.architecture = scoreArchitecture(durationMin, deepPct, remPct, lightPct ?? 0);
  }
  if (onsetHourLocal != null) {
    scores.timing = scoreTiming(onsetHourLocal, durationMin);
    caps.push(['timing', linear(midSleepHour(onsetHourLocal, durationMin), 7.5, 5.5, 0.55, 1)]);
  }
  if (midSleepSdHours != null && (regularityDays ?? 0) >= 5) {
    scores.regularity = scoreRegularity(midSleepSdHours);
  }

  const known = Object.entries(scores) as [Component, number][];
  const weights = sumOf(known.map(([name]) => WEIGHTS[name]));
  const sum = sumOf(known.map(([name, score]) => WEIGHTS[name] * score));
  const [bottleneck, cap] = leastBy(caps, ([, own]) => own)!;
  const score = 100 * clamp((sum / weights) * cap, 0, 1);
  return {
    score,
    state: score >= 80 ? 'good' : score >= 60 ? 'average' : 'poor',
    completeness: Math.min(1, weights),
    ...(cap < 1 && { bottleneck }),
  };
}
