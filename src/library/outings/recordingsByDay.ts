import { DAY_MS } from '../../base/calendarDays.ts';
import { addTo } from '../../base/lists.ts';
import type { Time } from './recording.ts';

/** A wrong time could make a recording last for years. */
const MOST_DAYS = 60;

function daysOf({ startMs, endMs }: Time): number[] {
  if (Number.isNaN(startMs + endMs)) return [];
  const first = Math.floor(startMs / DAY_MS);
  const count = Math.min(MOST_DAYS, Math.floor(endMs / DAY_MS) - first + 1);
  return Array.from({ length: count }, (_, at) => first + at);
}

/** Groups recordings by day, so that those of about the same time are quickly found among thousands. */
export function recordingsByDay<T extends Time>(recordings: Iterable<T> = []) {
  const days = new Map<number, T[]>();
  const add = (recording: T) => {
    for (const day of daysOf(recording)) addTo(days, day, recording);
  };
  for (const recording of recordings) add(recording);
  const near = (recording: Time): Set<T> => new Set(daysOf(recording).flatMap((day) => days.get(day) ?? []));
  return { add, near };
}
