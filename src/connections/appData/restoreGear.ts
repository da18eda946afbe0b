import { addTo } from '../../base/lists.ts';
import { isNamesake, type NamedGear } from '../../library/gear/gearPlan.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import type { Database } from '../../phone/database.ts';
import { gearDefaults, gearUse } from '../talvor/gearUse.ts';
import { buildInsert, knownTable, runAll } from './bundleRows.ts';

type ReadRows = (table: string) => Promise<Answer[]>;

/**
 * Restores gear and its reminders. `isOtherAccount`: this phone mirrors its gear with another account of intervals.icu,
 * which doesn't know the bundle's gear. The returned `use` credits the activities, once they are restored.
 */
export async function restoreGear(db: Database, read: ReadRows, isOtherAccount: boolean) {
  const before = await countGear(db);
  const stripped = (row: Answer) =>
    isOtherAccount ? { ...row, remote_id: null, remote_snapshot: null, last_synced_at: null } : row;
  const rows = (await read('gear')).map(stripped);
  const gearIds = new Map([
    ...(await namesakesHere(db, rows)),
    ...(await idsHere(db, 'gear', rows, ({ remote_id }) => firstText(remote_id))),
  ]);
  const here = (id: unknown) => gearIds.get(firstText(id)) ?? id;
  const gear: Answer[] = rows.map((row) => ({ ...row, id: here(row.id), parent_id: here(row.parent_id) }));
  await insert(db, 'gear', gear, TOTALS);

  const reminders: Answer[] = (await read('gear_reminder')).map((row) => ({
    ...stripped(row),
    gear_id: here(row.gear_id),
  }));
  const reminderIds = await idsHere(
    db,
    'gear_reminder',
    reminders,
    ({ remote_id, gear_id }) => firstText(remote_id) && `${remote_id} ${gear_id}`,
  );
  await insert(
    db,
    'gear_reminder',
    reminders.map((row) => ({ ...row, id: reminderIds.get(firstText(row.id)) ?? row.id })),
  );
  return {
    /** New on this phone. */
    count: (await countGear(db)) - before,
    use: () => restoreUse(db, read, gear, here),
  };
}

/** These columns have a time of their own, which decides which phone's values are newer. */
const TOTALS = ['distance_m', 'time_s', 'total_at'];

/** Merges credits and default gear by the rules of phones that share a server. */
async function restoreUse(
  db: Database,
  read: ReadRows,
  gear: readonly Answer[],
  here: (id: unknown) => unknown,
): Promise<void> {
  const credits = new Map<unknown, Answer[]>();
  for (const { gear_id, activity_id, activity_date, ...credit } of await read('activity_gear_multi')) {
    addTo(credits, here(gear_id), { ...credit, id: activity_id, date: activity_date });
  }
  await gearUse.receive(
    db,
    gear.map((row) => ({ ...row, uid: row.id, activities: credits.get(row.id) })),
  );

  const edits = new Map(
    (await read('gear_assignment_edit')).map((row) => [row.activity_type, row.edited_at]),
  );
  const chosen = new Map<unknown, unknown[]>(Array.from(edits.keys(), (sport) => [sport, []]));
  for (const { activity_type, gear_id } of await read('gear_assignment_multi')) {
    addTo(chosen, activity_type, here(gear_id));
  }
  await gearDefaults.receive(
    db,
    Array.from(chosen, ([sport, ids]) => ({ uid: sport, gear: ids, updated_at: edits.get(sport) ?? 0 })),
  );
}

async function countGear(db: Database): Promise<number> {
  const [row] = await db.run<{ count: number }>('SELECT count(*) AS count FROM gear WHERE deleted = 0');
  return row?.count ?? 0;
}

/**
 * Maps the bundle's ids to ours: two phones with the same intervals.icu account may use different ids for one thing.
 */
async function idsHere(
  db: Database,
  table: string,
  rows: readonly Answer[],
  keyOf: (row: Answer) => string,
): Promise<ReadonlyMap<string, string>> {
  const own = await db.run<Answer>(`SELECT * FROM ${table} WHERE deleted = 0`);
  const ids = new Map(own.map((row) => [keyOf(row), firstText(row.id)]));
  ids.delete('');
  const isGone = (row: Answer) => numberOr0(row.deleted) !== 0;
  return new Map(
    rows.flatMap((row) => {
      const id = isGone(row) ? undefined : ids.get(keyOf(row));
      return id ? [[firstText(row.id), id] as const] : [];
    }),
  );
}

/**
 * Maps the bundle's ids to ours for gear that only one of the phones has linked to the training log. The name shows
 * that it is the same gear, as it does when gear is exchanged with the log.
 */
async function namesakesHere(db: Database, rows: readonly Answer[]): Promise<ReadonlyMap<string, string>> {
  const all = await db.run<Answer>('SELECT * FROM gear WHERE deleted = 0');
  const theirIds = new Set(rows.map(({ id }) => id));
  const free = new Set(all.filter(({ id }) => !theirIds.has(id)));
  const ourIds = new Set(all.map(({ id }) => id));
  const named = ({ name, type, parent_id }: Answer, among: readonly Answer[]): NamedGear => ({
    name,
    type: firstText(type),
    ownerName: among.find(({ id }) => id === parent_id)?.name ?? null,
  });
  return new Map(
    rows.flatMap((row) => {
      if (ourIds.has(row.id) || numberOr0(row.deleted)) return [];
      const twin = [...free].find(
        (own) => !own.remote_id !== !row.remote_id && isNamesake(named(own, all), named(row, rows)),
      );
      if (!twin) return [];
      free.delete(twin);
      return [[firstText(row.id), firstText(twin.id)] as const];
    }),
  );
}

async function insert(
  db: Database,
  name: string,
  rows: readonly Answer[],
  keptColumns?: readonly string[],
): Promise<void> {
  const table = await knownTable(db, name);
  if (!table) return;
  await runAll(
    db,
    rows.flatMap((row) => buildInsert(table, row, keptColumns) ?? []),
  );
}
