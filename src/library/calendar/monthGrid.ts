import { toDate } from '../../base/dates.ts';
import { addTo } from '../../base/lists.ts';
import { numberOr0 } from '../../phone/answers.ts';
import type { ActivityRow } from '../store/activityStore.ts';

/** `month` counts from 0. */
export interface Month {
  year: number;
  month: number;
}

export interface CalendarDay {
  day: number;
  isToday: boolean;
  isAhead: boolean;
  /** The latest first. */
  activities: ActivityRow[];
  /** Diameter in points; it grows with the time trained. */
  dotSize: number;
}

const SMALLEST_DOT = 26;
const DOT_GROWTH = 10;

export const monthOf = (date: Date): Month => ({ year: date.getFullYear(), month: date.getMonth() });

export const isSameMonth = (a: Month, b: Month): boolean => a.year === b.year && a.month === b.month;

export const monthsLater = ({ year, month }: Month, count: number): Month =>
  monthOf(new Date(year, month + count, 1));

export interface Entry {
  /** In local time. */
  day: number;
  row: ActivityRow;
}

/** Returns a function that gives the activities of a month, in the order of `activities`. */
export function byMonth(activities: readonly ActivityRow[]): (month: Month) => readonly Entry[] {
  const months = new Map<string, Entry[]>();
  for (const row of activities) {
    const date = toDate(row.date);
    if (!Number.isNaN(date.getTime())) addTo(months, keyOf(monthOf(date)), { day: date.getDate(), row });
  }
  return (month) => months.get(keyOf(month)) ?? [];
}

const keyOf = ({ year, month }: Month) => `${year}/${month}`;

/** Weeks from Monday to Sunday; days of the neighbouring months are null. */
export function monthGrid(month: Month, entries: readonly Entry[], today: Date): (CalendarDay | null)[][] {
  const first = new Date(month.year, month.month, 1);
  const length = new Date(month.year, month.month + 1, 0).getDate();
  const startOfToday = new Date(today.getFullYear(), today.getMonth(), today.getDate()).getTime();
  const startOf = (day: number) => new Date(month.year, month.month, day).getTime();
  const rowsOf = (day: number) => entries.filter((entry) => entry.day === day).map(({ row }) => row);
  const days = Array.from({ length }, (_, at) => {
    const activities = rowsOf(at + 1);
    const seconds = activities.reduce((sum, row) => sum + numberOr0(row.duration_s), 0);
    return { day: at + 1, activities, seconds };
  });
  const longest = Math.max(...days.map(({ seconds }) => seconds));
  const cells = [
    ...Array<null>((first.getDay() + 6) % 7).fill(null),
    ...days.map(({ day, activities, seconds }) => ({
      day,
      activities,
      isToday: startOf(day) === startOfToday,
      isAhead: startOf(day) > startOfToday,
      dotSize: longest > 0 ? Math.round(SMALLEST_DOT + (seconds / longest) * DOT_GROWTH) : SMALLEST_DOT,
    })),
  ];
  return Array.from({ length: Math.ceil(cells.length / 7) }, (_, week) =>
    Array.from({ length: 7 }, (_, at) => cells[week * 7 + at] ?? null),
  );
}
