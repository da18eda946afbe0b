/*
 * Works out the light and the weather at each control that has an arrival time, and sums up the
 * route. `raceWeather` turns those controls, and extra points on long gaps between them, into
 * passages (km, place and time), then asks for their forecasts in a single call. The answers are
 * matched to passages by index, so the controls have to stay at the front of the list, in their
 * own order. The direction of the route, sampled every 2 km, turns the wind into headwind.
 */
import { RAD } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { leastBy, sumOf } from '../../base/lists.ts';
import {
  type AskForecast,
  type ForecastRow,
  noForecast,
  noWeatherMet,
  type OrNone,
  type WeatherMet,
} from './forecast.ts';
import { type Outcome, refusal, refusalOf } from './outcome.ts';
import { etaAt, knownPassings, type PassedControl, passingsOf } from './passings.ts';
import { headingAt, resample } from './resample.ts';
import { type Clocks, type RideClock, rideClock } from './rideClock.ts';
import { roundHalfEven } from './rounding.ts';
import { type GivenRoute, parseGpxPoints, pointFinder, type RoutePoint } from './routePoints.ts';
import { isDark, skyDay } from './skyDay.ts';
import { type Stretch, stretchesWhere } from './stretches.ts';
import { fields, type NaiveDateTime } from './wallClock.ts';
import { windRelation } from './wind.ts';

export interface WeatherRequest extends Clocks, GivenRoute {
  controls?: readonly PassedControl[];
  start_dt?: string | null;
}

/** The light and the weather when the rider gets there. */
export type ControlWeather = ControlLight & OrNone<WeatherMet>;

interface ControlLight {
  label: string | null;
  km: number;
  is_dark: boolean;
  /** "HH:MM"; null on a day without one. */
  sunrise: string | null;
  sunset: string | null;
}

export interface RaceWeather {
  /** The controls that have an arrival time. */
  controls: ControlWeather[];
  /**
   * Temperatures, wind and rain cover the points between controls too, so an extreme here can
   * exceed what the list of controls shows.
   */
  summary: {
    temp_min_c: number;
    temp_max_c: number;
    wind_max_kmh: number;
    rain_max_mm: number;
    /** The average headwind; below 0 when tailwind prevails. */
    net_head_kmh: number;
    dark_controls: string[];
    /** In km. */
    without_forecast: readonly Stretch[];
  };
  verdict: string;
}

/** Never rejects: a failure is returned as an error. */
export const weatherFromBody = (body: WeatherRequest, ask: AskForecast): Promise<Outcome<RaceWeather>> =>
  raceWeather(body, body.points ?? parseGpxPoints(body.gpx ?? ''), ask).catch(refusalOf);

/** A point on the route, and when the rider gets there. */
interface Passage {
  km: number;
  point: RoutePoint;
  time: NaiveDateTime;
}

interface ControlPassage extends Passage {
  control: PassedControl;
  headingDeg: number;
}

/** The direction of the route is sampled at this distance, as it is for the weather along a route. */
const WAY_STEP_M = 2000;
/** Between controls that are farther apart than this, there are forecasts for points on the way, too. */
const FORECAST_EVERY_KM = 50;

