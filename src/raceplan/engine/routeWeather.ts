/*
 * Plans a ride against the forecast. Input is checked first, and a bad start, speed or route is
 * refused before the forecast is asked. The route is then resampled, each sample gets an arrival
 * time, and one request covers them all. Samples, arrival times and forecast rows are parallel
 * arrays joined by index into one record per sample, from which the map segments, profile rows and
 * wind arrows are built. A sample without a forecast stays in all three, with a neutral colour or
 * nulls.
 */
import { roundTo } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { ascentDescentM } from './climbing.ts';
import { darkOnTheWay } from './darkSpans.ts';
import { type DaylightVerdict, daylightVerdict } from './daylightVerdict.ts';
import {
  type AskForecast,
  type ForecastRow,
  noForecast,
  noWeatherMet,
  type OrNone,
  type WeatherMet,
} from './forecast.ts';
import { type MinuteClock, minuteClock } from './minuteClock.ts';
import { type Outcome, refusal } from './outcome.ts';
import { paceAtAverage } from './pace.ts';
import { headingAt, type RouteSample, resample } from './resample.ts';
import { type Clocks, rideClock } from './rideClock.ts';
import { cumulativeDistances, type RoutePoint } from './routePoints.ts';
import { type SkyEvents, skyDay } from './skyDay.ts';
import { type Stretch, stretchesWhere } from './stretches.ts';
import { TEMP_BUCKETS, type TempBucket, tempBucket } from './temperatureBands.ts';
import { DAY_MIN, minuteOfDay } from './wallClock.ts';
import { wayTimes } from './wayTimes.ts';
import { WIND_COLOURS, type WindRelation, windRelation } from './wind.ts';

/** The weather along a route for a given start time and average speed. The speed is lower uphill than on the flat. */

export interface RouteWeatherOptions extends Pick<Clocks, 'clock_change'> {
  /** "HH:MM". */
  start?: string;
  /** The average over the whole route. */
  pace_kmh?: number;
  /** Hours by which the clock is ahead of UTC. */
  tzOffsetH?: number;
  /** Months count from 1. */
  date: { y: number; mo: number; d: number };
  /** The distance between the points that get a forecast. */
  stepM?: number;
}

export interface WeatherSegment {
  bucket: string;
  color: string;
  coords: [lat: number, lon: number][];
}

/**
 * The weather fields are either all filled or all null, never mixed.
 */
export type WeatherProfileRow = PassedPlace & OrNone<WeatherMet>;

interface PassedPlace {
  dist_m: number;
  /** Since midnight of the first day. */
  eta_min: number;
  /**
   * The clock time of `eta_min`, which starts again after midnight. Without a clock change, 1500
   * minutes is 01:00 on day 1, so read it together with `day`.
   */
  eta: string;
  /** Midnights since the start. */
  day: number;
  ele_m: number | null;
  color: string;
}

/**
 * Testing one field is enough, because `profileRow` fills the weather fields together or spreads
 * `noWeatherMet`.
 */
export const hasForecast = (row: WeatherProfileRow): row is PassedPlace & WeatherMet => row.temp_c !== null;

/** There is one for each row of the profile. */
export type WindArrow = { lat: number; lon: number; heading_deg: number } & OrNone<{
  wind_kmh: number;
  wind_dir_deg: number;
  rel: WindRelation;
  color: string;
}>;

export interface RouteWeather {
  /** Stretches within one temperature band. */
  segments: WeatherSegment[];
  profile: WeatherProfileRow[];
  wind_arrows: WindArrow[];
  /** Sun and moon on the first day, in the middle of the route. */
  astro: SkyEvents;
  /** When it is dark on the way, in minutes since midnight of the first day. */
  dark: readonly Stretch[];
  verdict: DaylightVerdict;
  /**
   * The temperature, rain and wind extremes cover only samples that have a forecast. The rain is
   * the highest value at a single sample, not a sum over the ride.
   */
  summary: {
    distance_m: number;
    start: string;
    finish: string;
    finish_min: number;
    pace_kmh: number;
    temp_min_c: number;
    temp_max_c: number;
    rain_max_mm: number;
    wind_max_kmh: number;
    /** In km. */
    without_forecast: readonly Stretch[];
  };
  /**
   * Lists every temperature band, including those the ride doesn't meet.
   */
  legend: { key: string; label: string; color: string }[];
}

