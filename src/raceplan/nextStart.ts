import { addDays, localDate } from '../base/calendarDays.ts';
import { twoDigits } from '../base/figures.ts';

const LATEST_START_H = 20;

/** The usual start time on that day, but never one in the past. */
export function startOn(day: string | null, nowMs: number, usualHour: number): string {
  const nextHour = Math.min(new Date(nowMs).getHours() + 1, 23);
  return `${twoDigits(day === localDate(nowMs) ? Math.max(nextHour, usualHour) : usualHour)}:00`;
}

/** The next usual start. In the evening, that is tomorrow. */
export function nextStart(nowMs: number, usualHour: number): { day: string; time: string; startsIn: number } {
  const startsIn = new Date(nowMs).getHours() < LATEST_START_H ? 0 : 1;
  const day = addDays(localDate(nowMs), startsIn);
  return { day, time: startOn(day, nowMs, usualHour), startsIn };
}
