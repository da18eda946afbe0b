import { expect, test } from 'vitest';
import { importRoadbook, parseRoadbook } from './roadbook.ts';

const rows = (text: string) =>
  parseRoadbook(text).map(({ label, name, km, open, close }) => [label, name, km, open, close].join('|'));

test.each([
  ['a row of a table', 'C1 - VILLEFRANCHE   112,5   9:19   12:30', 'C1|VILLEFRANCHE|112.5|09:19|12:30'],
  ['only a closing time', 'CP 02 : Somewhere 200 8h30', 'C2|Somewhere|200||08:30'],
  ['a time among the figures', 'Contrôle 3 – X Y  300.25  10H05 14:00 18:00', 'C3|X Y|300.2|14:00|18:00'],
  ['a name over two lines', 'C5 - LA GRANDE-\nCROIX  150,2  14:00', 'C5|LA GRANDE-CROIX|150.2||14:00'],
  ['a minus sign', 'c7 \u2212 12:30', 'C7|12:30|30||12:30'],
  [
    'a departement behind the name',
    'CTRL 4 - SENS (89) 1 200,5 12:00 15:00',
    'C4|SENS (89)|200.5|12:00|15:00',
  ],
])('%s', (_, text, row) => expect(rows(text)).toEqual([row]));

test('a page of text gives its controls once, in order of the way', () => {
  const page = [
    'Brevet 600 — C3 is closed',
    'C2 - B  200  20:00\fC1 - A  100  12:00\u2028C2 - B  200  20:00',
    'C3 - no time here',
    'C4 - D  400  04:00',
    'C8 - Y 12345 13:00',
    '300  23:00',
  ].join('\r\n');
  expect(rows(page)).toEqual(['C1|A|100||12:00', 'C2|B|200||20:00', 'C4|D|400||04:00']);
});

test('a text without controls is refused', () => {
  expect(importRoadbook({})).toMatchObject({ error: 'no roadbook text or readable PDF provided' });
  expect(importRoadbook({ text: 'Bonne route !' })).toMatchObject({
    error: expect.stringContaining('no control rows found'),
  });
});
