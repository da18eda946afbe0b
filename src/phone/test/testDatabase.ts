/*
 * Opens databases by name in memory and runs their statements through the shared SQL functions,
 * after giving the fault set on the opener a chance to reject the call.
 */
import sqlite3InitModule, { type Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm';
import type { Database, OpenDatabase } from '../database.ts';
import { runSql, runSqlTogether } from '../sqlHandle.ts';
import { type Faulty, meetFault } from './faults.ts';

/**
 * Holds the promise, so that openings at the same time share one loading of SQLite.
 */
let sqlite: ReturnType<typeof sqlite3InitModule> | undefined;

/** Real SQLite in memory. Faults see the opening as "open" and every statement as "run". */
export function testDatabases(): OpenDatabase & Faulty {
  const open = new Map<string, SqliteDatabase>();
  const openDatabase = async (name: string): Promise<Database> => {
    meetFault(result, 'open', name);
    sqlite ??= sqlite3InitModule();
    const { oo1 } = await sqlite;
    // Opening a name again gives the same database with its rows.
    const db = open.get(name) ?? new oo1.DB(':memory:');
    open.set(name, db);
    return {
      async run<Row>(sql: string, values?: Parameters<Database['run']>[1]) {
        meetFault(result, 'run', sql);
        return runSql(db, sql, values) as Row[];
      },
      async all(statements) {
        // Faults are met before the transaction begins, so none interrupts it halfway.
        for (const { sql } of statements) meetFault(result, 'run', sql);
        runSqlTogether(db, statements);
      },
    };
  };
  const result: OpenDatabase & Faulty = Object.assign(openDatabase, { fail: false });
  return result;
}
