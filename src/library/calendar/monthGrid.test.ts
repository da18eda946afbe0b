import { expect, test } from 'vitest';
import type { ActivityRow } from '../store/activityStore.ts';
import { byMonth, monthGrid, monthsLater } from './monthGrid.ts';

const today = new Date(2026, 1, 3, 12);
const ride = (day: number, hour: number, hours: number): ActivityRow =>
  ({
    id: `${day}/${hour}`,
    date: new Date(2026, 1, day, hour, 30).toISOString(),
    duration_s: hours * 3600,
  }) as ActivityRow;

test.each([
  [{ year: 2026, month: 1 }, 6, 5],
  [{ year: 2026, month: 5 }, 0, 5],
  [{ year: 2027, month: 7 }, 6, 6],
  [{ year: 2021, month: 1 }, 0, 4],
])('%j begins after %d empty days and has %d weeks', (month, empty, weeks) => {
  const grid = monthGrid(month, [], today);
  expect(grid).toHaveLength(weeks);
  expect(grid[0]?.findIndex((day) => day)).toBe(empty);
  expect(grid.every((week) => week.length === 7)).toBe(true);
});

test('days have their activities, and dots grow with the time trained', () => {
  const month = { year: 2026, month: 1 };
  const rows = [ride(28, 23, 1.5), ride(3, 15, 4), ride(3, 8, 0.5), { ...ride(1, 1, 1), date: '' }];
  const days = monthGrid(month, byMonth(rows)(month), today).flat();
  const find = (wanted: number) => days.find((day) => day?.day === wanted);
  expect(find(3)).toMatchObject({
    isToday: true,
    isAhead: false,
    dotSize: 36,
    activities: [{ id: '3/15' }, { id: '3/8' }],
  });
  expect(find(28)).toMatchObject({ isToday: false, dotSize: 29, activities: [{ id: '28/23' }] });
  expect(find(2)).toMatchObject({ dotSize: 26, isAhead: false, activities: [] });
  expect(find(4)).toMatchObject({ dotSize: 26, isAhead: true, activities: [] });
});

test('months follow each other over the year', () => {
  expect(monthsLater({ year: 2026, month: 0 }, -1)).toEqual({ year: 2025, month: 11 });
  expect(monthsLater({ year: 2026, month: 11 }, 1)).toEqual({ year: 2027, month: 0 });
});
