import { getGearLedger } from '../../library/gear/activityGear.ts';
import { mirroredAthlete } from '../../library/gear/gearAccount.ts';
import { getAllGear } from '../../library/gear/gearStore.ts';
import { shownTotals } from '../../library/gear/gearUsage.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import type { Database, SqlRow, SqlValue } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { preference, textList, wholeNumber } from '../../phone/preferences.ts';
import { fieldTimes } from './fieldTimes.ts';
import type { Collection } from './gearCollection.ts';
import { agreeOnId } from './sharedIds.ts';

/** Exchanges gear and its reminders. Each record is a row, and two phones may have changed different parts of it. */

interface Table {
  name: 'gear' | 'gear_reminder';
  readFields: ReturnType<typeof fieldTimes>;
  /** Turns a record into a new row. */
  rowOf(id: string, record: Answer): SqlRow;
  recordsOf(rows: readonly SqlRow[]): Promise<({ uid: string } & Record<string, SqlValue>)[]>;
  /** Stores what applies even if the record isn't newer. */
  mergeInto?(db: Database, id: string, record: Answer): Promise<void>;
}

const orNull = (value: unknown): SqlValue => firstText(value) || null;
/**
 * The edit may come from a phone without intervals.icu, so our id from there stays. If two phones have sent the same
 * gear there, all phones keep the later id.
 */
function remoteIdOf(record: Answer, local: SqlRow | undefined): SqlValue {
  const [theirs, ours] = [firstText(record.remote_id), firstText(local?.remote_id)];
  const isTheirsLater = theirs.localeCompare(ours, 'en', { numeric: true }) > 0;
  return (isTheirsLater ? theirs : ours) || orNull(record.remote_id);
}
const isOn = (value: unknown): number => (numberOr0(value) === 0 ? 0 : 1);
const numbers = <Name extends string>(record: Answer, names: readonly Name[]) =>
  Object.fromEntries(names.map((name) => [name, numberOr0(record[name])])) as Record<Name, number>;

const LIMITS = ['distance_m', 'time_s', 'days', 'activities'] as const;

const gearTable: Table = {
  name: 'gear',
  readFields: fieldTimes('gear', [
    { columns: ['name'] },
    { columns: ['type'] },
    { columns: ['parent_id'] },
    { columns: ['retired'] },
    { columns: ['deleted'] },
    { columns: ['baseline_at', 'starting_distance_m', 'starting_time_s'], changedAt: 'baseline_at' },
  ]),
  rowOf: (id, record) => ({
    id,
    remote_id: orNull(record.remote_id),
    parent_id: orNull(record.parent_id),
    name: firstText(record.name),
    type: firstText(record.type) || 'Bike',
    retired: isOn(record.retired),
    deleted: isOn(record.deleted),
    ...numbers(record, [
      'distance_m',
      'time_s',
      'starting_distance_m',
      'starting_time_s',
      'baseline_at',
      'updated_at',
    ]),
  }),
  async recordsOf(rows) {
    const totals = shownTotals(await getAllGear(), await getGearLedger());
    return rows.map((row) => ({
      uid: String(row.id),
      id: row.id ?? '',
      remote_id: row.remote_id ?? '',
      parent_id: row.parent_id ?? '',
      name: row.name ?? '',
      type: row.type ?? 'Bike',
      component: row.parent_id ? 1 : 0,
      distance_m: totals.get(String(row.id))?.distanceM ?? 0,
      time_s: totals.get(String(row.id))?.timeS ?? 0,
      retired: isOn(row.retired),
      ...numbers(row, ['starting_distance_m', 'starting_time_s', 'baseline_at', 'updated_at']),
    }));
  },
  // If a server accepts only gear records, a phone without another source gets nothing but the totals, which include
  // everything credited so far. Once the phone credits activities itself, the totals would count them twice.
  async mergeInto(db, id, record) {
    await db.run(
      `UPDATE gear SET distance_m = max(distance_m, ?), time_s = max(time_s, ?) WHERE id = ? AND total_at IS NULL
        AND NOT EXISTS (SELECT 1 FROM activity_gear_multi WHERE gear_id = gear.id)`,
      [numberOr0(record.distance_m), numberOr0(record.time_s), id],
    );
  },
};

