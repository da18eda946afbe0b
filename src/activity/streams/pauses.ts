import type { ActivityStreams, Pause, StreamTable } from './activityStreams.ts';

const TIMER = 0;
const START = 0;

/** Whenever the timer stood still and went on again, in seconds since the activity's start. */
export function timerPauses(
  events: readonly { time: number | null; event: number | null; type: number | null }[],
  start: number,
): Pause[] {
  const pauses: Pause[] = [];
  let stopped: number | null = null;
  for (const { time, event, type } of events) {
    if (event !== TIMER || time === null) continue;
    if (type !== START) stopped ??= time;
    else {
      // A stop from before the device knew the time tells nothing.
      if (stopped !== null && stopped >= start && time > stopped)
        pauses.push([stopped - start, time - start]);
      stopped = null;
    }
  }
  return pauses;
}

/** Seconds between two points, without the pauses between them. */
export function movingSeconds({ pauses, streams }: ActivityStreams, first: number, last: number): number {
  if (!pauses.length) return guessedSeconds(streams, first, last);
  const [from, to] = [streams.t[first] ?? 0, streams.t[last] ?? 0];
  return pauses.reduce((seconds, pause) => seconds - overlap(pause, from, to), to - from);
}

const overlap = ([stopped, started]: Pause, from: number, to: number): number =>
  Math.max(0, Math.min(started, to) - Math.max(stopped, from));

/** A sample may come so many seconds late before it counts as a pause. */
const LATE_S = 10;

/**
 * For files that don't tell of their pauses: takes gaps in the recording in which next to nothing was covered for such.
 * Without a signal one moves on, and the distance tells so.
 */
function guessedSeconds({ t, dist }: StreamTable, first: number, last: number): number {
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
