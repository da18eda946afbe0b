import { bytesToUtf8 } from '../../base/bytes.ts';
import { DAY_MS, HOUR_MS, utcDay } from '../../base/calendarDays.ts';
import { clamp } from '../../base/figures.ts';
import { haversineM } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import type { WindRelation } from './wind.ts';

/** Where somebody will be, and when. */
export interface ForecastSample {
  lat: number;
  lon: number;
  /** Metres. */
  ele?: number | null;
  /** Milliseconds. */
  eta_dt: number;
}

export interface ForecastRow {
  temp_c: number;
  feels_c: number;
  /** During the hour. */
  rain_mm: number;
  wind_kmh: number;
  /** Where it comes from. */
  wind_dir_deg: number;
}

/** All values, or null for each of them where there is no forecast. */
export type OrNone<Values> = Values | { [Name in keyof Values]: null };

/** What the rider meets at a place. */
export interface WeatherMet {
  temp_c: number;
  feels_c: number;
  rain_mm: number;
  wind_kmh: number;
  wind_rel: WindRelation;
}

export const noWeatherMet = { temp_c: null, feels_c: null, rain_mm: null, wind_kmh: null, wind_rel: null };

/**
 * Returns a row for each sample: null where the forecast doesn't reach. Returns null when the service gives no
 * forecast at all. Rejects when no answer comes, or when the service says why it refuses.
 */
export type AskForecast = (samples: readonly ForecastSample[]) => Promise<(ForecastRow | null)[] | null>;

/** Asks the forecast service with that query; null when it refuses. */
export type AskService = (query: string) => Promise<Uint8Array | null>;

interface Hourly {
  time: string[];
  temperature_2m: (number | null)[];
  apparent_temperature: (number | null)[];
  precipitation: (number | null)[];
  wind_speed_10m: (number | null)[];
  wind_direction_10m: (number | null)[];
}

const HOURLY =
  'temperature_2m,apparent_temperature,precipitation,wind_speed_10m,wind_direction_10m,weather_code';

/** The hourly forecast for a place, which also counts for everything near it. */
export interface ForecastPlace {
  lat: number;
  lon: number;
  ele?: number | null;
  /** The days asked for, from the first midnight to the last one. */
  fromMs: number;
  untilMs: number;
  hourly: Hourly | undefined;
}

/** All places are part of the request's address, and many servers accept no more than 8,000 characters. */
const MOST_PLACES = 250;
/** The service allows 600 places a minute, for all of the app's requests together. */
const MOST_PLACES_OF_RIDE = 400;
/** Forecasts have no finer grid than this, but temperature falls quickly with height. */
const NEAR = { m: 10_000, up: 200 };

/**
 * The forecast for each sample. The service counts each place as a request, so it is asked for one place every ten to
 * twenty kilometres, and for none that is already in `known`. New places are added there.
 */
export async function openMeteoFetch(
  samples: readonly ForecastSample[],
  ask: AskService,
  known: ForecastPlace[] = [],
): Promise<(ForecastRow | null)[] | null> {
  if (!samples.length) return [];
  const times = samples.map(({ eta_dt }) => eta_dt);
  const days = { fromMs: dayStart(Math.min(...times)), untilMs: dayStart(Math.max(...times)) + DAY_MS };
  const wanted = newPlaces(samples, known);
  const places = [...known];
  for (let from = 0; from < wanted.length; from += MOST_PLACES) {
    const asked = wanted.slice(from, from + MOST_PLACES);
    const answer = await ask(queryFor(asked, days));
    if (answer === null) return null;
    // A single place comes without a list around it.
    const answers = [JSON.parse(bytesToUtf8(answer))].flat() as ({ hourly?: Hourly } | null)[];
    const come = asked.map(({ lat, lon, ele }, i) => ({
      lat,
      lon,
      ele,
      ...days,
      hourly: answers[i]?.hourly,
    }));
    places.push(...come);
    known.push(...come.filter(({ hourly }) => hourly));
  }
  const rows = samples.map((sample) => rowAt(nearest(sample, places)?.hourly, sample.eta_dt));
  return rows.every((row) => row === null) ? null : rows;
}

