import { getGearLedger } from '../../library/gear/activityGear.ts';
import { getAllGear } from '../../library/gear/gearStore.ts';
import { shownTotals } from '../../library/gear/gearUsage.ts';
import { getDb } from '../../library/store/libraryDatabase.ts';
import { type Answer, firstText, numberOr0, records } from '../../phone/answers.ts';
import type { Database, SqlRow, SqlValue } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { type Preference, preference, textList, wholeNumber } from '../../phone/preferences.ts';
import { exchangeGearUse } from './gearUseSync.ts';
import { pushRecords } from './pushRecords.ts';
import { agreeOnId } from './sharedIds.ts';
import { pullChanges } from './talvorAccount.ts';
import { nothingSynced, type TalvorSyncResult } from './talvorProtocol.ts';
import { getTalvorSyncCfg, type TalvorSyncCfg } from './talvorServer.ts';

/** How one table of the gear goes to the server and comes back. */
interface Collection {
  name: 'gear' | 'gear_reminder';
  lastPull: Preference<number>;
  /** Ids of what was deleted when we last told the server: it repeats them, though the user may have it back. */
  toldDeletions: Preference<string[]>;
  /** The whole row for a pulled record; `local` is the row that it replaces. */
  rowOf(id: string, record: Answer, local: SqlRow | undefined): SqlRow;
  recordsOf(rows: readonly SqlRow[]): Promise<({ uid: string } & Record<string, SqlValue>)[]>;
  /** What a record gives besides, whether it is newer or not. */
  mergeInto?(db: Database, id: string, record: Answer): Promise<void>;
}

const orNull = (value: unknown): SqlValue => (value === null || value === undefined ? null : String(value));
/**
 * The edit may come from a phone without intervals.icu: what we know of it there stays. Where two phones have sent
 * the same thing there, all hold on to the later one.
 */
function remoteIdOf(record: Answer, local: SqlRow | undefined): SqlValue {
  const [theirs, ours] = [firstText(record.remote_id), firstText(local?.remote_id)];
  const isTheirsLater = theirs.localeCompare(ours, 'en', { numeric: true }) > 0;
  return (isTheirsLater ? theirs : ours) || orNull(record.remote_id);
}
const isOn = (value: unknown): number => (numberOr0(value) === 0 ? 0 : 1);
const numbers = <Name extends string>(record: Answer, names: readonly Name[]) =>
  Object.fromEntries(names.map((name) => [name, numberOr0(record[name])])) as Record<Name, number>;

/**
 * An edit that comes late is still news to intervals.icu: older than our last exchange with it, it would pass
 * for what intervals.icu has told, and be undone.
 */
function editTimeOf(record: Answer, local: SqlRow | undefined): number {
  const editedAt = numberOr0(record.updated_at);
  const isNews =
    numberOr0(local?.last_synced_at) > 0 &&
    (local?.name !== firstText(record.name) || local?.retired !== isOn(record.retired));
  return isNews ? Math.max(editedAt, numberOr0(local?.last_synced_at) + 1) : editedAt;
}

