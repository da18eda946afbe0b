import { wholeNumber } from '../../base/figures.ts';
import type { Zoom } from '../charts/pointing.ts';
import { longestRun } from '../figures/channels.ts';
import type { StreamsLap } from '../streams/activityStreams.ts';
import type { MapBounds, Positions } from './mapHooks.ts';

const NARROWEST = 8;

/** Makes the visible range `factor` times as wide, around the point under the finger or else its centre. */
export function zoomedBy(last: number, zoom: Zoom, hover: number, factor: number): Zoom {
  const [from, to] = zoom ?? [0, last];
  const centre = hover >= 0 ? hover : wholeNumber((from + to) / 2);
  const width = Math.max(NARROWEST, wholeNumber((to - from) * factor));
  if (width >= last) return null;
  const end = Math.min(last, Math.max(0, centre - wholeNumber(width / 2)) + width);
  return [Math.max(0, end - width), end];
}

/**
 * The points of a lap, at least two. `t` has the time of each point in seconds. Like those of laps, the times count
 * from the activity's start.
 */
export function lapWindow(t: readonly number[], lap: StreamsLap): Zoom {
  const start = lap.start_s ?? 0;
  const end = start + (lap.elapsed_s || lap.timer_s || 0);
  const lastUpTo = (seconds: number) =>
    Math.max(
      0,
      t.findLastIndex((time) => time <= seconds),
    );
  const first = Math.min(lastUpTo(start), Math.max(0, t.length - 2));
  return [first, Math.max(first + 1, lastUpTo(end))];
}

/** The longest part of the track that is visible on a map; undefined when there is none. */
export function windowInView(positions: Positions, view: MapBounds): Zoom | undefined {
  const run = longestRun(
    positions.map((position) => position !== null && isInside(position, view)),
    2,
  );
  if (!run) return undefined;
  const [first, last] = run;
  return first === 0 && last === positions.length - 1 ? null : [first, Math.max(last, first + 2)];
}

const isInside = ([lat, lon]: readonly [number, number], view: MapBounds): boolean =>
  lat >= view.minLat && lat <= view.maxLat && lon >= view.minLon && lon <= view.maxLon;
