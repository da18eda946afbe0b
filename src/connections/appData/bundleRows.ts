import { activityFileStem } from '../../library/files/activityFiles.ts';
import type { Answer } from '../../phone/answers.ts';
import type { Database, SqlStatement, SqlValue } from '../../phone/database.ts';

/** Turns a bundle's rows into rows for the database. A bundle may be anybody's file, so its content isn't trusted. */

/** Whether a name is safe to use in an SQL statement. */
export const isSafeIdent = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z_][A-Za-z0-9_]*$/.test(value);

/** False for the internal tables of SQLite and Android. */
export const isBundledTable = (name: string): boolean =>
  isSafeIdent(name) && !/^(sqlite_|android_metadata$)/i.test(name);

/** A table of this phone's database. It may have other columns than the table in the bundle. */
export interface KnownTable {
  name: string;
  /** Types by name. */
  columns: ReadonlyMap<string, string>;
}

/** Null for a table that this phone lacks. */
export async function knownTable(db: Database, name: string): Promise<KnownTable | null> {
  const columns = await db.run<{ name: string; type: string }>(
    'SELECT name, type FROM pragma_table_info(?)',
    [name],
  );
  return columns.length && isBundledTable(name)
    ? { name, columns: new Map(columns.map((column) => [column.name, column.type])) }
    : null;
}

/** Larger than any time in milliseconds that a calendar could show. */
const NUMBER_LIMIT = 1e15;

/**
 * Returns the fields of a row that fit the table. A text in place of a number would break every screen that shows it.
 */
export function fitting({ columns }: KnownTable, row: Answer): Answer {
  const fields = Object.entries(row).flatMap(([name, value]): [string, SqlValue][] => {
    const type = columns.get(name);
    if (type === undefined || value === null) return [];
    if (type === 'TEXT') return [[name, typeof value === 'object' ? JSON.stringify(value) : String(value)]];
    const number = typeof value === 'boolean' ? Number(value) : value;
    return typeof number === 'number' && Math.abs(number) < NUMBER_LIMIT ? [[name, number]] : [];
  });
  return Object.fromEntries(fields);
}

/**
 * Adds the row, or replaces an older one except in the columns that `keptColumns` names. Never deletes anything from
 * this phone. Null if the row has no value for any column of the table.
 */
export function buildInsert(
  { name: table, columns }: KnownTable,
  row: Answer,
  keptColumns: readonly string[] = [],
): SqlStatement | null {
  const names = Object.keys(row).filter((name) => columns.has(name) && row[name] !== null);
  if (!names.length) return null;
  const changed = names
    .filter((name) => name !== 'id' && !keptColumns.includes(name))
    .map((name) => `"${name}" = excluded."${name}"`);
  const isNewer = `excluded.updated_at > "${table}".updated_at${columns.has('deleted') ? ' AND excluded.deleted = 0' : ''}`;
  const isDated = names.includes('id') && names.includes('updated_at');
  return {
    sql: `INSERT INTO "${table}" (${names.map((name) => `"${name}"`).join(', ')})
      VALUES (${names.map(() => '?').join(', ')}) ON CONFLICT ${isDated ? `(id) DO UPDATE SET ${changed.join(', ')} WHERE ${isNewer}` : 'DO NOTHING'}`,
    values: names.map((name) => row[name] as SqlValue),
  };
}

/** Makes an activity's path point into this phone's folder, wherever its file was before, and never outside it. */
export function rewriteActivityPath(row: Answer, folder: string): Answer {
  const { id, gpx_path: path } = row;
  if (typeof id !== 'string' || path === undefined) return row;
  if (typeof path !== 'string' || !path) return { ...row, gpx_path: '' };
  const name = path.slice(path.lastIndexOf('/') + 1);
  const isFileName = name !== '' && name !== '.' && name !== '..' && !name.includes('\\');
  return { ...row, gpx_path: `${folder}/${isFileName ? name : `${activityFileStem(id)}.gpx`}` };
}

/**
 * Runs all statements at once, which takes a hundredth of the time. If one fails, they run one by one, and rows that
 * this database refuses are left out. If it refuses all of them, something else is wrong, and the error is thrown.
 */
export async function runAll(db: Database, statements: readonly SqlStatement[]): Promise<void> {
  if (!statements.length) return;
  await db.all(statements).catch(async (error) => {
    const runs = statements.map(({ sql, values }) => db.run(sql, values));
    const ends = await Promise.allSettled(runs);
    if (ends.every(({ status }) => status === 'rejected')) throw error;
  });
}