const gear: Collection = {
  name: 'gear',
  lastPull: preference('talvor.sync.gearLastPull', wholeNumber, 0),
  toldDeletions: preference('talvor.sync.gearToldDeletions', textList, []),
  rowOf: (id, record, local) => ({
    id,
    remote_id: remoteIdOf(record, local),
    parent_id: firstText(record.parent_id) || null,
    name: firstText(record.name),
    type: firstText(record.type) || 'Bike',
    distance_m: local?.distance_m ?? numberOr0(record.distance_m),
    time_s: local?.time_s ?? numberOr0(record.time_s),
    total_at: local?.total_at ?? null,
    retired: isOn(record.retired),
    is_primary: local?.is_primary ?? 0,
    updated_at: editTimeOf(record, local),
    last_synced_at: local?.last_synced_at ?? 0,
    remote_snapshot: local?.remote_snapshot ?? '',
    deleted: isOn(record.deleted),
    ...numbers(record, ['starting_distance_m', 'starting_time_s', 'baseline_at']),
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
  // From a server that tells no more, a phone without another source learns the totals alone, which count all that has
  // been credited. Once it credits something itself, they would count it twice.
  async mergeInto(db, id, record) {
    await db.run(
      `UPDATE gear SET distance_m = max(distance_m, ?), time_s = max(time_s, ?) WHERE id = ? AND total_at IS NULL
        AND NOT EXISTS (SELECT 1 FROM activity_gear_multi WHERE gear_id = gear.id)`,
      [numberOr0(record.distance_m), numberOr0(record.time_s), id],
    );
  },
};

/** The server wants the token's header here even when there is none. */
const SEND_TOKEN = { alwaysSendToken: true };

const LIMITS = ['distance_m', 'time_s', 'days', 'activities'] as const;

const reminders: Collection = {
  name: 'gear_reminder',
  lastPull: preference('talvor.sync.reminderLastPull', wholeNumber, 0),
  toldDeletions: preference('talvor.sync.reminderToldDeletions', textList, []),
  rowOf: (id, record, local) => ({
    id,
    remote_id: remoteIdOf(record, local),
    gear_id: firstText(record.gear_id),
    name: firstText(record.name),
    ...numbers(record, LIMITS),
    percent_used: local?.percent_used ?? 0,
    snoozed_until: local?.snoozed_until ?? null,
    ...numbers(record, ['starting_distance_m', 'starting_time_s']),
    starting_activities: local?.starting_activities ?? 0,
    // 0 says "never": as a time it would make every day limit overdue.
    last_reset: numberOr0(record.last_reset) || null,
    updated_at: numberOr0(record.updated_at),
    deleted: isOn(record.deleted),
  }),
  recordsOf: async (rows) =>
    rows.map((row) => ({
      uid: String(row.id),
      id: row.id ?? '',
      gear_id: row.gear_id ?? '',
      name: row.name ?? '',
      ...numbers(row, [...LIMITS, 'starting_distance_m', 'starting_time_s', 'last_reset']),
      remote_id: row.remote_id ?? '',
      ...numbers(row, ['updated_at']),
    })),
};

/** Exchanges gear and its reminders with the user's server; the newer edit wins, ours on a tie. */
export async function runTalvorGearSync(): Promise<TalvorSyncResult> {
  const config = await getTalvorSyncCfg();
  if (!config) return nothingSynced();
  const db = await getDb();
  const pulled = await pull(db, config, gear);
  if (pulled === null) return nothingSynced();
  const pushed = await push(db, config, gear);
  if (pushed === null) return nothingSynced(pulled);
  await exchangeGearUse(db, config);
  await pull(db, config, reminders);
  await push(db, config, reminders);
  return { pulled, pushed, ok: true };
}

/** How many records were written, or null when the server gave no answer. */
async function pull(db: Database, config: TalvorSyncCfg, collection: Collection): Promise<number | null> {
  const { name, lastPull } = collection;
  const answer = await pullChanges(config, name, await lastPull.get(), SEND_TOKEN);
  if (!answer) return null;
  let written = 0;
  for (const record of records(answer.records)) {
    const id = firstText(record.uid, record.id);
    if (!id) continue;
    if (!(await agreeOnId(db, name, id, record))) continue;
    const [local] = await db.run(`SELECT * FROM ${name} WHERE id = ?`, [id]);
    if (local && numberOr0(local.updated_at) >= numberOr0(record.updated_at)) {
      const remoteId = remoteIdOf(record, local);
      if (remoteId && remoteId !== local.remote_id && !local.deleted) {
        await db.run(`UPDATE ${name} SET remote_id = ? WHERE id = ?`, [remoteId, id]);
      }
    } else {
      await replaceRow(db, name, collection.rowOf(id, record, local));
      written++;
    }
    await collection.mergeInto?.(db, id, record);
  }
  // Last: of gear that has changed its id, the record must find what is here under the old one.
  const told = new Set(await collection.toldDeletions.get());
  for (const id of Array.isArray(answer.deleted) ? answer.deleted : []) {
    if (!id || told.has(String(id))) continue;
    await db.run(`UPDATE ${name} SET deleted = 1, updated_at = ? WHERE id = ?`, [
      phone().clock.now(),
      String(id),
    ]);
  }
  const serverNow = numberOr0(answer.now);
  if (serverNow) await lastPull.set(serverNow);
  return written;
}

function replaceRow(db: Database, table: Collection['name'], row: SqlRow): Promise<unknown> {
  const columns = Object.keys(row);
  return db.run(
    `INSERT OR REPLACE INTO ${table} (${columns.join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
    Object.values(row),
  );
}

/** How many records were sent, or null when the server didn't take them. */
async function push(
  db: Database,
  config: TalvorSyncCfg,
  { name, recordsOf, toldDeletions }: Collection,
): Promise<number | null> {
  const rows = (await db.run(`SELECT * FROM ${name}`)).filter((row) => row.id);
  const outgoing = await recordsOf(rows.filter((row) => !row.deleted));
  const deleted = rows.filter((row) => row.deleted).map((row) => String(row.id));
  if (!(await pushRecords(config, name, outgoing, deleted, SEND_TOKEN))) return null;
  await toldDeletions.set(deleted);
  return outgoing.length;
}
