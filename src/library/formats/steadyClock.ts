import { DAY_MS } from '../../base/calendarDays.ts';

/** A pause may last for days; a device that learns the time jumps by years. */
export const LONGEST_PAUSE_MS = 30 * DAY_MS;
/** A clock that is corrected by less goes back for a few records, which are left out. */
const SMALL_STEP_MS = 60_000;
/** At the edges, a record that stands alone by so much has a wrong time. */
const LONE_MS = 1_800_000;
/** Records by which a wrong time shows: soon after it the right ones go on. */
const AHEAD = 5;

export interface SteadyClock {
  /** Which records count, in their order. */
  kept: number[];
  /** When each of those was, in milliseconds. */
  times: number[];
}

/**
 * Makes sense of the times that a device wrote, in file order. Single wrong times and small steps back are left out.
 * Where the clock was set and stayed so, what was written before moves up to what follows: otherwise the track would
 * lose points, or last for years.
 */
export function steadyClock(count: number, timeAt: (index: number) => number): SteadyClock {
  const kept: number[] = [];
  let last = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < count; i++) {
    const time = timeAt(i);
    let isStray = false;
    for (let next = i + 1; next < count && next <= i + AHEAD && !isStray; next++) {
      const later = timeAt(next);
      const ahead = time - later;
      isStray =
        kept.length > 0 && later >= last && (time < last || ahead > (next === i + 1 ? 0 : SMALL_STEP_MS));
    }
    if (isStray || (time < last && last - time <= SMALL_STEP_MS)) continue;
    kept.push(i);
    last = time;
  }
  const gap = (at: number) => timeAt(kept[at + 1]!) - timeAt(kept[at]!);
  const isPause = (ms: number) => ms > LONE_MS && ms <= LONGEST_PAUSE_MS;
  if (kept.length > 2 && isPause(gap(0))) kept.shift();
  if (kept.length > 2 && isPause(gap(kept.length - 2))) kept.pop();

  const times = kept.map(timeAt);
  let shift = 0;
  for (let at = times.length - 2; at >= 0; at--) {
    const step = timeAt(kept[at + 1]!) - timeAt(kept[at]!);
    if (step < 0 || step > LONGEST_PAUSE_MS) shift += step - 1000;
    if (shift) times[at]! += shift;
  }
  return { kept, times };
}
