import { localDate } from '../base/calendarDays.ts';
import { twoDigits } from '../base/figures.ts';

/** What the phone's clock shows at that time: "2024-06-01T07:05:00". */
export function toLocalIso(ms: number): string {
  const time = new Date(ms);
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join(':');
  return `${localDate(ms)}T${clock}`;
}

/** Hours by which the phone's clock runs ahead of UTC at that time of the year. */
export const utcOffsetH = (ms: number): number => -new Date(ms).getTimezoneOffset() / 60;
