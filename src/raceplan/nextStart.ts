import { addDays, localDate } from '../base/calendarDays.ts';
import { twoDigits } from '../base/figures.ts';

const LATEST_START_H = 20;

/** Nobody leaves in the past: at the usual hour, later in the day at the next full one, and in the evening tomorrow. */
export function nextStart(nowMs: number, usualHour: number): { day: string; time: string; startsIn: number } {
  const hour = new Date(nowMs).getHours() + 1;
  const startsIn = hour > LATEST_START_H ? 1 : 0;
  const time = `${twoDigits(startsIn ? usualHour : Math.max(hour, usualHour))}:00`;
  return { day: addDays(localDate(nowMs), startsIn), time, startsIn };
}