/** One sample with everything that is known about its weather. */
interface Met {
  sample: RouteSample;
  /** Since midnight of the first day. */
  etaMin: number;
  headingDeg: number;
  /**
   * Null where the forecast has no row. The three values are kept together so that one check
   * covers them all.
   */
  there: { forecast: ForecastRow; relation: WindRelation; bucket: TempBucket } | null;
}

/** The line on the map where there is no forecast. */
const UNKNOWN = { key: 'unknown', color: '#8a8f98' };

/** Rejects when the forecast service can't be reached or answers nonsense. */
export async function planWeatherRoute(
  points: readonly RoutePoint[],
  { start = '09:00', pace_kmh = 4.5, tzOffsetH = 0, date, stepM, clock_change }: RouteWeatherOptions,
  ask: AskForecast,
): Promise<Outcome<RouteWeather>> {
  const startMin = minuteOfDay(start);
  if (startMin === null)
    return refusal(either('the start needs a time such as 09:00', 'le départ demande une heure comme 09:00'));
  // Written as a negation so that NaN is refused too; `pace_kmh <= 0` would let it through.
  if (!(pace_kmh > 0))
    return refusal(either('the speed has to be above 0 km/h', 'la vitesse doit dépasser 0 km/h'));
  if (points.length < 2)
    return refusal(either('a route needs at least 2 points', 'un itinéraire demande au moins 2 points'));
  const { totalM } = cumulativeDistances(points);
  // Two points at the same spot pass the count above but give no distance to ride.
  if (totalM <= 0) return refusal(either('this route has no length', 'cet itinéraire n’a pas de longueur'));

  // By default, samples lie half an hour apart at the average speed, but never closer than 200 m
  // or farther than 2000 m. At 3 km/h that is 1500 m; at 4.5 km/h, 2250 m is cut to 2000 m.
  const samples = resample(points, stepM ?? Math.min(2000, Math.max(200, pace_kmh * 1000 * 0.5)));
  const ride = rideClock({ tz: tzOffsetH, clock_change });
  const clock = minuteClock(date, ride);
  const way = wayTimes(points, paceAtAverage([totalM / 1000, ...ascentDescentM(points)], pace_kmh));
  // Minutes since midnight of the first day, left unrounded and not wrapped at 1440. A start at
  // 23:00 is 1380, and a sample two hours later is at 1500.
  const etas = Float64Array.from(samples, ({ distM }) => startMin + way.secondsTo(distM / 1000) / 60);
  // The rows are matched to the samples by index below, so the answer has to keep their order and
  // hold null where a place has no forecast.
  const forecast = await ask(
    samples.map(({ lat, lon, ele }, i) => ({ lat, lon, ele, eta_dt: ride.utcMs(clock.timeAt(etas[i]!)) })),
  );
  // This refuses only when there is no answer as a whole. Single null rows are accepted and shown
  // as gaps.
  if (!forecast) return refusal(noForecast());

  const met = samples.map((sample, i): Met => {
    const row = forecast[i]!;
    const headingDeg = headingAt(samples, i, points);
    return {
      sample,
      etaMin: etas[i]!,
      headingDeg,
      there: row && {
        forecast: row,
        relation: windRelation(row.wind_dir_deg, headingDeg),
        bucket: tempBucket(row.temp_c),
      },
    };
  });
  // The middle by number of samples: index 2 of 5.
  const middle = samples[Math.floor(samples.length / 2)]!;
  // The offset from UTC is the one in force at noon of the first day, as one day of sky events
  // takes a single offset.
  const day = skyDay(date.y, date.mo, date.d, middle.lat, middle.lon, ride.aheadH(clock.timeAt(DAY_MIN / 2)));
  const finishMin = etas.at(-1)!;
  const dark = darkOnTheWay(samples, etas, tzOffsetH, clock);
  // Gaps are dropped before the extremes are taken, since a null row has no fields to read.
  const known = forecast.filter((row) => row !== null);
  const all = (key: keyof ForecastRow) => known.map((row) => row[key]);
  return {
    ok: true,
    segments: segmentsOf(met),
    profile: met.map((place) => profileRow(place, clock)),
    wind_arrows: met.map(windArrow),
    astro: day.events,
    dark,
    verdict: daylightVerdict(
      day,
      { startMin, finishMin, dark, kmAt: (minute) => way.kmAfter((minute - startMin) * 60) },
      clock,
    ),
    summary: {
      distance_m: roundTo(totalM, 1),
      start: clock.clockAt(startMin),
      finish: clock.clockAt(finishMin),
      finish_min: roundTo(finishMin, 1),
      pace_kmh,
      temp_min_c: roundTo(Math.min(...all('temp_c')), 1),
      temp_max_c: roundTo(Math.max(...all('temp_c')), 1),
      rain_max_mm: roundTo(Math.max(...all('rain_mm')), 2),
      wind_max_kmh: roundTo(Math.max(...all('wind_kmh')), 1),
      without_forecast: stretchesWhere(
        forecast.map((row) => row === null),
        samples.map(({ distM }) => distM / 1000),
      ),
    },
    legend: TEMP_BUCKETS.map(({ key, label, color }) => ({ key, label, color })),
  };
}

