import { DAY_MS } from '../../base/calendarDays.ts';

/** A pause may last for days; a device that learns the time jumps by years. */
const LONGEST_PAUSE_MS = 30 * DAY_MS;
/** A clock that is corrected by less goes back for a few records, which are left out. */
const SMALL_STEP_MS = 60_000;
/** At the edges, a record that stands alone by so much has a wrong time. */
const LONE_MS = 1_800_000;
/** Between two records whose true distance in time nobody knows. */
const STEP_MS = 1000;
/** Records by which a wrong time shows: soon after it the right ones go on. */
const AHEAD = 5;

export interface SteadyClock {
  /** Which records count, in the order of their times. */
  kept: number[];
  /** When each of those was, in milliseconds. */
  times: number[];
}

/**
 * Makes sense of the times that a device wrote, in file order. Single wrong times and small steps back are left out.
 * Where the clock was set and stayed so, what was written before moves up to what follows: otherwise the track would
 * lose points, or last for years.
 */
export function steadyClock(times: ArrayLike<number>): SteadyClock {
  const { kept, detours } = withoutStrays(times);
  const steady = kept.map((i) => times[i]!);
  const shifts = new Map<number, number>();
  let shift = 0;
  for (let at = kept.length - 2; at >= 0; at--) {
    const next = kept[at + 1]!;
    const step = times[next]! - times[kept[at]!]!;
    if (step < 0) shifts.set(next, shift);
    const end = detours.get(next);
    if (end !== undefined) shift = shifts.get(end) ?? shift;
    else if (step < 0 || step > LONGEST_PAUSE_MS) shift += step - STEP_MS;
    steady[at]! += shift;
  }
  return { kept, times: steady };
}

/** `detours`: the records at which the clock went wrong for a while, and those at which it came back. */
function withoutStrays(times: ArrayLike<number>) {
  const kept: number[] = [];
  const detours = new Map<number, number>();
  /** Where in `kept` the clock was last set. */
  let setAt = 0;
  const timeOf = (i: number | undefined) => (i === undefined ? Number.NEGATIVE_INFINITY : times[i]!);
  for (let i = 0; i < times.length; i++) {
    const time = times[i]!;
    const last = timeOf(kept.at(-1));
    const isSmallStep = time < last && last - time <= SMALL_STEP_MS;
    if (isSmallStep && time > timeOf(kept.at(-2))) {
      // Two that were written the wrong way round.
      kept.splice(-1, 0, i);
      continue;
    }
    if (isSmallStep || (kept.length && isStray(times, i, last))) continue;
    if (time < last) {
      const leap = firstLater(times, kept, setAt, time);
      if (leap > setAt && isReturn(times, kept, leap, time)) detours.set(kept[leap]!, i);
      setAt = kept.length;
    }
    kept.push(i);
  }
  const step = (at: number) => times[kept[at + 1]!]! - times[kept[at]!]!;
  const isWrong = (ms: number) => ms < 0 || ms > LONGEST_PAUSE_MS;
  // The last records may have a wrong time: all that came before would move there.
  for (let tail = 1; tail <= AHEAD && kept.length > 2 * tail; tail++) {
    if (!isWrong(step(kept.length - 1 - tail))) continue;
    kept.length -= tail;
    break;
  }
  const isLone = (gap: number, beside: number) =>
    gap > LONE_MS && gap <= LONGEST_PAUSE_MS && beside < LONE_MS;
  if (kept.length > 2 && isLone(step(0), step(1))) kept.shift();
  if (kept.length > 2 && isLone(step(kept.length - 2), step(kept.length - 3))) kept.pop();
  return { kept, detours };
}

/** Whether the times soon go on from the last one as if this one weren't there. */
function isStray(times: ArrayLike<number>, i: number, last: number): boolean {
  const time = times[i]!;
  const end = Math.min(times.length - 1, i + AHEAD);
  for (let next = i + 1; next <= end; next++) {
    const later = times[next]!;
    if (later >= last && (time < last || time - later > (next === i + 1 ? 0 : SMALL_STEP_MS))) return true;
  }
  return false;
}

/** Where in `kept`, from a place on, the first time after `time` stands; there they only rise. */
function firstLater(times: ArrayLike<number>, kept: readonly number[], from: number, time: number): number {
  let [low, high] = [from, kept.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (times[kept[middle]!]! <= time) low = middle + 1;
    else high = middle;
  }
  return low;
}

/** Whether a clock that leapt ahead has come back: what was written meanwhile fits in between. */
function isReturn(times: ArrayLike<number>, kept: readonly number[], leap: number, time: number): boolean {
  const before = times[kept[leap - 1]!]!;
  const after = times[kept[leap]!]!;
  const meanwhile = times[kept.at(-1)!]! - after;
  const room = time - before;
  return after - before > SMALL_STEP_MS && meanwhile + STEP_MS < room && room <= LONGEST_PAUSE_MS;
}
