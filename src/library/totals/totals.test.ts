import { describe, expect, test, vi } from 'vitest';
import type { ActivityRow } from '../store/activityStore.ts';
import { distanceLines, energyLines, hoursLines } from './tangibleSums.ts';
import { byYear, defaultFeatured, yearTotals } from './yearTotals.ts';

const CAR = 'A car would have emitted about';

describe('comparisons', () => {
  test.each<[number, string[]]>([
    [
      42195,
      [
        'That is 8% of the length of Portugal.',
        'That is 1.0 marathons.',
        `${CAR} 5 kg of CO₂ over that distance. You emitted none.`,
      ],
    ],
    [
      8_000_000,
      [
        'That is 2.1% of the way to the Moon.',
        'That is 14.3 times the length of Portugal.',
        'The Camino to Santiago is 780 km: you have done 10.3 times that.',
        'That is 189.6 marathons.',
        `${CAR} 960 kg of CO₂ over that distance. You emitted none.`,
        'The average car does 10,000 km a year. You did 80% of that under your own power.',
      ],
    ],
  ])('%d metres', (metres, lines) => expect(distanceLines(metres)).toEqual(lines));

  test.each([
    [distanceLines(561_000)[0], 'That is 1.0 times the length of Portugal.'],
    [distanceLines(560_999)[0], 'That is 100% of the length of Portugal.'],
    [distanceLines(768_800_000)[0], 'That is the way to the Moon and back, 1.0 times over.'],
    [distanceLines(576_600_000)[0], 'That is 1.5 times the way to the Moon.'],
    [energyLines(23_000)[1], 'Or 6,571 gummy bears, if you would rather.'],
    [hoursLines(8)[2], 'Or 1 working day, well spent.'],
    [hoursLines(7.5)[2], undefined],
    [distanceLines(50_000, 'sport')[0], 'That is 1.2 marathons.'],
    [distanceLines(20_000, 'indoors')[0], undefined],
  ])('%s', (line, expected) => expect(line).toBe(expected));

  test.each([
    [distanceLines(900), []],
    [distanceLines(3000), ['That is 1% of the length of Portugal.']],
    [energyLines(60), ['Or 17 gummy bears, if you would rather.', 'Or 1 banana.']],
    [hoursLines(4), ['That is 0.2 days outside this year.']],
  ])('a comparison with nothing is left out: %j', (lines, expected) => expect(lines).toEqual(expected));

  test('there is nothing to compare without a value', () => {
    for (const lines of [distanceLines, energyLines, hoursLines]) {
      for (const value of [0, -5, undefined, Number.NaN]) expect(lines(value)).toEqual([]);
    }
  });
});

const row = (activity_type: string, date: string, distance_m: number, energy_kcal = 0): ActivityRow =>
  ({ activity_type, date, distance_m, energy_kcal, duration_s: 3600 }) as ActivityRow;

test.each([
  ['Pacific/Auckland', [2026, 2025]],
  ['Pacific/Honolulu', [2025]],
])('the year follows local time in %s', (zone, years) => {
  vi.stubEnv('TZ', zone);
  const rows = [
    row('Running', '2025-12-31T12:30:00.000Z', 1),
    row('Running', '2025-06-01', 1),
    row('', '', 1),
  ];
  expect([...byYear(rows).keys()]).toEqual(years);
});

test('hours count outdoor tracks, distances all activities, energy those with calories', () => {
  const totals = yearTotals([
    row('Hiking', '', 9000),
    row('Sailing', '', 30000, 200),
    row('Indoor cycling', '', 20000, 300),
    row('no such sport', '', 0),
    row('Hiking', '', 1000),
  ]);
  expect(totals).toMatchObject({ count: 5, trackCount: 3, hours: 3, energyCount: 2, energyKcal: 500 });
  expect(totals.sports.map(({ name, meters, count }) => [name, meters, count])).toEqual([
    ['Sailing', 30000, 1],
    ['Indoor cycling', 20000, 1],
    ['Hiking', 10000, 2],
    ['Unspecified sport', 0, 1],
  ]);
  expect(defaultFeatured(totals.sports)).toEqual([17]);
  expect(defaultFeatured(totals.sports.filter(({ id }) => id !== 17))).toEqual([13, 96]);
});
