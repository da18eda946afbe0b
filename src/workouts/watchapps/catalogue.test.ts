/*
 * Runs the catalogue functions and the app zone against a simulated phone, whose file dialog hands
 * out the index to import. Tests that import install their phone first, because the native module,
 * the files and the kept entries all belong to it. The usual path is import, invalidate, read the
 * entries, then fetch a program by the offset and length in its entry.
 */
import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { catalogModule } from '../../virtual/catalog/catalogModule.ts';
import { catalogueText, makeCatalogue } from '../../virtual/catalog/makeCatalogue.ts';
import { readRule } from '../../virtual/watch/ruleProgram.ts';
import { createAppZone } from './appZone.ts';
import {
  copyText,
  getBinary,
  getEntries,
  hasCatalog,
  importCatalog,
  invalidateEntries,
  isCatalogAvailable,
  pickFile,
} from './catalogue.ts';
import { searchApps } from './catalogueIndex.ts';

const withModule = () => installTestPhone({ native: { AmbitCatalog: catalogModule } });

test('an imported catalogue provides its apps and their individual programs', async () => {
  const phone = withModule();
  expect(await hasCatalog()).toBe(false);
  phone.fileDialogs.give('index.json', catalogueText(60));
  expect(await importCatalog()).toEqual({ count: 60 });
  expect(await hasCatalog()).toBe(true);

  let reads = 0;
  // This hook only counts. `!++reads` is false from the first read on, so no read fails.
  phone.files.fail = (operation) => operation === 'readBytes' && !++reads;
  // The second call starts before the first has finished. They share one read because the promise
  // itself is kept, not its result.
  const [entries] = await Promise.all([getEntries(), getEntries()]);
  expect([entries.length, reads]).toEqual([60, 1]);
  const [first] = makeCatalogue(60);
  expect(entries[0]).toMatchObject({ name: first!.name, ruleId: first!.ruleId });
  const last = entries.at(-1)!;
  expect(readRule(await getBinary(last))?.ruleId).toBe(last.ruleId);
  await expect(getBinary({ ...last, binaryLength: last.binaryLength + 1 })).rejects.toThrow('not in the cat');
  // A length of 0 would equal the length of an empty read, so `getBinary` has to refuse it
  // separately.
  await expect(getBinary({ ...last, binaryLength: 0 })).rejects.toThrow('not in the cat');

  phone.fileDialogs.give('index.json', catalogueText(5));
  await importCatalog();
  // An import alone leaves the kept entries in place, so the very same array comes back until
  // `invalidateEntries` is called.
  expect(await getEntries()).toBe(entries);
  invalidateEntries();
  expect(await getEntries()).toHaveLength(5);
});

test('an app with a damaged program can’t be installed, and doesn’t affect the others', async () => {
  const phone = withModule();
  const [first, ...others] = makeCatalogue(3);
  // These values aren't bytes. The import still counts and lists the app, and only fetching its
  // program fails.
  const entries = [{ ...first, binary: ['a', null, 999] }, ...others];
  phone.fileDialogs.give('index.json', JSON.stringify({ entries }));
  expect(await importCatalog()).toEqual({ count: 3 });
  const [damaged, sound] = await getEntries();
  await expect(getBinary(damaged!)).rejects.toThrow('not in the cat');
  expect(readRule(await getBinary(sound!))?.ruleId).toBe(sound!.ruleId);
});

test('a cancelled import and an unrelated file change nothing', async () => {
  const phone = withModule();
  await expect(importCatalog()).rejects.toMatchObject({ message: 'CANCELLED', code: 'CANCELLED' });
  phone.fileDialogs.give('photo.jpg', Uint8Array.of(255, 216));
  await expect(importCatalog()).rejects.toThrow('isn’t a catalogue');
  // This failed read must not be kept. Otherwise the last lines would get the same rejection
  // again, because nothing here calls `invalidateEntries`.
  await expect(getEntries()).rejects.toThrow();
  phone.fileDialogs.give('index.json', catalogueText(3));
  await importCatalog();
  expect(await getEntries()).toHaveLength(3);
});

test('after an interrupted import, the old apps aren’t offered with the new programs', async () => {
  const phone = withModule();
  phone.fileDialogs.give('index.json', catalogueText(3));
  const zone = createAppZone();
  expect(await zone.importOwn()).toBe(3);
  phone.fileDialogs.give('photo.jpg', Uint8Array.of(255, 216));
  expect(await zone.importOwn()).toBeNull();
  // The unrelated file was refused before it replaced anything, so reading the catalogue again
  // finds the three old apps.
  expect(zone.get().apps).toHaveLength(3);

  phone.fileDialogs.give('index.json', catalogueText(5));
  // Only the write of the index fails, which breaks the import off partway. The list must then
  // become null, because the offsets of the old entries may point into other programs.
  phone.files.fail = (operation, path) => operation === 'writeBytes' && path.endsWith('index.json');
  expect(await zone.importOwn()).toBeNull();
  expect(zone.get()).toMatchObject({ apps: null, error: expect.stringContaining('failed') });
});

test('without the module, there are no apps and all actions fail', async () => {
  installTestPhone();
  expect([isCatalogAvailable(), await hasCatalog(), await getEntries(), await copyText('x')]).toEqual([
    ...[false, false, [], false],
  ]);
  await expect(importCatalog()).rejects.toThrow('native-missing');
  await expect(pickFile()).rejects.toThrow('native-missing');
});

test('a search covers names and descriptions', () => {
  const entry = { activityId: 1, binaryOffset: 0, binaryLength: 1 };
  const apps = [
    { ...entry, ruleId: 1, name: 'Zone 2', description: 'Keeps your HR low' },
    { ...entry, ruleId: 2, name: 'Tides', description: '' },
  ];
  // The first text is trimmed and matches the "HR" of a description, the second matches the start
  // of a name, and a blank text keeps all apps.
  expect([' hr', 'tid', '  '].map((text) => searchApps(apps, text).map(({ ruleId }) => ruleId))).toEqual([
    ...[[1], [2], [1, 2]],
  ]);
});
