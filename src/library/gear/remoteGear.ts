import { type Answer, asRecord, listOf, numberOr0 } from '../../phone/answers.ts';
import type { GearReminder } from './gearRecords.ts';

/** Gear as intervals.icu gives it. */
export interface RemoteGear {
  id: string;
  name: string;
  type: string;
  /** True for a part. */
  component: boolean;
  componentIds: string[];
  distanceM: number;
  timeS: number;
  retired: boolean;
  /** A day; "" if nobody entered it there. */
  purchased: string;
  reminders: RemoteReminder[];
}

export type RemoteReminder = Omit<GearReminder, 'remoteId' | 'updatedAt' | 'deleted'>;

const textOf = (value: unknown, missing = ''): string => String(value ?? missing);

export function normGear(value: unknown): RemoteGear {
  const gear = asRecord(value);
  return {
    id: textOf(gear.id),
    name: textOf(gear.name),
    type: textOf(gear.type, 'Bike'),
    component: Boolean(gear.component),
    componentIds: listOf(gear.component_ids ?? gear.componentIds).map((id) => textOf(id)),
    distanceM: numberOr0(gear.distance),
    timeS: numberOr0(gear.time),
    // The service gives the day on which it was retired.
    retired: Boolean(gear.retired),
    purchased: textOf(gear.purchased),
    reminders: listOf(gear.reminders).map(normReminder),
  };
}

function normReminder(value: unknown): RemoteReminder {
  const reminder = asRecord(value);
  return {
    id: textOf(reminder.id),
    gearId: textOf(reminder.gear_id ?? reminder.gearId),
    name: textOf(reminder.name),
    distanceM: numberOr0(reminder.distance),
    timeS: numberOr0(reminder.time),
    days: numberOr0(reminder.days),
    activities: numberOr0(reminder.activities),
    percentUsed: numberOr0(reminder.percent_used ?? reminder.percentUsed),
    snoozedUntil: instantOf(reminder, 'snoozed_until', 'snoozedUntil'),
    startingDistanceM: numberOr0(reminder.starting_distance ?? reminder.startingDistanceM),
    startingTimeS: numberOr0(reminder.starting_time ?? reminder.startingTimeS),
    startingActivities: numberOr0(reminder.starting_activities ?? reminder.startingActivities),
    lastReset: instantOf(reminder, 'last_reset', 'lastReset'),
  };
}

function instantOf(record: Answer, ...names: [string, string]): number | null {
  const value = record[names[0]] ?? record[names[1]];
  const ms = value ? new Date(value as string | number).getTime() : Number.NaN;
  return Number.isNaN(ms) ? null : ms;
}

/** Maps a part's remote id to the remote id of its gear. */
export const buildParentMap = (gear: readonly RemoteGear[]): Map<string, string> =>
  new Map(gear.flatMap(({ id, componentIds }) => componentIds.map((part) => [part, id] as const)));

/** Nothing in the app calls this yet. */
export const isTopLevelType = (type: string): boolean => /^(bike|shoes?)$/i.test(type);
