import type { Pause } from '../../library/formats/fitSessions.ts';
import type { ActivityStreams } from './activityStreams.ts';

/** Seconds between two points, without the pauses in between. Only pauses recorded by the device count. */
export function movingSeconds({ pauses, streams }: ActivityStreams, first: number, last: number): number {
  const [from, to] = [streams.t[first] ?? 0, streams.t[last] ?? 0];
  return pauses.reduce((seconds, pause) => seconds - overlap(pause, from, to), to - from);
}

const overlap = ([stopped, started]: Pause, from: number, to: number): number =>
  Math.max(0, Math.min(started, to) - Math.max(stopped, from));
