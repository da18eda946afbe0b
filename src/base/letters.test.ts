import { expect, test } from 'vitest';
import { firstBytes, plainLatin, shortName } from './letters.ts';

const firstBytesTrimmed = (text: string, most: number) => firstBytes(text, most).trim();

test.each([
  ['Łódź – tour', 'Lódz - tour'],
  ['Évasion à Noël, Øystese', 'Évasion à Noël, Øystese'],
  ['E\u0301tape\u202f1', 'Étape 1'],
  ['Côte d’Azur “B”…', 'Côte d\'Azur "B"...'],
  ['Çeşme ığdır, Đakovo', 'Çesme igdir, Dakovo'],
  ['🚴 Gravel 🏔️', 'Gravel'],
  ['Київ, Γύρος της Κρήτης', 'Kiiv, Gyros tis Kritis'],
  ['東京 2', '?? 2'],
])('%s is written as %s for devices that know only Latin-1', (text, plain) =>
  expect(plainLatin(text)).toBe(plain),
);

test.each([
  ['🚴 Gravel', 3, ''],
  ['🚴 Gravel', 5, '🚴 '],
  ['Été', 4, 'Ét'],
])('%s in %i bytes is "%s"', (text, most, start) => expect(firstBytes(text, most)).toBe(start));

test.each([
  ['Tour du Mont Blanc - étape 12', '', 'Tour du Mont 12'],
  ['Tour du Mont Blanc', '', 'Tour du Mont Bl'],
  ['Loop 2', ' (2)', 'Loop 2 (2)'],
  ['Ridge above the river', ' (2)', 'Ridge above (2)'],
  ['Sunday 2026-05-01T08:30', '', 'Sunday 2026-05-'],
  ['Tour 第十二赛段12', '', 'Tour 第十二'],
])('%s%s fits into 15 letters as %s', (name, ending, short) =>
  expect(shortName(name, 15, firstBytesTrimmed, ending)).toBe(short),
);
