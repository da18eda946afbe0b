import { expect, test } from 'vitest';
import { askForecast, forecastAsked, forecastService, forecastsFrom } from '../test/forecastService.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { ascentDescentM } from './climbing.ts';
import { darkSpans } from './darkSpans.ts';
import { daylightVerdict } from './daylightVerdict.ts';
import { type AskService, type ForecastPlace, openMeteoFetch } from './forecast.ts';
import { minuteClock } from './minuteClock.ts';
import { packPoints, unpackPoints } from './packedPoints.ts';
import { resample } from './resample.ts';
import { rideClock } from './rideClock.ts';
import type { RoutePoint } from './routePoints.ts';
import { planWeatherRoute, type RouteWeatherOptions } from './routeWeather.ts';
import { isDark, skyDay } from './skyDay.ts';
import { tempBucket } from './temperatureBands.ts';
import { ndt } from './wallClock.ts';
import { windRelation } from './wind.ts';

const date = { y: 2024, mo: 9, d: 1 };
const plan = (km: number, options: Partial<RouteWeatherOptions> = {}, ask = askForecast) =>
  planWeatherRoute(straightRoute(km), { date, start: '09:00', pace_kmh: 20, tzOffsetH: 2, ...options }, ask);

test('each place has the weather of the hour when the rider gets there', async () => {
  const weather = await plan(50);
  if (!weather.ok) throw new Error(weather.error);
  expect(Object.fromEntries(forecastAsked.at(-1)!)).toMatchObject({
    timezone: 'UTC',
    start_date: '2024-09-01',
    end_date: '2024-09-01',
    latitude: expect.stringMatching(/^45\.0000,45\.1079,45\.2158,/),
  });
  expect(weather.profile).toHaveLength(26);
  // 09:30 local time is 07:30 in UTC, halfway between two forecasts, and the earlier one counts.
  expect(weather.profile[5]).toEqual({
    dist_m: 10_000,
    eta_min: 570,
    eta: '09:30',
    day: 0,
    ele_m: 100,
    temp_c: 7,
    feels_c: 5,
    rain_mm: 0,
    wind_kmh: 20,
    wind_rel: 'headwind',
    color: '#abd9e9',
  });
  expect(weather.segments.map(({ bucket, coords }) => [bucket, coords.length])).toEqual([['cool', 26]]);
  expect(weather.summary).toMatchObject({ finish: '11:30', temp_min_c: 7, temp_max_c: 9, rain_max_mm: 1.26 });
  expect(weather.verdict).toMatchObject({ state: 'ok', dark_km: null });
});

test('a climb takes longer than its descent, and the whole route matches the average speed', async () => {
  const pass = straightRoute(60, { elevation: (km) => 2000 - 50 * Math.abs(km - 30) });
  const weather = await planWeatherRoute(pass, { date, start: '12:00', pace_kmh: 15 }, askForecast);
  if (!weather.ok) throw new Error(weather.error);
  expect(weather.summary.finish).toBe('16:00');
  expect(weather.profile[15]).toMatchObject({ dist_m: 30_000, eta: expect.stringMatching(/^14:[45]/) });
});

test('a gap between two parts of a track takes no time and adds no climbing', async () => {
  const before = straightRoute(20, { elevation: () => 100 });
  const after = straightRoute(20, { elevation: () => 900 }).map((point, at) => ({
    ...point,
    lon: point.lon + 1,
    isStart: at === 0,
  }));
  const track = unpackPoints(packPoints([...before, ...after]));
  expect(ascentDescentM(track)).toEqual([0, 0]);
  const weather = await planWeatherRoute(track, { date, start: '12:00', pace_kmh: 20 }, askForecast);
  if (!weather.ok) throw new Error(weather.error);
  expect(weather.summary).toMatchObject({ distance_m: expect.closeTo(40_000, -2), finish: '14:00' });
});

/** How many places each plan asks the service for, when it can reuse the forecasts of the earlier plans. */
async function placesAsked(...plans: [RoutePoint[], RouteWeatherOptions][]): Promise<number[]> {
  const known: ForecastPlace[] = [];
  const counts: number[] = [];
  for (const [points, options] of plans) {
    let count = 0;
    const ask: AskService = (query) => {
      expect(query.length).toBeLessThan(7000);
      count += new URLSearchParams(query).get('latitude')!.split(',').length;
      return forecastService(query);
    };
    const weather = await planWeatherRoute(points, options, (samples) => openMeteoFetch(samples, ask, known));
    expect(weather).toMatchObject({ ok: true, summary: { without_forecast: [] } });
    counts.push(count);
  }
  return counts;
}

test('the service is asked for few places, and only once for each', async () => {
  const ride = { date, start: '05:00', pace_kmh: 20 };
  const at = (start: string) => ({ ...ride, start });
  const long = straightRoute(1200, { stepKm: 1 });
  const [first, later] = await placesAsked([long, ride], [long, at('07:30')]);
  expect(first).toBeLessThan(121);
  expect(later).toBe(0);

  // A ride that starts in the evening ends the next day. Only the places reached on that day are missing.
  const short = straightRoute(100);
  const [whole, late, half] = await placesAsked(
    [short, ride],
    [short, at('20:00')],
    [short.slice(500), at('06:00')],
  );
  expect([whole, half]).toEqual([9, 0]);
  expect(late).toBeLessThan(6);

  // A mountain pass has its own weather.
  const elevation = (km: number) => 500 + 1500 * Math.sin((km / 30) * Math.PI);
  const [pass] = await placesAsked([straightRoute(30, { elevation }), ride]);
  expect(pass).toBeGreaterThan(6);
  const alps = straightRoute(4000, { stepKm: 1, elevation: (km) => 1000 + 1000 * Math.sin(km / 5) });
  expect((await placesAsked([alps, { ...ride, pace_kmh: 50 }]))[0]).toBeLessThan(401);
});

