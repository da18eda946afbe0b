import { DAY_MS } from '../../base/calendarDays.ts';
import { addTo, sumOf } from '../../base/lists.ts';
import { startMsOf } from '../store/activityUid.ts';
import { snapshotOf } from './gearPlan.ts';
import type { Gear, GearReminder, ReminderLimits } from './gearRecords.ts';

/** What one activity adds to the use of one piece of gear. */
export interface GearLedgerRow {
  gearId: string;
  distanceM: number;
  timeS: number;
  /** Milliseconds. */
  assignedAt: number;
  /** The activity's date; "" if not given. */
  date: string;
}

/** Where a gear's total starts. Activities credited after `baselineAt` are added. */
export interface GearBase {
  id: string;
  distanceM: number;
  timeS: number;
  baselineAt: number;
}

export interface GearTotal {
  distanceM: number;
  timeS: number;
  /** What the ledger added to the base. */
  addedM: number;
  addedCount: number;
}

/** What a reminder is measured against. */
export interface GearUsage {
  distanceM: number;
  timeS: number;
  activitiesSinceReset: number;
}

type ReminderStart = Pick<GearReminder, 'startingDistanceM' | 'startingTimeS' | 'lastReset'>;

export function computeGearTotals(
  bases: readonly GearBase[],
  ledger: readonly GearLedgerRow[],
): Map<string, GearTotal> {
  const totals = new Map<string, GearTotal>();
  const baselines = new Map<string, number>();
  for (const { id, distanceM, timeS, baselineAt } of bases) {
    if (totals.has(id)) continue;
    totals.set(id, { distanceM, timeS, addedM: 0, addedCount: 0 });
    baselines.set(id, baselineAt);
  }
  for (const { gearId, distanceM, timeS, assignedAt } of ledger) {
    const total = totals.get(gearId);
    if (!total || assignedAt <= (baselines.get(gearId) ?? 0)) continue;
    total.distanceM += distanceM;
    total.timeS += timeS;
    total.addedM += distanceM;
    total.addedCount++;
  }
  return totals;
}

/** Starts from the total that intervals.icu gave. Reminders are measured by the resulting total. */
export const mirrorBase = ({ id, distanceM, timeS, totalAt }: Gear): GearBase => ({
  id,
  distanceM,
  timeS,
  baselineAt: totalAt ?? 0,
});

/**
 * Where the total that the user sees starts: with the mileage that they set, if they did, plus what the log has counted
 * since for activities unknown here. Activities known here are in the ledger.
 */
export function shownBase(gear: Gear): GearBase {
  const { id, startingDistanceM, startingTimeS, baselineAt } = gear;
  if (!baselineAt) return mirrorBase(gear);
  const unknown = snapshotOf(gear)?.unknown;
  const grownM = unknown?.since === baselineAt ? unknown.m - unknown.leastM : 0;
  return { id, distanceM: startingDistanceM + grownM, timeS: startingTimeS, baselineAt };
}

export const shownTotals = (
  gear: readonly Gear[],
  ledger: readonly GearLedgerRow[],
): Map<string, GearTotal> => computeGearTotals(gear.map(shownBase), ledger);

/** When `newLocalId` made an id; 0 for other ids. */
export const madeAt = (id: string): number => Number.parseInt(id.split('_').at(-2) ?? '', 36) || 0;

/** When the reminder started counting. */
export const beganAt = ({ id, lastReset }: Pick<GearReminder, 'id' | 'lastReset'>): number =>
  lastReset ?? madeAt(id);

/**
 * When the user last marked the reminder as done; 0 if never. Rides from before then don't count, even if a bike
 * computer is read later. A new reminder does count rides from before it was created.
 */
const lastDoneAt = ({ id, lastReset }: GearReminder): number =>
  lastReset !== null && lastReset > madeAt(id) ? lastReset : 0;

/** Returns a function that gives the use of a piece of gear, as one of its reminders measures it. */
export function usageReader(gear: readonly Gear[], ledger: readonly GearLedgerRow[]) {
  const totals = computeGearTotals(gear.map(mirrorBase), ledger);
  const rowsOf = new Map<string, GearLedgerRow[]>();
  for (const row of ledger) addTo(rowsOf, row.gearId, row);

  return (one: Gear, reminder: GearReminder): GearUsage => {
    const { distanceM, timeS } = totals.get(one.id)!;
    const since = beganAt(reminder);
    const credited = (rowsOf.get(one.id) ?? []).filter(({ assignedAt }) => assignedAt > since);
    const doneAt = lastDoneAt(reminder);
    // Reading thousands of dates takes long, so `doneAt` is checked first.
    const isOlder = ({ date }: GearLedgerRow) =>
      doneAt > 0 && startMsOf(date) > 0 && startMsOf(date) < doneAt;
    const [older, later] = [credited.filter(isOlder), credited.filter((row) => !isOlder(row))];
    const sum = (rows: readonly GearLedgerRow[], field: 'distanceM' | 'timeS') =>
      sumOf(rows.map((row) => row[field]));
    return {
      activitiesSinceReset: later.length,
      // The total may have shrunk because an earlier activity was removed.
      distanceM: Math.max(
        distanceM - sum(older, 'distanceM'),
        reminder.startingDistanceM + sum(later, 'distanceM'),
      ),
      timeS: Math.max(timeS - sum(older, 'timeS'), reminder.startingTimeS + sum(later, 'timeS')),
    };
  };
}

/** The percentage used of the limit that is closest to its end. It exceeds 100 once the limit is passed. */
export function reminderPercentUsed(
  reminder: ReminderLimits & ReminderStart,
  usage: GearUsage,
  nowMs: number,
): number {
  const { distanceM, timeS, days, activities, lastReset } = reminder;
  const ratios: number[] = [];
  if (distanceM > 0) ratios.push(Math.max(0, usage.distanceM - reminder.startingDistanceM) / distanceM);
  if (timeS > 0) ratios.push(Math.max(0, usage.timeS - reminder.startingTimeS) / timeS);
  if (days > 0 && lastReset !== null) ratios.push((nowMs - lastReset) / DAY_MS / days);
  if (activities > 0) ratios.push(usage.activitiesSinceReset / activities);
  return ratios.length ? Math.max(...ratios) * 100 : 0;
}

export const isSnoozed = ({ snoozedUntil }: Pick<GearReminder, 'snoozedUntil'>, nowMs: number): boolean =>
  snoozedUntil !== null && nowMs < snoozedUntil;

export type WearStatus = 'due' | 'soon' | null;

export const wearStatus = (percent: number): WearStatus =>
  percent >= 100 ? 'due' : percent >= 90 ? 'soon' : null;
