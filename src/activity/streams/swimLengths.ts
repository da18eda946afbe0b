/*
 * Turns a file's length messages into swum and idle lengths, then groups the swum ones into sets.
 * swimLengths must see the messages in order, because it books idle time on the last swum length
 * before it. swimSets relies on the resulting rest_s to decide where a set ends.
 */
import { roundTo, wholeNumber } from '../../base/figures.ts';
import { mean, mostFrequent, sumOf } from '../../base/lists.ts';
import type { LengthMessage } from '../../library/formats/fitMessages.ts';
import type { SwimLength, SwimSet } from './activityStreams.ts';

const STROKES = ['freestyle', 'backstroke', 'breaststroke', 'butterfly', 'drill', 'mixed', 'im'];

/** The mean heart rate between two times, in seconds from the activity's start. */
type HeartRateBetween = (from: number, to: number) => number | null;

export function swimLengths(
  messages: readonly LengthMessage[],
  activityStart: number,
  heartRate: HeartRateBetween,
): SwimLength[] {
  let lastActive: SwimLength | null = null;
  const lengths = messages.map((message, i) => {
    const { start, elapsed, timer, strokes, stroke, type } = message;
    const start_s = start === null ? null : start - activityStart;
    const length: SwimLength = {
      n: i + 1,
      start_s,
      swim_s: timer === null ? null : timer / 1000,
      rest_s: elapsed === null || timer === null ? 0 : (elapsed - timer) / 1000,
      strokes,
      stroke: STROKES[stroke ?? -1] ?? null,
      active: type === null || type === 1,
      avg_hr: start_s !== null && elapsed ? heartRate(start_s, start_s + elapsed / 1000) : null,
    };
    // An idle length of 20,000 ms adds 20 s of rest to the swum length before it; idle time before
    // the first swum one is ignored.
    if (length.active) lastActive = length;
    else if (lastActive) lastActive.rest_s += (elapsed ?? timer ?? 0) / 1000;
    return length;
  });
  const swum = lengths.filter(({ active }) => active);
  // The larger of the two rests is kept, not their sum, as both may describe the same pause.
  for (const [i, length] of swum.entries())
    length.rest_s = Math.max(length.rest_s, gapAfter(length, swum[i + 1]));
  return lengths;
}

/** The rest after a length, in whole seconds. Some devices show it only by the later start of the next length. */
function gapAfter({ start_s, swim_s }: SwimLength, next: SwimLength | undefined): number {
  // 30 s swum from 0 with the next start at 45 leaves 15 s. After the last length the result isn't
  // positive, so it counts as 0.
  const gap = (next?.start_s ?? 0) - (start_s ?? 0) - (swim_s ?? 0);
  return start_s !== null && gap >= 2 ? gap : 0;
}

const SET_REST_S = 10;

/** The groups of lengths between rests at the wall. */
export function swimSets(lengths: readonly SwimLength[], poolLengthM: number): SwimSet[] {
  const sets: SwimLength[][] = [];
  let isOpen = false;
  for (const length of lengths) {
    // Skipped idle lengths don't close a set themselves; their time is already in rest_s.
    if (!length.active || !length.swim_s) continue;
    if (isOpen) sets.at(-1)!.push(length);
    else sets.push([length]);
    // A rest of 9.9 s keeps the set open; 10 s closes it.
    isOpen = length.rest_s < SET_REST_S;
  }
  return sets.map((set, i) => ({
    n: i + 1,
    lengths: set.length,
    dist_m: wholeNumber(set.length * poolLengthM),
    swim_s: roundTo(sumOf(set.map(({ swim_s }) => swim_s ?? 0)), 1),
    rest_after_s: roundTo(set.at(-1)!.rest_s, 1),
    stroke: mostFrequent(set.map(({ stroke }) => stroke)),
    strokes_per_length: wholeMean(set.map(({ strokes }) => strokes)),
    avg_hr: wholeMean(set.map(({ avg_hr }) => avg_hr || null)),
  }));
}

export function wholeMean(values: readonly (number | null)[]): number | null {
  const average = mean(values);
  return average === null ? null : wholeNumber(average);
}
