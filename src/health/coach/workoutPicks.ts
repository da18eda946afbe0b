import { DAY_MS } from '../../base/calendarDays.ts';
import { today } from '../../phone/today.ts';
import type { ReadinessLight } from './readiness.ts';
import { WORKOUT_LIBRARY } from './workoutLibrary.ts';

export type IntensityBand = 'recovery' | 'endurance' | 'tempo' | 'hard';

/** A workout that suits the day. */
export interface WorkoutPick {
  name: string;
  durationSec: number;
  load: number;
  intensityFactor: number;
  intensity: IntensityBand;
}

function bandOf(intensityFactor: number): IntensityBand {
  if (intensityFactor < 0.6) return 'recovery';
  if (intensityFactor < 0.75) return 'endurance';
  return intensityFactor < 0.82 ? 'tempo' : 'hard';
}

const CANDIDATES: readonly WorkoutPick[] = WORKOUT_LIBRARY.map(({ name, tss, dur, if: intensityFactor }) => ({
  name,
  durationSec: dur,
  load: tss,
  intensityFactor,
  intensity: bandOf(intensityFactor),
}));

export function intensityForLight(light: ReadinessLight): IntensityBand {
  if (light === 'red') return 'recovery';
  return light === 'green' ? 'hard' : 'endurance';
}

/** Normalizes a name for comparison, because the athlete may have typed it. */
export const normalizeName = (name: string): string => name.trim().toLowerCase();

const COUNT = 2;

/**
 * Returns the same workouts all day, and moves on by one the next day. Leaves out what was done recently and what costs
 * more than `mostLoad`, as long as other workouts remain.
 */
export function pickWorkouts(
  intensity: IntensityBand,
  longestMinutes: number,
  recentlyDone: ReadonlySet<string>,
  mostLoad = Number.POSITIVE_INFINITY,
): WorkoutPick[] {
  const ofBand = CANDIDATES.filter(
    (one) => one.intensity === intensity && one.durationSec <= longestMinutes * 60,
  ).sort((a, b) => b.load - a.load);
  const light = ofBand.filter(({ load }) => load <= mostLoad);
  const fitting = light.length ? light : ofBand.slice(-COUNT);
  const fresh = fitting.filter(({ name }) => !recentlyDone.has(normalizeName(name)));
  const choice = fresh.length ? fresh : fitting;
  const dayNumber = Date.parse(today()) / DAY_MS;
  return choice.map((_, i) => choice[(dayNumber + i) % choice.length]!).slice(0, COUNT);
}
