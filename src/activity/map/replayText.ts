import { runningClock, written } from '../../base/figures.ts';
import type { ReplayMode } from './page/trackPosition.ts';

/** A position in the replay: "1:02:03" or "04:05"; "1.23 km" or "850 m". */
export function replayText(value: number, mode: ReplayMode): string {
  if (mode === 'distance') {
    return value >= 1000 ? `${written(value / 1000, 2)}\u00A0km` : `${Math.round(value)}\u00A0m`;
  }
  return runningClock(value);
}
