import { DAY_MS } from '../../base/calendarDays.ts';
import { sumOf } from '../../base/lists.ts';
import { heaviestPath } from './heaviestPath.ts';

/** A pause may last for days; a device that learns the time jumps by years. */
const LONGEST_PAUSE_MS = 30 * DAY_MS;
/** If a clock is set back by less than this, the few records until it has caught up are left out. */
export const SMALL_STEP_MS = 60_000;
/** A first or last record that is this far from the others has a wrong time. */
const LONE_MS = 1_800_000;
/** Assumed between two records if their true distance in time is unknown. */
const STEP_MS = 1000;
/** A time is wrong if the right times continue within this many records. */
const FEW = 5;
/** An earlier time means that the device doesn't know the time yet. */
const FIRST_KNOWN_MS = Date.UTC(2000, 0);
/** If a smaller share of the records has another time, that time is wrong. */
const LEAST_SHARE = 1 / 20;
/** A clock that is set more often than this is useless. */
const MOST_SETTINGS = 20;

interface SteadyClock {
  /** Which records count, in the order of their times. */
  kept: number[];
  /** The times of the kept records, in milliseconds. */
  times: number[];
}

/**
 * Corrects the times that a device wrote, given in file order. Single wrong times and small steps back are left out.
 * The time that most records have counts as right. Records that another clock wrote, before it was set or while it was
 * wrong, are moved next to them. Otherwise the track would lose points, or last for years.
 */
export function steadyClock(times: ArrayLike<number>): SteadyClock {
  const clock = joinStretches(times, withoutStrays(times));
  const { kept, times: steady } = clock;
  const isLone = (at: number, beside: number) => {
    const gap = Math.abs(steady[at]! - steady[beside]!);
    return gap > LONE_MS && gap <= LONGEST_PAUSE_MS;
  };
  if (kept.length > 2 && isLone(0, 1) && !isLone(1, 2)) for (const list of [kept, steady]) list.shift();
  const end = kept.length - 1;
  if (end > 1 && isLone(end, end - 1) && !isLone(end - 1, end - 2))
    for (const list of [kept, steady]) list.pop();
  return clock;
}

function withoutStrays(times: ArrayLike<number>): number[] {
  const kept: number[] = [];
  const timeOf = (i: number | undefined) => (i === undefined ? Number.NEGATIVE_INFINITY : times[i]!);
  for (let i = 0; i < times.length; i++) {
    const time = times[i]!;
    const last = timeOf(kept.at(-1));
    const isSmallStep = time < last && last - time <= SMALL_STEP_MS;
    // Two records were written in the wrong order.
    if (isSmallStep && time > timeOf(kept.at(-2))) kept.splice(-1, 0, i);
    else if (!isSmallStep && !(kept.length && isStray(times, i, last))) kept.push(i);
  }
  return kept;
}

/** Whether the times soon continue from the last one, as if this one weren't there. */
function isStray(times: ArrayLike<number>, i: number, last: number): boolean {
  const time = times[i]!;
  const end = Math.min(times.length - 1, i + FEW);
  for (let next = i + 1; next <= end; next++) {
    const later = times[next]!;
    if (later >= last && (time < last || time - later > (next === i + 1 ? 0 : SMALL_STEP_MS))) return true;
  }
  return false;
}

/** Consecutive records whose times only rise, with the first and the last time. */
interface Stretch {
  records: readonly number[];
  from: number;
  to: number;
  /** How many different times it has: one time written again and again isn't a recording. */
  moments: number;
}

function stretchesOf(times: ArrayLike<number>, kept: readonly number[], few: number): Stretch[] {
  const stretches: Stretch[] = [];
  const close = (from: number, to: number) => {
    const records = kept.slice(from, to);
    const moments = records.reduce((sum, i, at) => sum + (times[i] === times[records[at - 1]!] ? 0 : 1), 0);
    if (moments) stretches.push({ records, from: times[records[0]!]!, to: times[records.at(-1)!]!, moments });
  };
  let start = 0;
  for (let at = 1; at < kept.length; at++) {
    const [before, time] = [times[kept[at - 1]!]!, times[kept[at]!]!];
    const end = stretches.at(-1)?.to ?? Number.POSITIVE_INFINITY;
    // After a few records from an earlier time, the clock continues as before them.
    const isBack = at - start <= few && before < end && time >= end;
    if (isNext(time - before) && !isBack) continue;
    const leap = leapBefore(times, kept, start, at);
    close(start, leap);
    close(leap, at);
    start = at;
  }
  close(start, kept.length);
  return stretches;
}

