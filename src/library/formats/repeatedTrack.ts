import { haversineM } from '../../base/geodesy.ts';
import { extremes } from '../../base/lists.ts';
import { SMALL_STEP_MS } from './steadyClock.ts';

interface Written {
  times: ArrayLike<number>;
  latitudes: ArrayLike<number>;
  longitudes: ArrayLike<number>;
}

/** Metres. The other copy may have been rounded, or come from another device on the same outing. */
const SAME_PLACE_M = 20;
/** Metres. Somebody who hasn't moved this far may just be standing there while the clock is set back. */
const MOVED_M = 5 * SAME_PLACE_M;
/**
 * The share of positions that have to agree, among those with a time in both copies. On a different track, hardly any
 * agree.
 */
const MOST = 3 / 4;
/** A clock that goes back more often than this is useless. */
const MOST_COPIES = 50;

/**
 * Some programs write a track into one file several times, whole or in parts. Returns the records to keep so that each
 * moment counts once, from the copy that has more of them. Null if nothing is repeated. A wrong clock doesn't make a
 * copy, because the places then differ at the same time.
 */
export function withoutCopies(track: Written): number[] | null {
  const runs = runsOf(track.times);
  if (runs.length < 2 || runs.length > MOST_COPIES) return null;
  let kept: number[][] = [];
  for (const run of runs.toSorted((one, other) => other.length - one.length)) {
    const copies = kept.filter((other) => isRepeated(track, run, other));
    const [fullest = run, ...others] = copies;
    // This run may lie between two copies, and connects them.
    const all = [fullest, run, ...others].reduce((one, other) => joined(track.times, one, other));
    kept = [...kept.filter((other) => !copies.includes(other)), all];
  }
  return kept.length < runs.length ? kept.sort(([one], [other]) => one! - other!).flat() : null;
}

/** Splits the records wherever the time goes back by more than a correction. */
function runsOf(times: ArrayLike<number>): number[][] {
  const runs: number[][] = [[]];
  let last = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < times.length; i++) {
    const time = times[i]!;
    if (time < last - SMALL_STEP_MS) runs.push([]);
    if (!Number.isNaN(time)) last = time;
    runs.at(-1)!.push(i);
  }
  return runs;
}

/** Whether both runs are at the same places at the same times. */
function isRepeated({ times, latitudes, longitudes }: Written, run: number[], other: number[]): boolean {
  const isPlaced = (i: number) => !Number.isNaN(times[i]! + latitudes[i]! + longitudes[i]!);
  const placed = other.filter(isPlaced);
  let [at, both, same, movedM] = [0, 0, 0, 0];
  let first = -1;
  for (const i of run.filter(isPlaced)) {
    const ms = times[i]!;
    while (at < placed.length - 1 && times[placed[at + 1]!]! <= ms) at++;
    const [before, next] = [placed[at]!, placed[at + 1] ?? placed[at]!];
    if (!(ms >= times[before]! && ms <= times[next]!)) continue;
    both++;
    const share = (ms - times[before]!) / (times[next]! - times[before]!) || 0;
    const between = (values: ArrayLike<number>) =>
      values[before]! + (values[next]! - values[before]!) * share;
    const [lat, lon] = [latitudes[i]!, longitudes[i]!];
    if (haversineM(lat, lon, between(latitudes), between(longitudes)) > SAME_PLACE_M) continue;
    same++;
    if (first < 0) first = i;
    movedM = Math.max(movedM, haversineM(lat, lon, latitudes[first]!, longitudes[first]!));
  }
  return same > both * MOST && movedM > MOVED_M;
}

const SECOND_MS = 1000;

/**
 * The first copy, with what the second one has before and after it. Times that differ only by rounding aren't added.
 */
function joined(times: ArrayLike<number>, first: number[], second: number[]): number[] {
  const [from, to] = extremes(first.map((i) => times[i]!))!;
  return [
    ...second.filter((i) => times[i]! <= from - SECOND_MS),
    ...first,
    ...second.filter((i) => times[i]! >= to + SECOND_MS),
  ];
}
