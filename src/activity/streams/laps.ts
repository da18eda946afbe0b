import type { LapsKind, StreamsLap } from './activityStreams.ts';

const SPLITS_M = [1000, 1609.344, 5000, 500, 400];

const PRESSED = ['manual', 'position_lap'];

/** Whether the laps were made by hand or by the device; null with fewer than two. */
export function lapsKind(laps: readonly Pick<StreamsLap, 'dist_m' | 'trigger'>[], isSwim: boolean): LapsKind {
  if (laps.length < 2) return null;
  if (isSwim) return 'auto';
  if (laps.some((lap) => lap.trigger)) {
    return laps.some((lap) => lap.trigger && PRESSED.includes(lap.trigger)) ? 'pressed' : 'auto';
  }
  // The last lap ends with the activity, so its length says nothing.
  const distances = laps.slice(0, -1).map((lap) => lap.dist_m ?? 0);
  if (distances.includes(0)) return 'pressed';
  const isSplit = (split: number) => distances.every((metres) => Math.abs(metres - split) <= split * 0.02);
  const spread = Math.max(...distances) - Math.min(...distances);
  return SPLITS_M.some(isSplit) || spread <= distances[0]! * 0.01 ? 'auto' : 'pressed';
}