const dayStart = (ms: number) => Math.floor(ms / DAY_MS) * DAY_MS;

type Spot = Pick<ForecastSample, 'lat' | 'lon' | 'ele'>;

/** How far apart two places are. At 1, the forecast for one just about holds for the other. */
function apart(a: Spot, b: Spot): number {
  const up = a.ele == null || b.ele == null ? 0 : a.ele - b.ele;
  return Math.hypot(haversineM(a.lat, a.lon, b.lat, b.lon) / NEAR.m, up / NEAR.up);
}

const covers = ({ fromMs, untilMs }: ForecastPlace, ms: number) => fromMs <= ms && ms < untilMs;

/** A degree of latitude in the same unit. It rules out most places without measuring the distance. */
const DEGREE_APART = 111_000 / NEAR.m;

function nearest(sample: ForecastSample, places: readonly ForecastPlace[]): ForecastPlace | undefined {
  let found: ForecastPlace | undefined;
  let least = Number.POSITIVE_INFINITY;
  for (const place of places) {
    if (Math.abs(place.lat - sample.lat) * DEGREE_APART >= least || !covers(place, sample.eta_dt)) continue;
    const away = apart(sample, place);
    if (away >= least) continue;
    least = away;
    found = place;
  }
  return found;
}

/** The samples to ask for: those that are near no known place, and near no other sample in the list. */
function newPlaces(samples: readonly ForecastSample[], known: readonly ForecastPlace[]): ForecastSample[] {
  let reach = 1;
  while (placesWithin(reach, samples, []).length > MOST_PLACES_OF_RIDE) reach *= 1.5;
  return placesWithin(reach, samples, known);
}

function placesWithin(
  reach: number,
  samples: readonly ForecastSample[],
  known: readonly ForecastPlace[],
): ForecastSample[] {
  const found: ForecastSample[] = [];
  for (const sample of samples) {
    const isNear = (place: Spot) =>
      Math.abs(place.lat - sample.lat) * DEGREE_APART <= reach && apart(sample, place) <= reach;
    // The last place found is the most likely to be near.
    if (found.findLast(isNear) || known.some((place) => covers(place, sample.eta_dt) && isNear(place)))
      continue;
    found.push(sample);
  }
  return found;
}

function queryFor(places: readonly Spot[], { fromMs, untilMs }: { fromMs: number; untilMs: number }): string {
  const listed = (axis: 'lat' | 'lon') => places.map((place) => place[axis].toFixed(4)).join(',');
  return new URLSearchParams({
    latitude: listed('lat'),
    longitude: listed('lon'),
    hourly: HOURLY,
    timezone: 'UTC',
    start_date: utcDay(fromMs),
    end_date: utcDay(untilMs - 1),
  }).toString();
}

/** The forecast for the hour nearest to the instant; halfway between two, for the earlier one. */
function rowAt(hourly: Hourly | undefined, ms: number): ForecastRow | null {
  if (!hourly) return null;
  const firstMs = Date.parse(`${hourly.time[0]}Z`);
  const hour = clamp(Math.ceil((ms - firstMs) / HOUR_MS - 0.5), 0, hourly.time.length - 1);
  if (!(Math.abs(firstMs + hour * HOUR_MS - ms) <= HOUR_MS)) return null;
  const at = (values: readonly (number | null)[] | undefined) => values?.[hour] ?? null;
  const temp_c = at(hourly.temperature_2m);
  const feels_c = at(hourly.apparent_temperature);
  const wind_kmh = at(hourly.wind_speed_10m);
  const wind_dir_deg = at(hourly.wind_direction_10m);
  const rain_mm = at(hourly.precipitation);
  return temp_c === null || feels_c === null || rain_mm === null || wind_kmh === null || wind_dir_deg === null
    ? null
    : { temp_c, feels_c, rain_mm, wind_kmh, wind_dir_deg };
}

export const noForecast = (): string =>
  either(
    'The weather service gave no forecast for this route. Try again in a while.',
    'Le service météo n’a pas donné de prévision pour cet itinéraire. Réessayez dans un moment.',
  );
