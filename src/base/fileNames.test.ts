import { expect, test } from 'vitest';
import { fileStem, isFileName } from './fileNames.ts';

test.each([
  ['🚴‍♂️ Sunday', '🚴♂️ Sunday'],
  ['Col\u00ad 1/2: \u202bnord\u202c', 'Col 1_2_ nord'],
  ['two\r\nlines\u3000', 'two lines'],
  [' ~.hidden. ', 'hidden'],
  ['CON', 'CON_'],
  ['com1.part', 'com1_.part'],
  ['my con', 'my con'],
  ['Étape 東京 🏔', 'Étape 東京 🏔'],
  ['~ .\u200b', ''],
])('%j becomes %j as a file name', (name, stem) => {
  expect(fileStem(name)).toBe(stem);
  expect([isFileName(name), stem === '' || isFileName(`${stem}.gpx`)]).toEqual([name === stem, true]);
});