/**
 * Six decimals of a degree are about 0.1 m of latitude.
 */
const coordinate = (degrees: number) => roundTo(degrees, 6);

/**
 * Groups neighbouring samples by temperature band, in route order. A band that returns later gets
 * a new segment: bands A, A, B, A give three segments with 2, 1 and 1 coordinates.
 */
function segmentsOf(met: readonly Met[]): WeatherSegment[] {
  const segments: WeatherSegment[] = [];
  for (const { sample, there } of met) {
    const { key, color } = there?.bucket ?? UNKNOWN;
    // With no segment yet, the left side is undefined and differs from any key, so the first
    // sample opens one and the `!` below holds.
    if (segments.at(-1)?.bucket !== key) segments.push({ bucket: key, color, coords: [] });
    segments.at(-1)!.coords.push([coordinate(sample.lat), coordinate(sample.lon)]);
  }
  return segments;
}

const profileRow = ({ sample, etaMin, there }: Met, { clockAt, dayAt }: MinuteClock): WeatherProfileRow => ({
  dist_m: roundTo(sample.distM, 1),
  eta_min: roundTo(etaMin, 1),
  eta: clockAt(etaMin),
  day: dayAt(etaMin),
  ele_m: sample.ele === null ? null : roundTo(sample.ele, 1),
  color: (there?.bucket ?? UNKNOWN).color,
  ...(there
    ? {
        temp_c: roundTo(there.forecast.temp_c, 1),
        feels_c: roundTo(there.forecast.feels_c, 1),
        rain_mm: roundTo(there.forecast.rain_mm, 2),
        wind_kmh: roundTo(there.forecast.wind_kmh, 1),
        wind_rel: there.relation,
      }
    : noWeatherMet),
});

/**
 * The colour here shows how the wind meets the direction of travel, not the temperature. The
 * heading comes from the route alone, so it is present even without a forecast.
 */
const windArrow = ({ sample, headingDeg, there }: Met): WindArrow => ({
  lat: coordinate(sample.lat),
  lon: coordinate(sample.lon),
  heading_deg: roundTo(headingDeg, 1),
  ...(there
    ? {
        wind_kmh: roundTo(there.forecast.wind_kmh, 1),
        wind_dir_deg: roundTo(there.forecast.wind_dir_deg, 1),
        rel: there.relation,
        color: WIND_COLOURS[there.relation],
      }
    : { wind_kmh: null, wind_dir_deg: null, rel: null, color: null }),
});