const reminderTable: Table = {
  name: 'gear_reminder',
  readFields: fieldTimes('gear_reminder', [
    { columns: ['gear_id'] },
    { columns: ['name', ...LIMITS] },
    { columns: ['last_reset', 'starting_distance_m', 'starting_time_s'], changedAt: 'last_reset' },
    { columns: ['snoozed_until'], isLater: true },
    { columns: ['deleted'] },
  ]),
  rowOf: (id, record) => ({
    id,
    remote_id: orNull(record.remote_id),
    gear_id: firstText(record.gear_id),
    name: firstText(record.name),
    ...numbers(record, [...LIMITS, 'starting_distance_m', 'starting_time_s', 'updated_at']),
    // 0 means "never". As a time, it would make every limit in days overdue.
    last_reset: numberOr0(record.last_reset) || null,
    snoozed_until: numberOr0(record.snoozed_until) || null,
    deleted: isOn(record.deleted),
  }),
  recordsOf: async (rows) =>
    rows.map((row) => ({
      uid: String(row.id),
      id: row.id ?? '',
      gear_id: row.gear_id ?? '',
      name: row.name ?? '',
      ...numbers(row, [...LIMITS, 'starting_distance_m', 'starting_time_s', 'last_reset', 'snoozed_until']),
      remote_id: row.remote_id ?? '',
      ...numbers(row, ['updated_at']),
    })),
};

const collectionOf = (table: Table, key: string): Collection => ({
  name: table.name,
  lastPull: preference(`talvor.sync.${key}LastPull`, wholeNumber, 0),
  reportedDeletions: preference(`talvor.sync.${key}ToldDeletions`, textList, []),
  receive: receiver(table),
  all: recordReader(table),
});

export const gear = collectionOf(gearTable, 'gear');
export const reminders = collectionOf(reminderTable, 'reminder');

function receiver({ name, readFields, rowOf, mergeInto }: Table): Collection['receive'] {
  return async (db, incoming, deleted = []) => {
    const fields = await readFields();
    const athlete = await mirroredAthlete.get();
    let written = 0;
    for (const reported of incoming) {
      // An id from another account of intervals.icu means nothing here.
      const isForeign = reported.athlete !== undefined && reported.athlete !== athlete;
      const record = isForeign ? { ...reported, remote_id: '' } : reported;
      const id = firstText(record.uid, record.id);
      if (!id) continue;
      if (!(await agreeOnId(db, name, id, record))) continue;
      const theirRow = rowOf(id, record);
      const [local] = await db.run(`SELECT * FROM ${name} WHERE id = ?`, [id]);
      if (!local) fields.begin(theirRow, record);
      const { row, accepted } = local
        ? fields.merge(local, theirRow, record)
        : { row: theirRow, accepted: [id] };
      if (local && !row.deleted) row.remote_id = remoteIdOf(record, local);
      // An edit older than our last exchange with intervals.icu would seem to come from there, and would be undone.
      const isEdit = accepted.some((field) => field === 'name' || field === 'retired');
      if (local && isEdit)
        row.updated_at = Math.max(numberOr0(row.updated_at), numberOr0(row.last_synced_at) + 1);
      // The times are stored first. A row without its time would look like an edit made today.
      if (accepted.length) await fields.keep();
      if (JSON.stringify(row) !== JSON.stringify(local)) await storeRow(db, name, row);
      if (accepted.length) written++;
      await mergeInto?.(db, id, record);
    }
    // Deletions come last: if gear has a new id, its record must still find the row with the old one.
    for (const id of deleted) {
      await db.run(`UPDATE ${name} SET deleted = 1, updated_at = ? WHERE id = ?`, [phone().clock.now(), id]);
    }
    await fields.keep();
    return written;
  };
}

function storeRow(db: Database, table: Table['name'], row: SqlRow): Promise<unknown> {
  const columns = Object.keys(row);
  return db.run(
    `INSERT INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})
      ON CONFLICT (id) DO UPDATE SET ${columns.map((column) => `${column} = excluded.${column}`).join(', ')}`,
    Object.values(row),
  );
}

function recordReader({ name, recordsOf, readFields }: Table): Collection['all'] {
  return async (db) => {
    const rows = (await db.run(`SELECT * FROM ${name}`)).filter((row) => row.id);
    const fields = await readFields();
    const athlete = await mirroredAthlete.get();
    const times = new Map(rows.map((row) => [String(row.id), fields.timesOf(row)]));
    const outgoing = (await recordsOf(rows.filter((row) => !row.deleted))).map((record) => ({
      ...record,
      changed_at: times.get(record.uid),
      athlete,
    }));
    await fields.keep();
    return { records: outgoing, deleted: rows.filter((row) => row.deleted).map((row) => String(row.id)) };
  };
}
