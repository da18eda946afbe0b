import type { SqlStatement } from '../../phone/database.ts';
import { IN_LIST } from './inList.ts';
import { GPX_METRIC_COLUMNS, METRIC_VALUES } from './schema.ts';

/** Rows of one page of the activity list. */
export const ACTIVITY_PAGE = 30;

export interface ActivityPageQuery {
  /** Exactly this sport; all when empty. */
  type?: string;
  sortKey: string;
  desc: boolean;
  limit?: number;
  offset?: number;
}

const bothKnown = 'a.distance_m > 0 AND a.duration_s > 0';

/** What each sort key stands for. A cached 0 means that the file told no value. */
const sortExpressions = new Map<string, string>([
  ...GPX_METRIC_COLUMNS.map((name) => [name, `coalesce(m.${name}, 0)`] as const),
  ['uploaded', 'a.synced_at'],
  ['distance', 'a.distance_m'],
  ['duration', 'a.duration_s'],
  ['ascent', 'a.d_plus'],
  ['calories', 'coalesce(nullif(m.calories, 0), a.energy_kcal)'],
  [
    'pace',
    `coalesce(nullif(m.pace, 0), CASE WHEN ${bothKnown} THEN a.duration_s * 1000.0 / a.distance_m ELSE 0 END)`,
  ],
  [
    'avgSpeed',
    `coalesce(nullif(m.avgSpeed, 0), CASE WHEN ${bothKnown} THEN a.distance_m * 3600.0 / a.duration_s ELSE 0 END)`,
  ],
]);

/** Chooses the page's rows by their sort key alone, and only then reads them whole. */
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
