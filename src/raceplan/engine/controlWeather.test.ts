import { expect, test } from 'vitest';
import { askForecast, forecastAsked, forecastService, forecastsFrom } from '../test/forecastService.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { type WeatherRequest, weatherFromBody } from './controlWeather.ts';

const points = straightRoute(200);
/**
 * The distance may be text, as in a request's body.
 */
const passing = (label: string, distance_km: number | string, arrival_dt: string | null) => ({
  label,
  distance_km,
  arrival_dt,
});

// "Never" has no arrival and drops out. "Beyond" lies past the end of the 200 km route and still
// gets a forecast. Dawn is reached at 07:09, minutes after sunrise at 07:02, so it isn't dark.
test('each control has the weather and light at the time of arrival', async () => {
  const controls = [
    passing('Dawn', '60', '2024-09-01T07:09:59.25'),
    passing('Never', 90, null),
    passing('Noon', 120.04, '2024-09-01T12:00:00'),
    passing('Beyond', 250, '2024-09-02T00:10:00'),
  ];
  const weather = await weatherFromBody({ controls, points, tz: 2 }, askForecast);
  if (!weather.ok) throw new Error(weather.error);
  expect(forecastAsked.at(-1)?.get('start_date')).toBe('2024-09-01');
  expect(weather.controls).toMatchObject([
    {
      label: 'Dawn',
      km: 60,
      temp_c: 5.1,
      feels_c: 3.1,
      wind_rel: 'headwind',
      is_dark: false,
      sunrise: '07:02',
    },
    { label: 'Noon', km: 120, temp_c: 10.1, rain_mm: 0, is_dark: false },
    { label: 'Beyond', km: 250, temp_c: 22.2, is_dark: true },
  ]);
  // The minimum of 5 is below the 5.1 at Dawn, so the summary takes in more than the temperatures
  // listed at the controls.
  expect(weather.summary).toEqual({
    temp_min_c: 5,
    temp_max_c: 22.2,
    wind_max_kmh: 20,
    rain_max_mm: 0,
    net_head_kmh: 19.7,
    dark_controls: ['Beyond'],
    without_forecast: [],
  });
  expect(weather.verdict).toBe('In the dark at: Beyond');
});

/** The service's answer, changed before it arrives. */
const answering = (change: (places: { hourly: Record<string, unknown[]> }[]) => object) =>
  forecastsFrom(async (query) => {
    // Decoded and encoded again, so that the changed answer arrives as bytes like an unchanged
    // one.
    const places = JSON.parse(new TextDecoder().decode((await forecastService(query))!));
    return new TextEncoder().encode(JSON.stringify(change(places)));
  });

// Half is reached at 10:00, within the twelve hours that remain, and the finish at 20:00, after
// them. Where rain figures alone are lacking, the temperature is null as well: an hour counts
// whole or not at all.
test.each([
  ['fewer places', answering((places) => places.slice(0, -1))],
  [
    'fewer hours',
    answering((places) =>
      places.map(({ hourly }) => ({ hourly: { ...hourly, time: hourly.time!.slice(0, 12) } })),
    ),
  ],
  [
    'no rain figures for some hours',
    answering((places) =>
      places.map(({ hourly }) => ({
        hourly: { ...hourly, precipitation: hourly.precipitation!.slice(0, 12) },
      })),
    ),
  ],
])('a service that answers with %s gives no forecast for the rest', async (_, ask) => {
  const controls = [
    passing('Half', 50, '2024-09-01T10:00:00'),
    passing('Finish', 100, '2024-09-01T20:00:00'),
  ];
  const route = { points: straightRoute(100), start_dt: '2024-09-01T06:00:00', controls };
  const weather = await weatherFromBody(route, ask);
  // Darkness is known even without a forecast. The missing figures are null rather than 0, which
  // would pass for frost or a dry hour.
  expect(weather).toMatchObject({
    controls: [{ temp_c: expect.any(Number) }, { temp_c: null, rain_mm: null, is_dark: true }],
    summary: { temp_max_c: expect.closeTo(10, 0), without_forecast: [[100, 100]] },
  });
});

// At 23:50 the sun is still up, and it is up again by 03:30. The night thus begins after midnight,
// and taking the evening's date for its start would get 00:30 or 23:50 wrong.
test('a June night in the north is dark only while the sun is down', async () => {
  const north = straightRoute(100, { from: { lat: 64.1, lon: -21.9 } });
  const times = ['00:30', '03:30', '12:00', '23:50'];
  const controls = times.map((time) => passing(time, 50, `2024-06-20T${time}:00`));
  expect(await weatherFromBody({ controls, points: north }, askForecast)).toMatchObject({
    verdict: 'In the dark at: 00:30',
  });
});

test('the wind is averaged over the whole route, wherever the controls are', async () => {
  const south = straightRoute(300, { stepKm: 1 }).toReversed();
  // The first 150 km, with a point at each kilometre.
  const there = south.slice(0, 151);
  const day = { start_dt: '2024-09-01T06:00:00', controls: [passing('Finish', 300, '2024-09-01T20:00:00')] };
  const headwindOn = async (points: typeof south) => {
    const weather = await weatherFromBody({ ...day, points }, askForecast);
    if (!weather.ok) throw new Error(weather.error);
    return [weather.summary.net_head_kmh, weather.controls[0]?.wind_rel];
  };
  // From the north, at 20 km/h.
  expect(await headwindOn(south)).toEqual([-19.7, 'tailwind']);
  // The one control is at the finish, so places asked for at controls alone would be too few.
  expect(forecastAsked.at(-1)?.get('latitude')?.split(',').length).toBeGreaterThanOrEqual(6);
  // The finish twice in a row has no direction between its points, and the wind there must still
  // come from behind.
  expect(await headwindOn([...south, south.at(-1)!])).toEqual([-19.7, 'tailwind']);
  // Out with the wind and back against it nearly cancels out, though the finish itself, reached
  // northwards, has a headwind.
  const [thereAndBack, atTheEnd] = await headwindOn([...there, ...there.toReversed()]);
  expect(Math.abs(Number(thereAndBack))).toBeLessThan(0.5);
  expect(atTheEnd).toBe('headwind');
});

const controls = [passing('A', 50, '2024-09-01T12:00:00')];
// An empty list of points isn't replaced by the `gpx` beside it. A service that answers null and
// one that throws both end as an error in the result, so callers needn't catch anything in these
// cases.
test.each<[string, WeatherRequest, typeof askForecast, string]>([
  [
    'an empty list of points',
    { points: [], gpx: '<trkpt lat="1" lon="1"/>', controls },
    askForecast,
    'route needs >= 2 points',
  ],
  ['no controls', { points }, askForecast, 'no controls'],
  [
    'no arrivals',
    { points, controls: [passing('A', 1, null)] },
    askForecast,
    'no controls with an arrival time',
  ],
  [
    'no date',
    { points, controls: [passing('A', 1, 'soon')] },
    askForecast,
    "Invalid isoformat string: 'soon'",
  ],
  ['a service that refuses', { points, controls }, async () => null, 'gave no forecast'],
  ['no network', { points, controls }, () => Promise.reject(new Error('offline')), 'offline'],
])('%s is refused', async (_, body, ask, error) =>
  expect(await weatherFromBody(body, ask)).toEqual({ ok: false, error: expect.stringContaining(error) }),
);
