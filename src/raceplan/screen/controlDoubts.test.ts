import { expect, test } from 'vitest';
import { freshAnswers } from './answers.ts';
import { controlDoubts } from './controlDoubts.ts';

type Row = [km: string, opens: string, closes: string];

/** The doubts at the controls of a 300 km brevet that starts at six. */
const doubts = (rows: Row[], routeKm: number | null = 302) =>
  controlDoubts(
    {
      ...freshAnswers(0),
      startDate: '2026-06-20',
      startTime: '06:00',
      controls: rows.map(([km, opens, hours], i) => ({ label: `C${i + 1}`, km, opens, hours })),
    },
    routeKm,
  ).map((doubt) => doubt?.text ?? null);

const first: Row = ['100', '08:56', '12:40'];
const second: Row = ['200', '11:53', '19:20'];
const finish: Row = ['302', '15:00', '02:00'];

test.each<[string, Row[], (string | null)[]]>([
  ['a sound roadbook', [first, second, finish], [null, null, null]],
  ['controls without limits', [['100', '', ''], second], [null, null]],
  [
    'slower limits than a brevet’s',
    [
      ['150', '', '18:30'],
      ['302', '', '07:00'],
    ],
    [null, null],
  ],
  ['no distance', [['', '08:56', '12:40'], finish], ['Left out until it has a distance', null]],
  [
    'times that couldn’t be read',
    [['100', '', '?'], finish],
    ["The roadbook's times couldn't be read here: type them in", null],
  ],
  [
    'a limit of the next morning',
    [['100', '08:56', '07:40'], finish],
    ['25h\u00a040m for 100 km: is the closing time right?', null],
  ],
  [
    'opening and closing times swapped',
    [['100', '12:40', '08:56'], finish],
    ['26h\u00a056m for 100 km: is the closing time right?', null],
  ],
  [
    'a limit that may be meant for the next day',
    [['302', '', '19:00']],
    ['Closes 13h after the start? If it’s a day later, type 37:00'],
  ],
  ['the same in hours since the start', [['302', '', '37:00']], [null]],
  [
    'another route',
    [first, second, ['402', '18:00', '08:48']],
    [null, null, 'Beyond the end of the route, km 302'],
  ],
  [
    'no finish',
    [first, second, ['290', '14:40', '01:20']],
    [null, null, 'The route goes on to km 302: is the finish missing?'],
  ],
])('%s', (_, rows, expected) => expect(doubts(rows)).toEqual(expected));

test('without a route, only the limits themselves are checked', () => {
  expect(doubts([first, second, ['402', '18:00', '08:48']], null)).toEqual([null, null, null]);
});
