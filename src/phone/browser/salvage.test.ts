/*
 * Runs `salvage` on an undamaged in-memory database to check the row count and the copied version.
 */
import sqlite3InitModule from '@sqlite.org/sqlite-wasm';
import { expect, test } from 'vitest';
import { salvage } from './salvage.ts';

test('a salvaged database keeps its version', async () => {
  const { oo1 } = await sqlite3InitModule();
  const [old, fresh] = [new oo1.DB(':memory:'), new oo1.DB(':memory:')];
  old.exec(
    "PRAGMA user_version = 7; CREATE TABLE gear (id TEXT PRIMARY KEY); INSERT INTO gear VALUES ('bike')",
  );
  // Both reading directions find the row, but its rowid counts only once.
  expect(salvage(old, fresh)).toBe(1);
  expect(fresh.selectValue('PRAGMA user_version')).toBe(7);
});
