import { DAY_MS } from '../../base/calendarDays.ts';
import { toDate } from '../../base/dates.ts';
import { extremes } from '../../base/lists.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { hasZone } from '../store/activityUid.ts';
import type { TrackByMinute } from './trackComparison.ts';

export interface Time {
  /** The times of the first record and the last, in milliseconds; NaN if unknown. */
  startMs: number;
  endMs: number;
}

/** When a recording was made, and how far it went. */
export interface Recording extends Time {
  /** From a training log: the recording may be cut at both ends, and its length leaves out the pauses. */
  isLogged: boolean;
  sport: string;
  /** NaN if unknown. */
  distanceM: number;
  /** Given if the recording has to be compared with others; null without positions or times. */
  track?: TrackByMinute | null;
}

type RecordedRow = Pick<
  ActivityRow,
  'date' | 'start_ms' | 'end_ms' | 'duration_s' | 'distance_m' | 'activity_type'
>;

export const lengthOf = ({ startMs, endMs }: Time): number => endMs - startMs;

export const sharedMs = (one: Time, other: Time): number =>
  Math.max(0, Math.min(one.endMs, other.endMs) - Math.max(one.startMs, other.startMs));

/** From the first start to the last end. */
export function timeOfAll(times: readonly Time[]): Time {
  const ends = extremes(times.flatMap(({ startMs, endMs }) => [startMs, endMs]));
  const [startMs = Number.NaN, endMs = Number.NaN] = ends ?? [];
  return { startMs, endMs };
}

/**
 * Whether two recordings overlap by more than half of the shorter one. Nobody is in two places at once, so both are of
 * one outing, unless their places or sports say otherwise.
 */
export const isSimultaneous = (one: Time, other: Time): boolean =>
  sharedMs(one, other) * 2 > Math.min(lengthOf(one), lengthOf(other));

const SAME_MS = 10_000;

/** Whether two recordings begin and end together, as copies of one recording do in any format. */
export const hasSameTimes = (one: Time, other: Time): boolean =>
  Math.abs(one.startMs - other.startMs) <= SAME_MS && Math.abs(one.endMs - other.endMs) <= SAME_MS;

/** People switch two devices on and off one after the other, so the times of one outing may differ by this much. */
export const SWITCHED_APART_MS = 300_000;

/** No outing lasts longer. */
export const LONGEST_OUTING_MS = 30 * DAY_MS;

/** The shortest length assumed for a recording: for some, only the start is known. */
export const LEAST_MS = 60_000;

/** From an activity's row in the library. */
export function recordingOf(activity: RecordedRow): Recording {
  const { date, start_ms, end_ms, duration_s, distance_m, activity_type } = activity;
  const isTimed = date.includes('T');
  const startMs = isTimed ? start_ms || toDate(date).getTime() : Number.NaN;
  return {
    startMs,
    endMs: Math.max(startMs + Math.max(duration_s * 1000, LEAST_MS), end_ms ?? 0),
    isLogged: isTimed && !hasZone(date),
    sport: activity_type,
    distanceM: distance_m,
  };
}

/** From the summary of a device's file. */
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
