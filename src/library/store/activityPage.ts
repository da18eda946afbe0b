import type { SqlStatement } from '../../phone/database.ts';
import { IN_LIST } from './inList.ts';
import { ALL_METRICS } from './metrics.ts';
import { METRIC_VALUES } from './schema.ts';

/** Rows per page of the activity list. */
export const ACTIVITY_PAGE = 30;

export interface ActivityPageQuery {
  /** Exactly this sport; every sport if empty. */
  type?: string;
  sortKey: string;
  desc: boolean;
  limit?: number;
  offset?: number;
}

/** The SQL value of each sort key. A stored 0 means that the file has no value. */
const sortExpressions = new Map([
  ['uploaded', 'a.synced_at'],
  ...ALL_METRICS.map(({ key, isInFile, inRow = 0 }): [string, string] => [
    key,
    isInFile ? `coalesce(nullif(m.${key}, 0), ${inRow}, 0)` : `${inRow}`,
  ]),
]);

/** Selects the page's rows by their sort key alone, and only then reads them completely. */
export function pageStatement({ type, sortKey, desc, limit, offset }: ActivityPageQuery): SqlStatement {
  const key = sortExpressions.get(sortKey);
  const direction = desc ? 'DESC' : 'ASC';
  const byDate = `a.start_ms ${direction}, a.synced_at ${direction}, a.id`;
  const order = key ? `sort_key ${direction}, ${byDate}` : byDate;
  const metrics = `LEFT JOIN activity_metrics m INDEXED BY ${METRIC_VALUES} ON m.id = a.id`;
  return {
    sql: `WITH page AS MATERIALIZED (
        SELECT a.rowid AS activity, ${key ?? 'NULL'} AS sort_key FROM activities a ${key?.includes('m.') ? metrics : ''}
        WHERE ${IN_LIST} ${type ? 'AND a.activity_type = ?' : ''} ORDER BY ${order} LIMIT ? OFFSET ?
      )
      SELECT a.*, m.json AS metrics_json, m.synced_at AS metrics_synced_at
      FROM page CROSS JOIN activities a ON a.rowid = page.activity
      LEFT JOIN activity_metrics m ON m.id = a.id ORDER BY ${order}`,
    values: [...(type ? [type] : []), limit ?? ACTIVITY_PAGE, offset ?? 0],
  };
}
