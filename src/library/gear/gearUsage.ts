import { DAY_MS } from '../../base/calendarDays.ts';
import { addTo, sumOf } from '../../base/lists.ts';
import { startMsOf } from '../store/activityUid.ts';
import { snapshotOf } from './gearPlan.ts';
import type { Gear, GearReminder, ReminderLimits } from './gearRecords.ts';

/** An activity's share in the use of one gear. */
export interface GearLedgerRow {
  gearId: string;
  distanceM: number;
  timeS: number;
  /** Milliseconds. */
  assignedAt: number;
  /** The activity's; "" when not given. */
  date: string;
}

/** Where a gear's total begins: activities credited after `baselineAt` come on top. */
export interface GearBase {
  id: string;
  distanceM: number;
  timeS: number;
  baselineAt: number;
}

export interface GearTotal {
  distanceM: number;
  timeS: number;
  /** The part that the ledger added to the base. */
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

/** The total that intervals.icu told, and what was credited here since. Reminders are measured by it. */
export const mirrorBase = ({ id, distanceM, timeS, totalAt }: Gear): GearBase => ({
  id,
  distanceM,
  timeS,
  baselineAt: totalAt ?? 0,
});

/**
 * The total that the user sees: it begins with the mileage that they set, if they did, and grows by what came since.
 * Activities that are known here come on top by themselves.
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

/** When an id of `newLocalId` was made. */
export const madeAt = (id: string): number => Number.parseInt(id.split('_').at(-2) ?? '', 36) || 0;

/** From when on it counts. */
export const beganAt = ({ id, lastReset }: Pick<GearReminder, 'id' | 'lastReset'>): number =>
  lastReset ?? madeAt(id);

/**
 * When somebody last saw to it: a bike computer may be read later, and tell rides from before. A new reminder counts those
 * too.
 */
const lastDoneAt = ({ id, lastReset }: GearReminder): number =>
  lastReset !== null && lastReset > madeAt(id) ? lastReset : 0;

/** Tells what has happened to a gear by the measure of one of its reminders. */
export function usageReader(gear: readonly Gear[], ledger: readonly GearLedgerRow[]) {
  const totals = computeGearTotals(gear.map(mirrorBase), ledger);
  const rowsOf = new Map<string, GearLedgerRow[]>();
  for (const row of ledger) addTo(rowsOf, row.gearId, row);

  return (one: Gear, reminder: GearReminder): GearUsage => {
    const { distanceM, timeS } = totals.get(one.id)!;
    const since = beganAt(reminder);
    const credited = (rowsOf.get(one.id) ?? []).filter(({ assignedAt }) => assignedAt > since);
    const doneAt = lastDoneAt(reminder);
    const isOlder = ({ date }: GearLedgerRow) => startMsOf(date) > 0 && startMsOf(date) < doneAt;
    const [older, later] = [credited.filter(isOlder), credited.filter((row) => !isOlder(row))];
    const sum = (rows: readonly GearLedgerRow[], field: 'distanceM' | 'timeS') =>
      sumOf(rows.map((row) => row[field]));
    return {
      activitiesSinceReset: later.length,
      // The total may have lost what an earlier activity had given it.
      distanceM: Math.max(
        distanceM - sum(older, 'distanceM'),
        reminder.startingDistanceM + sum(later, 'distanceM'),
      ),
      timeS: Math.max(timeS - sum(older, 'timeS'), reminder.startingTimeS + sum(later, 'timeS')),
    };
  };
}

/** The limit that is nearest to its end decides. Above 100 once it is past. */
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
