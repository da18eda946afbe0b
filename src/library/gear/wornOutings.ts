import { recordingsByDay } from '../outings/recordingsByDay.ts';
import { lengthOf, type Recording, recordingOf } from '../outings/sameOuting.ts';
import type { GearCredit } from './activityGear.ts';

/**
 * Finds the outing that gear is credited with, under whatever id another device or phone knows it: nothing is worn twice
 * at once.
 */
export function wornOutings(credits: readonly GearCredit[]) {
  const ids = new Set<string>();
  const recordings = recordingsByDay<Recording & { id: string }>();
  const add = (credit: GearCredit) => {
    ids.add(credit.id);
    recordings.add({ ...timesOf(credit), id: credit.id });
  };
  credits.forEach(add);
  const find = (times: Recording) =>
    recordings.find(times) ?? [...recordings.near(times)].find((other) => isAtOnce(times, other));
  return {
    add,
    idOf: (credit: GearCredit): string | undefined =>
      ids.has(credit.id) ? credit.id : find(timesOf(credit))?.id,
  };
}

/** One of them may be a part of the other. */
const isAtOnce = (one: Recording, other: Recording): boolean =>
  Math.min(one.endMs, other.endMs) - Math.max(one.startMs, other.startMs) >
  Math.min(lengthOf(one), lengthOf(other)) / 2;

const timesOf = ({ date, start_ms, end_ms, time_s, distance_m }: GearCredit): Recording => ({
  ...recordingOf({
    date,
    start_ms: start_ms ?? undefined,
    end_ms,
    duration_s: time_s,
    distance_m,
    activity_type: '',
  }),
  // Whichever device told the time, a part of it is enough.
  isLogged: true,
});
