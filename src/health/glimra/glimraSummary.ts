import { addDays, byDay, HOUR_MS, localDate } from '../../base/calendarDays.ts';
import { roundTo } from '../../base/figures.ts';
import { mean } from '../../base/lists.ts';
import { DEFAULT_GOAL_HOURS, type GlimraStore } from './glimraLog.ts';

export interface GlimraDayTotals {
  date: string;
  kcal: number;
  coffee: number;
  waterL: number;
}

/** A fast that has ended. */
export interface GlimraFastSpan {
  start: number;
  end: number;
  hours: number;
}

export interface GlimraSummary {
  today: {
    kcal: number;
    coffees: number;
    waterMl: number;
    fastActive: boolean;
    fastStart: number | null;
    fastGoalHours: number;
  };
  /** The days with entries among the last 14, with the earliest first. */
  days: GlimraDayTotals[];
  fasts: GlimraFastSpan[];
  /** The average of these fasts, to one decimal. */
  averageFastHours: number;
  /** How many days in a row, up to today, a fast has ended. A running fast counts for today. */
  streakDays: number;
}

const WINDOW_DAYS = 14;

/** Returns the first day that a summary covers. */
export const firstDayOf = (today: string): string => addDays(today, 1 - WINDOW_DAYS);

export function glimraSummary({ entries, fasts }: GlimraStore, now: number): GlimraSummary {
  const firstDay = firstDayOf(localDate(now));
  const open = fasts.find(({ end }) => end === null);
  const totals = new Map<string, GlimraDayTotals & { waterMl: number }>();
  for (const { ts = 0, type, kcal = 0, volumeMl = 0 } of entries) {
    const date = localDate(ts);
    if (date < firstDay) continue;
    const day = totals.get(date) ?? { date, kcal: 0, coffee: 0, waterL: 0, waterMl: 0 };
    day.kcal += kcal;
    day.waterMl += volumeMl;
    if (type === 'coffee') day.coffee++;
    totals.set(date, day);
  }
  const today = totals.get(localDate(now));
  const ended = fasts.flatMap(({ start, end }) =>
    end && localDate(end) >= firstDay ? { start, end, hours: roundTo((end - start) / HOUR_MS, 1) } : [],
  );
  return {
    today: {
      kcal: today?.kcal ?? 0,
      coffees: today?.coffee ?? 0,
      waterMl: today?.waterMl ?? 0,
      fastActive: open !== undefined,
      fastStart: open?.start ?? null,
      fastGoalHours: open?.goalHours ?? DEFAULT_GOAL_HOURS,
    },
    days: [...totals.values()]
      .map(({ waterMl, ...day }) => ({ ...day, waterL: roundTo(waterMl / 1000, 2) }))
      .sort(byDay),
    fasts: ended,
    averageFastHours: roundTo(mean(ended.map(({ hours }) => hours)) ?? 0, 1),
    streakDays: streak([...ended.map(({ end }) => end), ...(open ? [now] : [])], now),
  };
}

function streak(ends: readonly number[], now: number): number {
  const days = new Set(ends.map(localDate));
  const today = localDate(now);
  let count = 0;
  while (days.has(addDays(today, -count))) count++;
  return count;
}
