/*
 * Checks three stores of the test phone where data could be lost or half written: the SQL
 * database, the files and the preferences. Each test installs a phone of its own first, which the
 * preferences then find through the shared `phone()`. The tests cause a failure and then use the
 * same store again.
 */
import { expect, test } from 'vitest';
import { preference, textList } from './preferences.ts';
import { installTestPhone } from './test/testPhone.ts';

test('a failed transaction leaves no row, and the database stays usable', async () => {
  const db = await installTestPhone().openDatabase('a.db');
  await db.run('CREATE TABLE t (id TEXT PRIMARY KEY, n INTEGER)');
  const insert = 'INSERT INTO t VALUES (?, ?)';
  // The second row repeats the primary key "a", so the first insert has already succeeded when the
  // transaction fails.
  const twice = db.all([
    { sql: insert, values: ['a', 1.5] },
    { sql: insert, values: ['a', 2] },
  ]);
  await expect(twice).rejects.toThrow(/UNIQUE/);
  expect(await db.run('SELECT * FROM t')).toEqual([]);
  await db.all([
    { sql: insert, values: ['a', 1.5] },
    { sql: insert, values: ['b', 9007199254740991] },
    { sql: insert, values: ['c', null] },
  ]);
  expect(await db.run('SELECT n FROM t WHERE id <> ? ORDER BY id', ['a'])).toEqual([
    { n: 9007199254740991 },
    { n: null },
  ]);
});

test('folders are moved and removed as a whole, a part may extend past the end, and no file is overwritten by a move', async () => {
  const { files } = installTestPhone();
  const at = (name: string) => `${files.documents}/${name}`;
  await files.writeText(at('a/100%.gpx'), 'é!');
  await files.writeText(at('a/sub/b'), 'b');
  // The length comes before the start: "é!" is stored as c3 a9 21, and up to 20 bytes from
  // position 1 are a9 21.
  expect(await files.readPart(at('a/100%.gpx'), 20, 1)).toEqual(new Uint8Array([0xa9, 0x21]));
  await files.move(at('a'), at('c'));
  await expect(files.move(at('c/sub/b'), at('c/100%.gpx'))).rejects.toThrow();
  expect((await files.list(at('c'))).map(({ name }) => name).sort()).toEqual(['100%.gpx', 'sub']);
  await files.remove(at('c'));
  await expect(files.readText(at('c/sub/b'))).rejects.toThrow();
  await expect(files.remove(at('c'))).rejects.toThrow();
});

test('simultaneous changes to a stored list all count, and an unreadable list is kept as a copy', async () => {
  const { preferences } = installTestPhone();
  const names = preference('names', textList, []);
  const add = (name: string) => names.change((list) => [...list, name]);
  // Two separate objects for one key share its queue. Without it, both could read the empty list,
  // and the later write would erase the other name.
  await Promise.all([add('a'), preference('names', textList, []).change((list) => [...list, 'b'])]);
  expect(await names.get()).toEqual(['a', 'b']);

  preferences.fail = (operation) => operation === 'getItem';
  expect(await names.get()).toEqual([]);
  // `get` hides the failed read behind the default, but a change built on that default would
  // overwrite "a" and "b".
  await expect(add('c')).rejects.toThrow();
  preferences.fail = false;
  expect(await add('d')).toEqual(['a', 'b', 'd']);

  await preferences.setItem('names', '["a","b');
  await add('e');
  expect(await names.get()).toEqual(['e']);
  expect(await preferences.getItem('names.damaged')).toBe('["a","b');
});
