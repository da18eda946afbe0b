import type { Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm';

interface SchemaEntry {
  type: string;
  name: string;
  sql: string;
}

const KEY = 'salvaged row';

/** Copies everything still readable in a damaged database into an empty one, and returns the number of rows. */
export function salvage(damaged: SqliteDatabase, fresh: SqliteDatabase): number {
  const schema = readUntilDamage(damaged, 'SELECT type, name, sql FROM sqlite_master WHERE sql IS NOT NULL');
  const entries = schema as unknown as SchemaEntry[];
  const tables = entries.filter(({ type, name }) => type === 'table' && !name.startsWith('sqlite_'));
  let rows = 0;
  // The version says which updates the database has had. Without it, they would run again.
  attempt(() => fresh.exec(`PRAGMA user_version = ${damaged.selectValue('PRAGMA user_version')}`));
  fresh.exec('BEGIN');
  for (const { name, sql } of tables) {
    fresh.exec(sql);
    const table = `"${name.replaceAll('"', '""')}"`;
    const key = /without\s+rowid/i.test(sql) ? 'NULL' : 'rowid';
    const seen = new Set<unknown>();
    // Reads from both ends, because each direction stops at a damaged page.
    for (const order of ['', ' ORDER BY rowid DESC']) {
      for (const { [KEY]: id, ...row } of readUntilDamage(
        damaged,
        `SELECT ${key} AS "${KEY}", * FROM ${table}${order}`,
      )) {
        if (seen.has(id)) continue;
        if (id !== null) seen.add(id);
        rows += insert(fresh, table, Object.entries(row));
      }
    }
  }
  for (const { type, sql } of entries) if (type !== 'table') attempt(() => fresh.exec(sql));
  fresh.exec('COMMIT');
  return rows;
}

function insert(db: SqliteDatabase, table: string, fields: [string, unknown][]): number {
  const names = fields.map(([name]) => `"${name.replaceAll('"', '""')}"`).join(', ');
  const marks = fields.map(() => '?').join(', ');
  const before = db.changes(true);
  attempt(() =>
    db.exec({
      sql: `INSERT OR IGNORE INTO ${table} (${names}) VALUES (${marks})`,
      bind: fields.map(([, value]) => value) as never,
    }),
  );
  return db.changes(true) - before;
}

function readUntilDamage(db: SqliteDatabase, sql: string): Record<string, unknown>[] {
  const rows: Record<string, unknown>[] = [];
  attempt(() => db.exec({ sql, rowMode: 'object', callback: (row) => void rows.push(row) }));
  return rows;
}

function attempt(action: () => void) {
  try {
    action();
  } catch {
    // What can't be read or no longer fits is lost. What matters here is to save the rest.
  }
}
