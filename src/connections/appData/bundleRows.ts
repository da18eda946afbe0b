import { activityFileStem } from '../../library/files/activityFiles.ts';
import type { SqlRow, SqlStatement, SqlValue } from '../../phone/database.ts';

/** How a database's rows come out of a bundle, which may be anybody's file. */

/** Names that can stand in a statement as they are. */
export const isSafeIdent = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z_][A-Za-z0-9_]*$/.test(value);

/** None when a name isn't safe. Values go in beside the statement, never inside. */
export function buildInsert(table: string, row: Record<string, unknown>): SqlStatement | null {
  const columns = Object.keys(row);
  if (!isSafeIdent(table) || !columns.length || !columns.every(isSafeIdent)) return null;
  return {
    sql: `INSERT OR REPLACE INTO "${table}" (${columns.map((name) => `"${name}"`).join(', ')}) VALUES (${columns.map(() => '?').join(', ')})`,
    values: Object.values(row).map(bound),
  };
}

const bound = (value: unknown): SqlValue =>
  typeof value === 'object' && value !== null ? JSON.stringify(value) : (value as SqlValue);

/** Points an activity at this phone's folder, whatever folder its file lay in, and at nothing outside of it. */
export function rewriteActivityPath(row: SqlRow, folder: string): SqlRow {
  const { id, gpx_path: path } = row;
  if (typeof id !== 'string' || path === undefined) return row;
  if (typeof path !== 'string' || !path) return { ...row, gpx_path: '' };
  const name = path.slice(path.lastIndexOf('/') + 1);
  const isFileName = name !== '' && name !== '.' && name !== '..' && !name.includes('\\');
  return { ...row, gpx_path: `${folder}/${isFileName ? name : `${activityFileStem(id)}.gpx`}` };
}
