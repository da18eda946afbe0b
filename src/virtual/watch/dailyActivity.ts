/*
 * Builds the daily history that a virtual watch reports, computed afresh from its logs, its serial
 * number and the clock. Each day mixes a seeded random base with the exercise logged on it, and a
 * second series derives the remaining recovery time from the same logs. Both are packed with a
 * local timestamp into one SBEM block.
 */
import { le16, le32 } from '../../base/bytes.ts';
import { DAY_MS } from '../../base/calendarDays.ts';
import { twoDigits } from '../../base/figures.ts';
import { seeded } from '../generator/random.ts';
import { textZ } from './byteParts.ts';
import { encodeSbem, entry } from './sbem.ts';
import type { WatchLog } from './watchLogs.ts';

const DAYS = 30;
const NOT_WORN = 0xffffffff;

/** The steps and energy of the last thirty days, and the recovery times of the last day. */
export function encodeDailyActivity(
  logs: readonly WatchLog[],
  serial: string,
  wornSinceMs: number,
  clockMs: number,
) {
  const local = new Date(clockMs);
  const today = new Date(local.getFullYear(), local.getMonth(), local.getDate());
  const dayPassed = (clockMs - today.getTime()) / DAY_MS;
  const days = Array.from({ length: DAYS }, (_, i) => {
    const start = new Date(today);
    // Runs from 29 days ago (i = 0) to today (i = 29). Going by calendar date keeps each start at
    // local midnight, even when the clocks change in between.
    start.setDate(today.getDate() - (DAYS - 1 - i));
    // Seeding by serial and date gives a past day the same base at every call.
    const random = seeded(`${serial} ${start.toDateString()}`);
    // Today's base grows with the clock: at 18:00 it is 0.75 of the full day's.
    const share = i === DAYS - 1 ? dayPassed : 1;
    // A log belongs entirely to the day on which it starts, even if it runs past midnight.
    const active = logs.filter(
      ({ startMs }) => startMs >= start.getTime() && startMs < start.getTime() + DAY_MS,
    );
    const onFoot = active.filter(({ sport }) => sport === 'run' || sport === 'trailRun' || sport === 'hike');
    // The day on which wearing began counts as worn, since it ends after that moment.
    const worn = start.getTime() + DAY_MS > wornSinceMs;
    const minutes = (moves: readonly WatchLog[]) => moves.reduce((sum, log) => sum + log.minutes, 0);
    return {
      steps: worn ? Math.round(random.between(4200, 9800) * share + minutes(onFoot) * 130) : NOT_WORN,
      energy: worn ? Math.round(random.between(1750, 2150) * share + minutes(active) * 9) : 0,
    };
  });

  const date = `${local.getFullYear()}-${twoDigits(local.getMonth() + 1)}-${twoDigits(local.getDate())}`;
  const time = [local.getHours(), local.getMinutes(), local.getSeconds()].map(twoDigits).join(':');
  return encodeSbem([
    entry(146, ...recoveryQuarters(logs, clockMs).map(le16)),
    entry(148, ...days.map(({ energy }) => le16(energy))),
    entry(302, ...days.map(({ steps }) => le32(steps))),
    entry(304, textZ(`${date}T${time}`)),
  ]);
}

/** The recovery time left at each quarter of an hour of the last day, in units of 0.375 hours. */
function recoveryQuarters(logs: readonly WatchLog[], clockMs: number): number[] {
  // The last of the 96 values is for now, the first for 23 h 45 min ago.
  return Array.from({ length: 96 }, (_, i) => {
    const atMs = clockMs - (95 - i) * 900000;
    // An hour of exercise leaves 60 * 0.45 = 27 hours at its end. Three hours later 24 are left,
    // stored as 24 / 0.375 = 64. Before its end a log adds nothing.
    const hoursLeft = logs.map(({ startMs, minutes }) => {
      const endMs = startMs + minutes * 60000;
      return endMs > atMs ? 0 : Math.max(0, minutes * 0.45 - (atMs - endMs) / 3600000);
    });
    // The longest recovery counts, not the sum. The leading 0 covers an empty list of logs.
    return Math.round(Math.max(0, ...hoursLeft) / 0.375);
  });
}
