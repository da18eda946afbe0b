import { bearing, RAD } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { type AskForecast, type ForecastRow, openMeteoFetch } from './forecast.ts';
import { type Outcome, refusal, refusalOf } from './outcome.ts';
import type { PassedControl } from './passings.ts';
import { roundHalfEven } from './rounding.ts';
import { cumulativeDistances, nearestAlong, parseGpxPoints, type RoutePoint } from './routePoints.ts';
import { isDark, skyDay } from './skyDay.ts';
import { fields, type NaiveDateTime, parseIso } from './wallClock.ts';
import { type WindRelation, windRelation } from './wind.ts';

export interface WeatherRequest {
  controls?: readonly PassedControl[];
  points?: readonly RoutePoint[] | null;
  gpx?: string | null;
  /** Hours by which the clock runs ahead of UTC. */
  tz?: number;
}

/** The weather at the time at which the rider gets there. */
export interface ControlWeather {
  label: string | null;
  km: number;
  temp_c: number;
  feels_c: number;
  rain_mm: number;
  wind_kmh: number;
  wind_rel: WindRelation;
  is_dark: boolean;
  /** "HH:MM"; null on a day without one. */
  sunrise: string | null;
  sunset: string | null;
}

export interface RaceWeather {
  /** The controls that have an arrival time. */
  controls: ControlWeather[];
  summary: {
    temp_min_c: number;
    temp_max_c: number;
    wind_max_kmh: number;
    rain_max_mm: number;
    /** Above 0 for a wind against the rider, on the whole. */
    net_head_kmh: number;
    dark_controls: string[];
  };
  verdict: string;
}

/** Never rejects: a failed request is its error. */
export const weatherFromBody = (
  { controls = [], points, gpx, tz = 0 }: WeatherRequest,
  ask: AskForecast,
): Promise<Outcome<RaceWeather>> =>
  raceWeather(controls, points ?? parseGpxPoints(gpx ?? ''), tz, ask).catch(refusalOf);

interface Passage {
  control: PassedControl;
  point: RoutePoint;
  headingDeg: number;
  arrival: NaiveDateTime;
}

async function raceWeather(
  controls: readonly PassedControl[],
  points: readonly RoutePoint[],
  tz: number,
  ask: AskForecast,
): Promise<Outcome<RaceWeather>> {
  if (points.length < 2) return refusal('route needs >= 2 points');
  if (!controls.length) return refusal('no controls');
  const distances = cumulativeDistances(points);
  const passages = controls.flatMap((control): Passage[] => {
    if (typeof control.arrival_dt !== 'string') return [];
    const at = nearestAlong(distances, Number(control.distance_km) * 1000);
    const point = points[at]!;
    const headingDeg = bearing(point, points[at + 1] ?? point);
    return [{ control, point, headingDeg, arrival: parseIso(control.arrival_dt) }];
  });
  if (!passages.length) return refusal('no controls with an arrival time');
  const forecast = await openMeteoFetch(
    passages.map(({ point: { lat, lon }, arrival }) => ({
      lat,
      lon,
      eta_dt: Math.floor(arrival / 1000) - tz * 3_600_000,
    })),
    ask,
  );
  if (!forecast) return refusal('forecast fetch failed');

  const rows = passages.map((passage, i) => controlWeather(passage, forecast[i]!, tz));
  const headKmh = passages.reduce((sum, { headingDeg }, i) => {
    const { wind_kmh, wind_dir_deg } = forecast[i]!;
    return sum + wind_kmh * Math.cos((wind_dir_deg - headingDeg) * RAD);
  }, 0);
  const dark = rows.flatMap(({ is_dark, label }) => (is_dark && label ? [label] : []));
  const all = (key: 'temp_c' | 'wind_kmh' | 'rain_mm') => rows.map((row) => row[key]);
  return {
    ok: true,
    controls: rows,
    summary: {
      temp_min_c: Math.min(...all('temp_c')),
      temp_max_c: Math.max(...all('temp_c')),
      wind_max_kmh: Math.max(...all('wind_kmh')),
      rain_max_mm: Math.max(...all('rain_mm')),
      net_head_kmh: roundHalfEven(headKmh / rows.length, 1),
      dark_controls: dark,
    },
    verdict: dark.length
      ? either('In the dark at: ', 'De nuit à : ') + dark.join(', ')
      : either('All controls reached in daylight.', 'Tous les contrôles atteints de jour.'),
  };
}

function controlWeather(
  { control, point, headingDeg, arrival }: Passage,
  forecast: ForecastRow,
  tz: number,
): ControlWeather {
  const { year, month, day, hour, minute } = fields(arrival);
  const sky = skyDay(year, month, day, point.lat, point.lon, tz);
  return {
    label: control.label ?? null,
    km: roundHalfEven(Number(control.distance_km), 1),
    temp_c: roundHalfEven(forecast.temp_c, 1),
    feels_c: roundHalfEven(forecast.feels_c, 1),
    rain_mm: roundHalfEven(forecast.rain_mm, 2),
    wind_kmh: roundHalfEven(forecast.wind_kmh, 1),
    wind_rel: windRelation(forecast.wind_dir_deg, headingDeg),
    is_dark: isDark(sky, hour * 60 + minute),
    sunrise: sky.events.sun.sunrise,
    sunset: sky.events.sun.sunset,
  };
}