/**
 * The clock goes back at `end`. Finds where it had leapt ahead, among the records since `start`. The leap has to be
 * longer than the time that the clock stayed ahead, or the records written meanwhile have to fit in between. Returns
 * `end` if there was no such leap.
 */
function leapBefore(times: ArrayLike<number>, kept: readonly number[], start: number, end: number): number {
  const timeAt = (at: number) => times[kept[at]!]!;
  const time = timeAt(end);
  let [low, high] = [start, end];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (timeAt(middle) <= time) low = middle + 1;
    else high = middle;
  }
  if (low === start || low === end) return end;
  const leap = timeAt(low) - timeAt(low - 1);
  const meanwhile = timeAt(end - 1) - timeAt(low);
  const room = time - timeAt(low - 1);
  return leap > SMALL_STEP_MS && (leap > meanwhile || meanwhile + STEP_MS < room) ? low : end;
}

const isNext = (step: number): boolean => step >= 0 && step <= LONGEST_PAUSE_MS;

function joinStretches(times: ArrayLike<number>, kept: readonly number[]): SteadyClock {
  const few = Math.max(FEW, kept.length * LEAST_SHARE);
  const stretches = stretchesOf(times, kept, few);
  const shifts = shiftsOf(stretches, few);
  const clock: SteadyClock = { kept: [], times: [] };
  stretches.forEach(({ records }, at) => {
    const shift = shifts.get(at);
    if (shift === undefined) return;
    for (const i of records) {
      clock.kept.push(i);
      clock.times.push(times[i]! + shift);
    }
  });
  return clock;
}

/** How far the times of each stretch are moved. Stretches that are missing here are left out. */
function shiftsOf(stretches: readonly Stretch[], few: number): Map<number, number> {
  const shifts = new Map<number, number>();
  const canFollow = (at: number, before: number) => isNext(stretches[at]!.from - stretches[before]!.to);
  /**
   * Takes the stretches that follow each other. Between two of them, it also takes the longest one that a wrong clock
   * wrote meanwhile, if there is room.
   */
  const shiftPath = (path: readonly number[], shift: number) => {
    path.forEach((at, place) => {
      shifts.set(at, shift);
      const before = path[place - 1] ?? at;
      let longest = before + 1;
      for (let one = longest; one < at; one++)
        if (stretches[one]!.moments > stretches[longest]!.moments) longest = one;
      const { from, to, moments } = stretches[longest] ?? stretches[at]!;
      const next = stretches[at]!.from;
      const hasRoom = to - from + STEP_MS < next - stretches[before]!.to;
      if (longest < at && moments > few && hasRoom) shifts.set(longest, next - STEP_MS - to + shift);
    });
  };
  const main = heaviestPath(knownWeights(stretches), canFollow).stretches;
  shiftPath(main, 0);

  const moments = stretches.map((stretch) => stretch.moments);
  let first = main[0] ?? 0;
  for (let turn = 0; first > 0 && turn < MOST_SETTINGS; turn++) {
    const path = heaviestPath(moments, canFollow, 0, first).stretches;
    const next = stretches[first]!.from + shifts.get(first)!;
    shiftPath(path, next - STEP_MS - stretches[path.at(-1)!]!.to);
    first = path[0]!;
  }
  let last = main.at(-1) ?? 0;
  for (let turn = 0; last < stretches.length - 1 && turn < MOST_SETTINGS; turn++) {
    const { stretches: path, weight } = heaviestPath(moments, canFollow, last + 1);
    if (weight <= FEW) break;
    shiftPath(path, stretches[last]!.to + shifts.get(last)! + STEP_MS - stretches[path[0]!]!.from);
    last = path.at(-1)!;
  }
  return shifts;
}

/**
 * Ignores what was written before the device knew the time, however long that was, unless hardly anything else is left.
 */
function knownWeights(stretches: readonly Stretch[]): number[] {
  const known = stretches.map(({ from, moments }) => (from >= FIRST_KNOWN_MS ? moments : 0));
  const all = stretches.map(({ moments }) => moments);
  return sumOf(known) > Math.max(1, sumOf(all) * LEAST_SHARE) ? known : all;
}