async function raceWeather(
  { controls = [], start_dt = null, ...clocks }: WeatherRequest,
  points: readonly RoutePoint[],
  ask: AskForecast,
): Promise<Outcome<RaceWeather>> {
  if (points.length < 2) return refusal('route needs >= 2 points');
  if (!controls.length) return refusal('no controls');
  const clock = rideClock(clocks);
  const way = resample(points, WAY_STEP_M);
  const headingsDeg = way.map((_, i) => headingAt(way, i, points));
  const pointAt = pointFinder(points);
  const passed = controls.flatMap((control): ControlPassage[] => {
    if (typeof control.arrival_dt !== 'string') return [];
    const km = Number(control.distance_km);
    // Km 7.3 is 7300 / 2000 = 3.65 steps, so it takes the direction of sample 4. A control beyond
    // the end of the route takes that of the last sample.
    const headingDeg = headingsDeg[Math.min(way.length - 1, Math.round((km * 1000) / WAY_STEP_M))]!;
    return [{ control, km, point: pointAt(km), headingDeg, time: clock.time(control.arrival_dt) }];
  });
  if (!passed.length) return refusal('no controls with an arrival time');
  const passings = knownPassings(passingsOf({ start_dt, controls }), clock);
  // The leading 0 adds the stretch from the start to the first control. Nothing is added after the
  // last one. These points have no arrival time of their own, so it is worked out from the known
  // passings.
  const between = kmsBetween([0, ...passed.map(({ km }) => km)]).map(
    (km): Passage => ({ km, point: pointAt(km), time: etaAt(km, passings) }),
  );
  const all: Passage[] = [...passed, ...between];
  const forecast = await ask(
    all.map(({ point: { lat, lon, ele }, time }) => ({
      lat,
      lon,
      ele,
      eta_dt: clock.utcMs(time),
    })),
  );
  // Only a missing answer as a whole is refused. A null row for a single place is kept, and shows
  // up below as a stretch without a forecast.
  if (!forecast) return refusal(noForecast());

  const rows = passed.map((passage, i) => controlWeather(passage, forecast[i]!, clock));
  const places = all.map(({ km }, i) => ({ km, row: forecast[i]! })).sort((a, b) => a.km - b.km);
  // Each sample takes the forecast of the nearest place, and is left out if that place has none,
  // instead of borrowing one from farther away. A wind of 20 km/h at 60° to the route counts as 20
  // × cos 60° = 10, and one from straight behind as -20.
  const headKmh = way.flatMap(({ distM }, i) => {
    const { row } = leastBy(places, ({ km }) => Math.abs(km - distM / 1000))!;
    return row ? [row.wind_kmh * Math.cos((row.wind_dir_deg - headingsDeg[i]!) * RAD)] : [];
  });
  const known = forecast.filter((row) => row !== null);
  const dark = rows.flatMap(({ is_dark, label }) => (is_dark && label ? [label] : []));
  const values = (key: 'temp_c' | 'wind_kmh' | 'rain_mm', digits = 1) =>
    known.map((row) => roundHalfEven(row[key], digits));
  return {
    ok: true,
    controls: rows,
    summary: {
      temp_min_c: Math.min(...values('temp_c')),
      temp_max_c: Math.max(...values('temp_c')),
      wind_max_kmh: Math.max(...values('wind_kmh')),
      rain_max_mm: Math.max(...values('rain_mm', 2)),
      net_head_kmh: roundHalfEven(sumOf(headKmh) / (headKmh.length || 1), 1),
      dark_controls: dark,
      without_forecast: stretchesWhere(
        places.map(({ row }) => row === null),
        places.map(({ km }) => km),
      ),
    },
    verdict: lightText(dark, controls.length),
  };
}

/**
 * `count` includes controls without an arrival time. With a single control, the text speaks of the
 * finish instead of listing names.
 */
function lightText(darkControls: readonly string[], count: number): string {
  if (darkControls.length) {
    return count > 1
      ? either('In the dark at: ', 'De nuit à : ') + darkControls.join(', ')
      : either('You finish in the dark.', 'Arrivée de nuit.');
  }
  return count > 1
    ? either('All controls reached in daylight.', 'Tous les contrôles atteints de jour.')
    : either('You finish in daylight.', 'Arrivée de jour.');
}

/** Points that divide each stretch between neighbours evenly, so that no part is longer than `FORECAST_EVERY_KM`. */
const kmsBetween = (kms: readonly number[]): number[] =>
  kms.slice(1).flatMap((km, i) => {
    const from = kms[i]!;
    // From km 0 to 120 this is ceil(2.4) = 3 parts, so there are points at km 40 and 80. Exactly
    // 50 km is one part and needs no point. For equal or falling distances it is 0 or less, and
    // the `Math.max` below makes that an empty list.
    const count = Math.ceil((km - from) / FORECAST_EVERY_KM);
    return Array.from(
      { length: Math.max(0, count - 1) },
      (_, part) => from + ((km - from) * (part + 1)) / count,
    );
  });

function controlWeather(
  { control, point, headingDeg, time }: ControlPassage,
  forecast: ForecastRow | null,
  clock: RideClock,
): ControlWeather {
  // The date and the minutes both come from the time on the clock, so an arrival after midnight is
  // judged by the sun of the new day.
  const { year, month, day, hour, minute } = fields(clock.shown(time));
  const sky = skyDay(year, month, day, point.lat, point.lon, clock.aheadH(time));
  return {
    label: control.label ?? null,
    km: roundHalfEven(Number(control.distance_km), 1),
    ...(forecast
      ? {
          temp_c: roundHalfEven(forecast.temp_c, 1),
          feels_c: roundHalfEven(forecast.feels_c, 1),
          rain_mm: roundHalfEven(forecast.rain_mm, 2),
          wind_kmh: roundHalfEven(forecast.wind_kmh, 1),
          wind_rel: windRelation(forecast.wind_dir_deg, headingDeg),
        }
      : noWeatherMet),
    is_dark: isDark(sky, hour * 60 + minute),
    sunrise: sky.events.sun.sunrise,
    sunset: sky.events.sun.sunset,
  };
}
