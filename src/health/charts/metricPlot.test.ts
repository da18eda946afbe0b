import { describe, expect, test } from 'vitest';
import { addDays } from '../../base/calendarDays.ts';
import { chartWords } from './chartWords.ts';
import { metricPlot, valueRange } from './metricPlot.ts';
import { niceTicks } from './niceTicks.ts';

test.each([
  [0, 10, [0, 5, 10], 0],
  [70.5, 74.9, [71, 72, 73, 74], 0],
  [62.2, 63.1, [62.25, 62.5, 62.75, 63], 2],
  [0, 0.35, [0, 0.1, 0.2, 0.3], 1],
  [0.9, 1.1, [0.9, 1, 1.1], 1],
  [0, 1, [0, 0.5, 1], 1],
  [-7, 12, [-5, 0, 5, 10], 0],
  [5, 5, [], 0],
  [0, Number.NaN, [], 0],
])('an axis from %d to %d gets round ticks', (low, high, ticks, decimals) => {
  expect(niceTicks(low, high)).toEqual({ ticks, decimals });
});

describe('a series', () => {
  const series = (...values: number[]) => values.map((value, i) => ({ date: `2026-0${i + 1}-01`, value }));

  test('that is flat is drawn in the middle', () => {
    const flat = series(72, 72);
    const range = valueRange(flat, 0);
    expect(range.min).toBeCloseTo(70.8);
    expect(range.max).toBeCloseTo(73.2);
    expect(metricPlot(flat, range, 300, 160).line).toBe('M20.00 81.00L296.00 81.00');
  });

  test('makes room for its goal and its longest label', () => {
    expect(valueRange(series(6000, 9000), 10_000).max).toBeCloseTo(10_400);
    const plot = metricPlot(series(99.9, 100.6, 100.9), { min: 99.8, max: 101 }, 300, 160);
    expect(plot.ticks.map(({ label }) => label)).toEqual(['100.0', '100.5', '101.0']);
    expect(plot.left).toBe(38);
    expect(plot.points.at(-1)?.x).toBe(296);
  });

  test('of a year shows the mean of each week, with its lowest and highest day', () => {
    // The year begins on a Thursday.
    const year = Array.from({ length: 365 }, (_, i) => ({
      date: addDays('2026-01-01', i),
      value: i % 2 ? 60 : 50,
    }));
    const { points, span } = metricPlot(year, valueRange(year, 0), 300, 160);
    expect([points.length, points[1]?.date]).toEqual([53, '2026-01-05']);
    expect(points[1]).toMatchObject({ value: (4 * 50 + 3 * 60) / 7, week: { low: 50, high: 60 } });
    expect(span).toMatch(/^M.*Z$/);
    expect(metricPlot(year.slice(0, 60), valueRange(year, 0), 300, 160)).toMatchObject({
      points: { length: 60 },
      span: '',
    });
  });

  test.each([
    [[70, 71.5, 73], 'Weight: 73.0 kg on 01/03/2026. From 70.0 kg to 73.0 kg since 01/01/2026, rising.'],
    [[70, 73, 70], 'Weight: 70.0 kg on 01/03/2026. From 70.0 kg to 73.0 kg since 01/01/2026, steady.'],
    [[70, 70], 'Weight: 70.0 kg on 01/02/2026. From 70.0 kg to 70.0 kg since 01/01/2026, steady.'],
  ])('of %j is described in words', (values, words) =>
    expect(chartWords({ label: 'Weight', series: series(...values), unit: ' kg', decimals: 1 })).toBe(words),
  );
});