test('when summer time begins on the way, finish and sunset are given in summer time', async () => {
  const clock_change = { at: ndt(2026, 3, 29, 2), forwardS: 3600 };
  const weather = await plan(80, {
    date: { y: 2026, mo: 3, d: 29 },
    start: '00:00',
    tzOffsetH: 1,
    clock_change,
  });
  expect(weather).toMatchObject({
    astro: { sun: { sunset: expect.stringMatching(/^20:/) } },
    summary: { finish: '05:00' },
    verdict: { headline: expect.stringContaining('finish 05:00') },
  });
});

test.each([
  ['a start that isn’t a time', { start: 'soon' }, 5, askForecast, 'the start needs'],
  ['a pace below zero', { pace_kmh: -1 }, 5, askForecast, 'the speed'],
  ['a service that refuses', {}, 5, async () => null, 'gave no forecast'],
  ['a route without length', {}, 0, askForecast, 'this route has no length'],
  [
    'an answer without temperatures',
    {},
    5,
    forecastsFrom(async (query) => {
      const answer = new TextDecoder().decode((await forecastService(query))!);
      return new TextEncoder().encode(answer.replace(/"temperature_2m":\[[^\]]*\]/g, '"temperature_2m":[]'));
    }),
    'gave no forecast',
  ],
])('%s is refused', async (_, options, km, ask, error) => {
  const points = straightRoute(Math.max(1, km)).map((point) => (km ? point : { ...point, lat: 1 }));
  const answer = planWeatherRoute(points, { date, ...options }, ask);
  expect(await answer).toEqual({ ok: false, error: expect.stringContaining(error) });
});

test('an answer that isn’t JSON is an error, and no samples need no answer', async () => {
  await expect(
    plan(
      5,
      {},
      forecastsFrom(async () => new TextEncoder().encode('<html>')),
    ),
  ).rejects.toThrow(SyntaxError);
  expect(await openMeteoFetch([], forecastService)).toEqual([]);
});

test.each([
  [5, [0, 2, 4, 5]],
  [4.4, [0, 2, 4]],
  [4, [0, 2, 4]],
  [0.3, [0]],
])('a route of %d km is sampled at %j km', (km, distances) =>
  expect(resample(straightRoute(km), 2000).map(({ distM }) => Math.round(distM / 100) / 10)).toEqual(
    distances,
  ),
);

test('winds and temperatures at their limits', () => {
  expect([30, 60, 120, 121, 300, 350].map((from) => windRelation(from, 0))).toEqual([
    'headwind',
    'crosswind',
    'crosswind',
    'tailwind',
    'crosswind',
    'headwind',
  ]);
  expect([-0.1, 0, 5, 25].map((celsius) => tempBucket(celsius).key)).toEqual([
    'freezing',
    'cold',
    'cool',
    'scorching',
  ]);
});

/** The verdict on a ride of 30 km at 20 km/h, or on one of `hours`. */
function verdict(startMin: number, day: Parameters<typeof skyDay>, hours = 1.5) {
  const sky = skyDay(...day);
  const finishMin = startMin + hours * 60;
  const dark = darkSpans(startMin, finishMin, (minute) => isDark(sky, minute % 1440));
  const [y, mo, d] = day;
  return daylightVerdict(
    sky,
    { startMin, finishMin, kmAt: (minute) => (minute - startMin) / 3, dark },
    minuteClock({ y, mo, d }, rideClock()),
  );
}
const paris: Parameters<typeof skyDay> = [2024, 12, 21, 48.86, 2.35, 1];

test.each<[string, ReturnType<typeof verdict>, string, RegExp, RegExp]>([
  ['an evening in Paris', verdict(900, paris), 'ok', /finish 16:30 — about 2[56]\smin/, /^Sunset 16:56/],
  [
    'into the dusk',
    verdict(940, paris),
    'warn',
    /finish 17:10, after 1[345]\smin in the dark/,
    /^Dark: 16:5\d–17:10\. Moon: 64% \(last quarter\), rises 23:4\d\.$/,
  ],
  ['into the night', verdict(1100, paris), 'critical', /after 1h\s30m in the dark/, /^Dark: 18:20–19:50/],
  [
    'two nights, from before dawn to a finish in the sun',
    verdict(300, paris, 54.75),
    'critical',
    /finish Mon 11:45, after 35h\s\d+m in the dark/,
    /^Dark: 05:00–08:4\d, 16:5\d–08:4\d, 16:5\d–08:4\d\./,
  ],
  [
    'a morning in Iceland in June',
    verdict(540, [2024, 6, 20, 64.15, -21.94, 0]),
    'ok',
    /finish 10:30 — about 13h\s3\dm/,
    /^Sunset 00:0/,
  ],
  [
    'the polar day',
    verdict(540, [2024, 6, 20, 69.65, 18.96, 2]),
    'ok',
    /^Finish 10:30\.$/,
    /^No sunset today/,
  ],
  [
    'the polar night',
    verdict(540, [2024, 12, 21, 69.65, 18.96, 1]),
    'critical',
    /after 1h\s30m in the dark/,
    /^Dark: 09:00–10:30/,
  ],
])('%s', (_, { state, headline, detail }, expected, head, rest) => {
  expect(state).toBe(expected);
  expect(headline).toMatch(head);
  expect(detail).toMatch(rest);
});
