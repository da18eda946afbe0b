import { activityFileStem } from '../../library/files/activityFiles.ts';
import type { Answer } from '../../phone/answers.ts';
import type { Database, SqlStatement, SqlValue } from '../../phone/database.ts';

/** How a database's rows come out of a bundle, which may be anybody's file. */

/** Whether a name can stand in a statement as it is. */
export const isSafeIdent = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z_][A-Za-z0-9_]*$/.test(value);

/** The database's own tables, and that of the platform, are none of ours. */
export const isBundledTable = (name: string): boolean =>
  isSafeIdent(name) && !/^(sqlite_|android_metadata$)/i.test(name);

/** A table of this phone's database, which may know less or more than the one that the bundle comes from. */
export interface KnownTable {
  name: string;
  /** Their types. */
  columns: ReadonlyMap<string, string>;
}

/** None for a table that this phone lacks. */
export async function knownTable(db: Database, name: string): Promise<KnownTable | null> {
  const columns = await db.run<{ name: string; type: string }>(
    'SELECT name, type FROM pragma_table_info(?)',
    [name],
  );
  return columns.length && isBundledTable(name)
    ? { name, columns: new Map(columns.map((column) => [column.name, column.type])) }
    : null;
}

/** Further from zero than any time that a calendar could show. */
const OUT_OF_REACH = 1e15;

/** What the table can take of a row. A text where a number belongs, say, would trouble each screen that shows it. */
export function fitting({ columns }: KnownTable, row: Answer): Answer {
  const fields = Object.entries(row).flatMap(([name, value]): [string, SqlValue][] => {
    const type = columns.get(name);
    if (type === undefined || value === null) return [];
    if (type === 'TEXT') return [[name, typeof value === 'object' ? JSON.stringify(value) : String(value)]];
    const number = typeof value === 'boolean' ? Number(value) : value;
    return typeof number === 'number' && Math.abs(number) < OUT_OF_REACH ? [[name, number]] : [];
  });
  return Object.fromEntries(fields);
}

/**
 * Adds the row, or puts it in the place of an older one, of which `stays` names the columns that it keeps. Nothing is
 * deleted that this phone has. None for a row without anything that the table knows.
 */
export function buildInsert(
  { name: table, columns }: KnownTable,
  row: Answer,
  stays: readonly string[] = [],
): SqlStatement | null {
  const names = Object.keys(row).filter((name) => columns.has(name) && row[name] !== null);
  if (!names.length) return null;
  const changed = names
    .filter((name) => name !== 'id' && !stays.includes(name))
    .map((name) => `"${name}" = excluded."${name}"`);
  const isNews = `excluded.updated_at > "${table}".updated_at${columns.has('deleted') ? ' AND excluded.deleted = 0' : ''}`;
  const isDated = names.includes('id') && names.includes('updated_at');
  return {
    sql: `INSERT INTO "${table}" (${names.map((name) => `"${name}"`).join(', ')})
      VALUES (${names.map(() => '?').join(', ')}) ON CONFLICT ${isDated ? `(id) DO UPDATE SET ${changed.join(', ')} WHERE ${isNews}` : 'DO NOTHING'}`,
    values: names.map((name) => row[name] as SqlValue),
  };
}

/** Points an activity at this phone's folder, whatever folder its file lay in, and at nothing outside of it. */
export function rewriteActivityPath(row: Answer, folder: string): Answer {
  const { id, gpx_path: path } = row;
  if (typeof id !== 'string' || path === undefined) return row;
  if (typeof path !== 'string' || !path) return { ...row, gpx_path: '' };
  const name = path.slice(path.lastIndexOf('/') + 1);
  const isFileName = name !== '' && name !== '.' && name !== '..' && !name.includes('\\');
  return { ...row, gpx_path: `${folder}/${isFileName ? name : `${activityFileStem(id)}.gpx`}` };
}

/**
 * Many rows at once take a hundredth of the time. Where one of them fails, each goes alone: a row that this database
 * doesn't take is left out, but where it takes none there is another trouble.
 */
export async function runAll(db: Database, statements: readonly SqlStatement[]): Promise<void> {
  if (!statements.length) return;
  await db.all(statements).catch(async (error) => {
    const runs = statements.map(({ sql, values }) => db.run(sql, values));
    const ends = await Promise.allSettled(runs);
    if (ends.every(({ status }) => status === 'rejected')) throw error;
  });
}
