/*
 * Checks the coordinates and labels that forecastPlot calculates, without drawing anything. Most
 * cases build rows with one helper and change just the fields that matter to them.
 */
import { expect, test } from 'vitest';
import type { WeatherProfileRow } from '../engine/routeWeather.ts';
import { forecastPlot } from './forecastPlot.ts';

/**
 * The wind speed equals the row's index, so the wind labels in the results tell which rows were
 * picked. At least two rows are needed, because the distance is divided by count - 1.
 */
const rows = (
  count: number,
  lengthM: number,
  change: (i: number) => Partial<WeatherProfileRow> = () => ({}),
) =>
  Array.from({ length: count }, (_, i) => ({
    dist_m: (lengthM * i) / (count - 1),
    eta_min: 540 + i,
    eta: String(i),
    ele_m: null,
    temp_c: 12,
    feels_c: 12,
    rain_mm: 0,
    wind_kmh: i,
    wind_rel: 'tailwind',
    color: '',
    ...change(i),
  })) as WeatherProfileRow[];

test('steady weather is in the middle of its scale', () => {
  const plot = forecastPlot(rows(3, 15_000), [], 320);
  // 12° lies halfway between 8° and 16°, so all three points share one height.
  expect(plot.line).toBe('M26.0 91.0L158.0 91.0L290.0 91.0');
  expect(plot.scale).toEqual({ top: '16°', bottom: '8°', rain: '1.0 mm' });
  expect(plot).toMatchObject({ rain: [], peak: false, nights: [] });
  expect(plot.distances.map(({ km }) => km)).toEqual(['0.0 km', '7.5 km', '15.0 km']);
  expect(plot.winds).toHaveLength(3);
});

test('there is no line and no label where the forecast is missing', () => {
  const gap = { temp_c: null, feels_c: null, rain_mm: null, wind_kmh: null, wind_rel: null };
  const plot = forecastPlot(
    rows(5, 20_000, (i) => (i === 2 ? gap : {})),
    [],
    320,
  );
  // With the numbers stripped, two separate strokes remain, each with a start and one line: rows 0
  // to 1 and 3 to 4.
  expect(plot.line.replace(/[\d. ]+/g, ' ')).toBe('M L M L ');
  expect(plot.winds.map(({ text }) => text)).toEqual(['0', '1', '3', '4']);
});

test('a long ride has a few labels, its rain and its nights', () => {
  const dark = Array.from({ length: 100 }, (_, i) => i < 10 || i > 89);
  const plot = forecastPlot(
    rows(100, 150_000, (i) => ({ rain_mm: i === 50 ? 2 : i === 51 ? 1 : 0 })),
    dark,
    320,
  );
  expect(plot.winds.map(({ text }) => text)).toEqual(['0', '20', '40', '59', '79', '99']);
  expect(plot.distances.map(({ km }) => km)).toEqual(['0 km', '75 km', '150 km']);
  // Half the rain gives half the height.
  expect(plot.rain.map(({ height }) => height)).toEqual([69, 34.5]);
  expect(plot.peak).toMatchObject({ y: 102, text: '2.0 mm' });
  // Rows are 264 / 99 = 2.67 units apart. The first night covers ten steps, about 27 units; the
  // last starts at row 90 and has nine steps left, which makes 24.
  expect(plot.nights.map(({ x, width }) => [Math.round(x), Math.round(width)])).toEqual([
    [26, 27],
    [266, 24],
  ]);
});

test('labels that would overlap are left out', () => {
  const lengths = [0, 2000, 2600];
  const short = rows(3, 2600, (i) => ({ dist_m: lengths[i]! }));
  expect(forecastPlot(short, [], 200).temperatures).toHaveLength(2);
  expect(forecastPlot(rows(300, 600_000), [], 220).temperatures).toHaveLength(5);
  const rainAt = (temp_c: number) =>
    forecastPlot(
      rows(2, 9000, (i) => (i ? { rain_mm: 0.2, temp_c } : { temp_c: 12 })),
      [],
      320,
    );
  // The line of a falling temperature comes close to the low bar, so there is no room below it.
  for (const celsius of [12, 8, 4, -8]) {
    const { peak, line } = rainAt(celsius);
    const lineY = Number(line.split(' ').at(-1));
    // The last number of the path is the height of the line at the rainy row. The peak's label has
    // to stay about 13 units away from a point 2 above it.
    expect(Math.abs((peak as { y: number }).y - (lineY - 2))).toBeGreaterThan(12.9);
  }
});
