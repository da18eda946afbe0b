import type { SqlRow, SqlStatement, SqlValue } from '../../phone/database.ts';

/** A piece of gear, or one of its parts. Times are in milliseconds unless their name says otherwise. */
export interface Gear {
  id: string;
  /** Null until intervals.icu knows the gear. */
  remoteId: string | null;
  /** For a part, the gear that it belongs to. */
  parentId: string | null;
  name: string;
  type: string;
  /** Totals that intervals.icu gave at `totalAt`. Activities credited since then are in the ledger. */
  distanceM: number;
  timeS: number;
  /** 0 for gear created here; null if another phone sent only the totals. */
  totalAt: number | null;
  retired: boolean;
  isPrimary: boolean;
  /** Later than `lastSyncedAt` while an edit waits to be sent. */
  updatedAt: number;
  lastSyncedAt: number;
  /** JSON of the gear as intervals.icu had it at the last exchange, or "". */
  remoteSnapshot: string;
  deleted: boolean;
  /** The totals that the user set at `baselineAt`, which is 0 if they set none. */
  startingDistanceM: number;
  startingTimeS: number;
  baselineAt: number;
}

/** 0 means no limit. */
export interface ReminderLimits {
  distanceM: number;
  timeS: number;
  days: number;
  activities: number;
}

export interface ReminderValues extends ReminderLimits {
  name: string;
}

export const isSameReminder = (one: ReminderValues, other: ReminderValues): boolean =>
  (['name', 'distanceM', 'timeS', 'days', 'activities'] as const).every(
    (field) => one[field] === other[field],
  );

export interface GearReminder extends ReminderValues {
  id: string;
  remoteId: string | null;
  gearId: string;
  /** As intervals.icu gives it. The app works out its own value. */
  percentUsed: number;
  snoozedUntil: number | null;
  /** The gear's totals when the reminder was made or last reset. */
  startingDistanceM: number;
  startingTimeS: number;
  startingActivities: number;
  lastReset: number | null;
  updatedAt: number;
  deleted: boolean;
}

type Columns<Record> = { [Field in keyof Record]-?: string };

const gearColumns: Columns<Gear> = {
  id: 'id',
  remoteId: 'remote_id',
  parentId: 'parent_id',
  name: 'name',
  type: 'type',
  distanceM: 'distance_m',
  timeS: 'time_s',
  totalAt: 'total_at',
  retired: 'retired',
  isPrimary: 'is_primary',
  updatedAt: 'updated_at',
  lastSyncedAt: 'last_synced_at',
  remoteSnapshot: 'remote_snapshot',
  deleted: 'deleted',
  startingDistanceM: 'starting_distance_m',
  startingTimeS: 'starting_time_s',
  baselineAt: 'baseline_at',
};

const reminderColumns: Columns<GearReminder> = {
  id: 'id',
  remoteId: 'remote_id',
  gearId: 'gear_id',
  name: 'name',
  distanceM: 'distance_m',
  timeS: 'time_s',
  days: 'days',
  activities: 'activities',
  percentUsed: 'percent_used',
  snoozedUntil: 'snoozed_until',
  startingDistanceM: 'starting_distance_m',
  startingTimeS: 'starting_time_s',
  startingActivities: 'starting_activities',
  lastReset: 'last_reset',
  updatedAt: 'updated_at',
  deleted: 'deleted',
};

const selectionOf = (columns: Record<string, string>) =>
  Object.entries(columns)
    .map(([field, column]) => `${column} AS ${field}`)
    .join(', ');

export const GEAR_FIELDS = selectionOf(gearColumns);
export const REMINDER_FIELDS = selectionOf(reminderColumns);

export const toGear = (row: SqlRow): Gear =>
  ({
    ...row,
    retired: row.retired === 1,
    isPrimary: row.isPrimary === 1,
    deleted: row.deleted === 1,
  }) as unknown as Gear;

export const toReminder = (row: SqlRow): GearReminder =>
  ({ ...row, deleted: row.deleted === 1 }) as unknown as GearReminder;

/** Inserts a record, or updates all columns of its row except `kept`. */
function storing(table: string, columns: Record<string, string>, record: object, kept: string[] = []) {
  const names = Object.values(columns);
  const values = record as Record<string, SqlValue | boolean>;
  const changes = names.filter((name) => name !== 'id' && !kept.includes(name));
  return {
    sql: `INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})
      ON CONFLICT (id) DO UPDATE SET ${changes.map((name) => `${name} = excluded.${name}`).join(', ')}`,
    values: Object.keys(columns).map((field) => {
      const value = values[field] ?? null;
      return typeof value === 'boolean' ? Number(value) : value;
    }),
  };
}

const baseline = [gearColumns.startingDistanceM, gearColumns.startingTimeS, gearColumns.baselineAt];

/**
 * Stores gear, but never its starting totals: those in the row stay, and new gear has none. Gear that was edited after
 * `knownEdit` stays unchanged.
 */
export function storingGear(gear: Gear, knownEdit = Number.MAX_SAFE_INTEGER): SqlStatement {
  const withoutStart = { ...gear, startingDistanceM: 0, startingTimeS: 0, baselineAt: 0 };
  const { sql, values } = storing('gear', gearColumns, withoutStart, baseline);
  return { sql: `${sql} WHERE gear.updated_at <= ?`, values: [...values, knownEdit] };
}

export const storingReminder = (reminder: GearReminder): SqlStatement =>
  storing('gear_reminder', reminderColumns, reminder);
