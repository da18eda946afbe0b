import { haversineM } from '../../base/geodesy.ts';
import { SMALL_STEP_MS } from './steadyClock.ts';

interface Written {
  times: ArrayLike<number>;
  latitudes: ArrayLike<number>;
  longitudes: ArrayLike<number>;
}

/** Metres. The other copy may have been rounded, or come from another device on the same outing. */
const SAME_PLACE_M = 20;
/** Of the time and places that both tell. On any other way, hardly one agrees. */
const MOST = 3 / 4;
/** A clock that goes back more often than this tells nothing. */
const MOST_COPIES = 50;

/**
 * Some programs write a track several times into one file. Tells which records are left when each moment counts once, in the
 * order of their times; none where nothing is repeated. A clock that went wrong leads elsewhere at the same time.
 */
export function toldOnce(track: Written): number[] | null {
  const starts = startsOfRuns(track.times);
  if (starts.length < 2 || starts.length > MOST_COPIES) return null;
  const kept: number[][] = [];
  for (const [at, start] of starts.entries()) {
    const end = starts[at + 1] ?? track.times.length;
    const run = Array.from({ length: end - start }, (_, i) => start + i);
    const first = kept.findIndex((other) => isRepeated(track, run, other));
    if (first < 0) kept.push(run);
    else kept[first] = joined(track.times, kept[first]!, run);
  }
  return kept.length < starts.length ? kept.flat() : null;
}

/** A run ends where the time goes back by more than a correction. */
function startsOfRuns(times: ArrayLike<number>): number[] {
  const starts = [0];
  let last = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < times.length; i++) {
    const time = times[i]!;
    if (time < last - SMALL_STEP_MS) starts.push(i);
    if (!Number.isNaN(time)) last = time;
  }
  return starts;
}

/** Whether the device was at the same places at the same times, for most of the shorter one. */
function isRepeated({ times, latitudes, longitudes }: Written, run: number[], other: number[]): boolean {
  const isPlaced = (i: number) => !Number.isNaN(times[i]! + latitudes[i]! + longitudes[i]!);
  const [own, way] = [run.filter(isPlaced), other.filter(isPlaced)];
  if (!own.length || !way.length) return false;
  const [from, to] = [times[own[0]!]!, times[own.at(-1)!]!];
  const [otherFrom, otherTo] = [times[way[0]!]!, times[way.at(-1)!]!];
  const bothMs = Math.min(to, otherTo) - Math.max(from, otherFrom);
  if (bothMs <= Math.min(to - from, otherTo - otherFrom) * MOST) return false;
  let [at, both, same] = [0, 0, 0];
  for (const i of own) {
    const ms = times[i]!;
    while (at < way.length - 1 && times[way[at + 1]!]! <= ms) at++;
    const [before, next] = [way[at]!, way[at + 1] ?? way[at]!];
    if (ms < times[before]! || ms > times[next]!) continue;
    both++;
    const share = (ms - times[before]!) / (times[next]! - times[before]!) || 0;
    const between = (values: ArrayLike<number>) =>
      values[before]! + (values[next]! - values[before]!) * share;
    const metres = haversineM(latitudes[i]!, longitudes[i]!, between(latitudes), between(longitudes));
    if (metres <= SAME_PLACE_M) same++;
  }
  return same > both * MOST;
}

const SECOND_MS = 1000;

/** With what the second one tells of the time before and after the first, but for times that were only rounded. */
function joined(times: ArrayLike<number>, first: number[], second: number[]): number[] {
  const [from, to] = [times[first[0]!]!, times[first.at(-1)!]!];
  return [
    ...second.filter((i) => times[i]! <= from - SECOND_MS),
    ...first,
    ...second.filter((i) => times[i]! >= to + SECOND_MS),
  ];
}
