import { DAY_MS, localDate } from '../../base/calendarDays.ts';
import { toDate } from '../../base/dates.ts';
import { isImported } from '../../services/intervalsIds.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { hasZone } from '../store/activityUid.ts';

/** What tells whether one recording is of the same outing as another one. */
export interface Recording {
  /** Milliseconds from the first record to the last; not numbers where only the day is known, or not even that. */
  startMs: number;
  endMs: number;
  /** Told by a training log: its copy may be cut at both ends, and lasts without the pauses. */
  isLogged: boolean;
  /** The start was told by the clock on the wall alone, of whatever time zone. */
  isGuessed: boolean;
  /** "2024-05-01", or "". */
  day: string;
  sport: string;
  /** Not a number when unknown. */
  distanceM: number;
}

type Told = Pick<
  ActivityRow,
  'date' | 'start_ms' | 'end_ms' | 'duration_s' | 'distance_m' | 'activity_type'
> & {
  id?: string;
};

export const lengthOf = ({ startMs, endMs }: Pick<Recording, 'startMs' | 'endMs'>): number => endMs - startMs;

/** By less than this, no recording is longer than another one: it may be the same, written or read in another way. */
export const LEAST_LONGER_MS = 10_000;

/** Whether two recordings begin and end together, as the same one does, however it is written. */
export const isVeryTime = (
  one: Pick<Recording, 'startMs' | 'endMs'>,
  other: Pick<Recording, 'startMs' | 'endMs'>,
): boolean =>
  Math.abs(one.startMs - other.startMs) <= LEAST_LONGER_MS &&
  Math.abs(one.endMs - other.endMs) <= LEAST_LONGER_MS;

/** No outing lasts longer. */
export const LONGEST_OUTING_MS = 30 * DAY_MS;

/** Watches and files tell an instant, training logs the time on the wall. */
const isWallTime = (date: string): boolean => date.includes('T') && !hasZone(date);

/** The training log knows the time zone, and so does a phone that has the activity from there: it tells the end too. */
const isGuessed = ({ id = '', date, end_ms }: Told): boolean =>
  isWallTime(date) && !end_ms && !isImported({ id });

/** By what the library's list tells. */
export function recordingOf(activity: Told): Recording {
  const { date, start_ms, end_ms, duration_s, distance_m, activity_type } = activity;
  const startMs = date.includes('T') ? start_ms || toDate(date).getTime() : Number.NaN;
  return {
    startMs,
    endMs: Math.max(startMs + duration_s * 1000, end_ms ?? 0),
    isLogged: isWallTime(date),
    isGuessed: isGuessed(activity),
    day: hasZone(date) && startMs ? localDate(startMs) : date.slice(0, 10),
    sport: activity_type,
    distanceM: distance_m,
  };
}

/** What a device's file tells of an outing. */
export const recordingOfFile = (
  summary: Pick<GpxMetadata, 'date' | 'durationS' | 'endMs' | 'distanceM' | 'activityType'>,
): Recording =>
  recordingOf({
    date: summary.date,
    duration_s: summary.durationS,
    end_ms: summary.endMs,
    distance_m: summary.distanceM,
    activity_type: summary.activityType,
  });

/** "unclear": too much in common for two outings, and too little to be sure of one. */
export type Likeness = 'same' | 'unclear' | 'different';

/** Of a recording without a length, the minute of its start is all that is known. */
const SAME_MINUTE_MS = 40_000;

/** Two devices are switched on and off one after the other. */
const EDGE_MS = 300_000;

/**
 * Two recordings are of one outing when they cover the same time: nobody is out twice at once. Whoever asks keeps both
 * in doubt, since a double can be deleted and a lost ride can't be got back.
 */
export function likeness(one: Recording, other: Recording): Likeness {
  const lengths = [one, other].map(lengthOf);
  if (lengths.some(Number.isNaN)) return isSameByFigures(one, other) ? 'same' : 'different';
  const [shorter, longer] = [Math.min(...lengths), Math.max(...lengths)];
  const startsApart = Math.abs(one.startMs - other.startMs);
  if (shorter <= 0) return startsApart <= SAME_MINUTE_MS ? 'same' : 'different';
  const shared = Math.min(one.endMs, other.endMs) - Math.max(one.startMs, other.startMs);
  if (shared <= shorter / 2) return 'different';
  // In another zone, it would be another ride that happened to be on its way then.
  if ((one.isGuessed || other.isGuessed) && startsApart > EDGE_MS) return 'different';
  if (one.isLogged) return isCopyOf(one, other) ? 'same' : 'different';
  if (other.isLogged) return isCopyOf(other, one) ? 'same' : 'different';
  // A track may begin long after its outing, for want of satellites.
  const isOne = longer - shared <= Math.max(EDGE_MS, longer / 10) || isAsFar(one, other);
  return isOne ? 'same' : 'unclear';
}

export const isSameOuting = (one: Recording, other: Recording): boolean => likeness(one, other) === 'same';

/** Earlier versions told no distance of what was deleted. */
const tellsFarMore = (one: Recording, other: Recording) =>
  lengthOf(one) > 2 * lengthOf(other) && !(one.distanceM <= 2 * other.distanceM);

/** As the ride of a triathlon is. */
const isPartOf = (one: Recording, whole: Recording) =>
  lengthOf(whole) > 1.5 * lengthOf(one) && whole.distanceM > 1.2 * one.distanceM;

/** Whether what a training log tells is a copy of a recording that covers its time. */
function isCopyOf(logged: Recording, own: Recording): boolean {
  // A device that gave up on the way mustn't take the place of what the log knows of the whole outing.
  if (isPartOf(own, logged) || tellsFarMore(logged, own)) return false;
  if (own.isLogged && isPartOf(logged, own)) return false;
  if (!tellsFarMore(own, logged)) return true;
  // The log may hold a part of it. But a device that was left running may have gone along on several outings.
  const hasEdge = [own.startMs - logged.startMs, own.endMs - logged.endMs].some(
    (ms) => Math.abs(ms) <= EDGE_MS,
  );
  return !own.isLogged && hasEdge && lengthOf(own) < DAY_MS;
}

const isAsFar = ({ distanceM: one }: Recording, { distanceM: other }: Recording): boolean =>
  Math.min(one, other) > 0 && Math.abs(one - other) <= Math.max(50, one / 100, other / 100);

/** Without times there is only this. */
const isSameByFigures = (one: Recording, other: Recording): boolean =>
  one.day !== '' && one.day === other.day && one.sport === other.sport && isAsFar(one, other);
