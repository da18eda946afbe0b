import type { PreparedStatement, Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm';
import type { SqlRow, SqlStatement, SqlValue } from './database.ts';

/** Runs a statement on an open SQLite database. */
export function runSql(db: SqliteDatabase, sql: string, values: readonly SqlValue[] = []): SqlRow[] {
  const rows: SqlRow[] = [];
  db.exec({
    sql,
    bind: values.length ? [...values] : undefined,
    rowMode: 'object',
    resultRows: rows as never[],
  });
  for (const row of rows) {
    for (const name in row) if (typeof row[name] === 'bigint') row[name] = Number(row[name]);
  }
  return rows;
}

/** Runs all statements in one transaction, or none of them. */
export function runSqlTogether(db: SqliteDatabase, statements: readonly SqlStatement[]): void {
  // Thousands of rows share the same few SQL texts.
  const prepared = new Map<string, PreparedStatement>();
  const finalize = () => {
    for (const statement of prepared.values()) statement.finalize();
    prepared.clear();
  };
  db.exec('BEGIN IMMEDIATE');
  try {
    for (const { sql, values = [] } of statements) {
      const statement = prepared.get(sql) ?? db.prepare(sql);
      prepared.set(sql, statement);
      if (values.length) statement.bind([...values]);
      while (statement.step());
      statement.reset(true);
    }
    finalize();
    db.exec('COMMIT');
  } catch (error) {
    finalize();
    rollBack(db);
    throw error;
  }
}

function rollBack(db: SqliteDatabase) {
  try {
    db.exec('ROLLBACK');
  } catch {
    // SQLite has already rolled back by itself, as it does when the disk is full.
  }
}
