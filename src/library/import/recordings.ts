import { toDate } from '../../base/dates.ts';
import { addTo } from '../../base/lists.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { hasZone } from '../store/activityUid.ts';

/** What tells one recording of an activity from another one's. */
export interface Recording {
  /** Local wall-clock time to the second, without a zone; "" when unknown. */
  date: string;
  /** Not a number when the date doesn't tell a time. */
  startMs: number;
  sport: string;
  durationS: number;
  distanceM: number;
}

const SAME_START_MS = 180_000;

/** The date as local wall-clock text: a date with a zone is moved to ours, one without stays. */
export function localWallClock(date: string): string {
  if (!hasZone(date)) return date.slice(0, 19);
  const instant = new Date(date);
  if (Number.isNaN(instant.getTime())) return date.slice(0, 19);
  const local = new Date(instant.getTime() - instant.getTimezoneOffset() * 60_000);
  return local.toISOString().slice(0, 19);
}

export function recordingOf(row: ActivityRow): Recording {
  const startMs = row.start_ms || toDate(row.date).getTime();
  return {
    date: startMs ? localWallClock(new Date(startMs).toISOString()) : row.date.slice(0, 19),
    startMs,
    sport: row.activity_type,
    durationS: row.duration_s,
    distanceM: row.distance_m,
  };
}

const dayOf = ({ date }: Recording): string => date.slice(0, 10);

/** Recordings by their day, on which the same outing would be found. */
export function recordingDays<T extends Recording>(recordings: readonly T[]) {
  const days = new Map<string, T[]>();
  const add = (recording: T) => addTo(days, dayOf(recording), recording);
  recordings.forEach(add);
  return { add, onDayOf: (other: Recording): readonly T[] => days.get(dayOf(other)) ?? [] };
}

/** Also when one of the durations is unknown. */
export function tookAsLong(remote: Recording, other: Recording): boolean {
  if (remote.durationS <= 0 || other.durationS <= 0) return true;
  const ratio = remote.durationS / other.durationS;
  return ratio >= 0.66 && ratio <= 1.5;
}

export const isSameLength = (remote: Recording, other: Recording): boolean =>
  Math.abs(other.distanceM - remote.distanceM) <= Math.max(50, remote.distanceM * 0.01);

/** Whether both began within three minutes and took about as long; not when one of the times is unknown. */
export const startTogether = (remote: Recording, other: Recording): boolean =>
  Math.abs(remote.startMs - other.startMs) <= SAME_START_MS && tookAsLong(remote, other);

/** Recordings by their start: among thousands, those that began together with another one are found at once. */
export function recordingStarts() {
  const slotOf = ({ startMs }: Recording) => Math.floor(startMs / SAME_START_MS);
  const slots = new Map<number, Recording[]>();
  return {
    add: (recording: Recording) => addTo(slots, slotOf(recording), recording),
    holdsTwinOf: (recording: Recording): boolean =>
      [-1, 0, 1].some((step) =>
        slots.get(slotOf(recording) + step)?.some((other) => startTogether(recording, other)),
      ),
  };
}

/** Whether a local activity of the same day is the same outing: by its sport and distance, or by its start. */
export const isSameOuting = (remote: Recording, local: Recording): boolean =>
  (local.sport === remote.sport && isSameLength(remote, local)) || startTogether(remote, local);
