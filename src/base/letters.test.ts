import { expect, test } from 'vitest';
import { firstBytes, plainLatin } from './letters.ts';

test.each([
  ['Łódź – tour', 'Lódz - tour'],
  ['Évasion à Noël, Øystese', 'Évasion à Noël, Øystese'],
  ['E\u0301tape\u202f1', 'Étape 1'],
  ['Côte d’Azur “B”…', 'Côte d\'Azur "B"...'],
  ['Çeşme ığdır, Đakovo', 'Çesme igdir, Dakovo'],
  ['🚴 Gravel 🏔️', 'Gravel'],
  ['Київ 2', '???? 2'],
])('%s is written as %s where only Latin-1 is known', (text, plain) => expect(plainLatin(text)).toBe(plain));

test.each([
  ['🚴 Gravel', 3, ''],
  ['🚴 Gravel', 5, '🚴 '],
  ['Été', 4, 'Ét'],
])('%s in %i bytes is "%s"', (text, most, start) => expect(firstBytes(text, most)).toBe(start));
