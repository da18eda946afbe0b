import type { StreamTable } from './activityStreams.ts';

/** A sample may come so many seconds late before it counts as a pause. */
const LATE_S = 10;

/**
 * Seconds between two points, without the pauses between them: gaps in the recording in which next to nothing was
 * covered. Without a signal one moves on, and the distance tells so.
 */
export function movingSeconds({ t, dist }: StreamTable, first: number, last: number): number {
  const seconds = (t[last] ?? 0) - (t[first] ?? 0);
  const steps = t.slice(first + 1, last + 1).map((at, i) => at - t[first + i]!);
  const usual = steps.toSorted((a, b) => a - b)[steps.length >> 1] ?? 0;
  const covered = (from: number, to: number) => (dist?.[to] ?? 0) - (dist?.[from] ?? 0);
  const speed = covered(first, last) / seconds;
  return steps.reduce((moving, step, i) => {
    const isPause = step > usual + LATE_S && !(covered(first + i, first + i + 1) / step > speed / 2);
    return isPause ? moving - step + usual : moving;
  }, seconds);
}
