import { bytesToUtf8 } from '../../base/bytes.ts';
import { HOUR_MS, utcDay } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';

/** Where somebody will be at an instant. */
export interface ForecastSample {
  lat: number;
  lon: number;
  /** Milliseconds. */
  eta_dt: number;
}

export interface ForecastRow {
  temp_c: number;
  feels_c: number;
  /** Of the hour. */
  rain_mm: number;
  wind_kmh: number;
  /** Where it comes from. */
  wind_dir_deg: number;
}

/** All of it, or nothing: where there is no forecast. */
export type OrNone<Values> = Values | { [Name in keyof Values]: null };

/** Asks the forecast service with that query; null when it refuses. Rejects when no answer came. */
export type AskForecast = (query: string) => Promise<Uint8Array | null>;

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

/** Their places stand in the request's address, of which many a server reads no more than 8,000 letters. */
const MOST_PLACES = 250;

/**
 * One request for all of them, but for a very long way. A place or an hour that the service lacks has none; null when it
 * refuses or knows nothing at all.
 */
export async function openMeteoFetch(
  samples: readonly ForecastSample[],
  ask: AskForecast,
): Promise<(ForecastRow | null)[] | null> {
  const rows: (ForecastRow | null)[] = [];
  for (let from = 0; from < samples.length; from += MOST_PLACES) {
    const part = await fetchPart(samples.slice(from, from + MOST_PLACES), ask);
    if (!part) return null;
    rows.push(...part);
  }
  return rows.length && rows.every((row) => row === null) ? null : rows;
}

async function fetchPart(
  samples: readonly ForecastSample[],
  ask: AskForecast,
): Promise<(ForecastRow | null)[] | null> {
  const answer = await ask(queryFor(samples));
  if (answer === null) return null;
  // One place alone comes without a list.
  const places = [JSON.parse(bytesToUtf8(answer))].flat() as ({ hourly?: Hourly } | null)[];
  return samples.map((sample, i) => rowAt(places[i]?.hourly, sample.eta_dt));
}

function queryFor(samples: readonly ForecastSample[]): string {
  const times = samples.map(({ eta_dt }) => eta_dt);
  const listed = (axis: 'lat' | 'lon') => samples.map((sample) => sample[axis].toFixed(4)).join(',');
  return new URLSearchParams({
    latitude: listed('lat'),
    longitude: listed('lon'),
    hourly: HOURLY,
    timezone: 'UTC',
    start_date: utcDay(Math.min(...times)),
    end_date: utcDay(Math.max(...times)),
  }).toString();
}

/** The hour nearest to the instant, the earlier one of two. */
function rowAt(hourly: Hourly | undefined, ms: number): ForecastRow | null {
  if (!hourly) return null;
  let nearest = 0;
  let leastMs = Number.POSITIVE_INFINITY;
  hourly.time.forEach((text, i) => {
    const apartMs = Math.abs(Date.parse(`${text}Z`) - ms);
    if (apartMs >= leastMs) return;
    leastMs = apartMs;
    nearest = i;
  });
  if (leastMs > HOUR_MS) return null;
  const at = (values: readonly (number | null)[] | undefined) => values?.[nearest] ?? null;
  const temp_c = at(hourly.temperature_2m);
  const feels_c = at(hourly.apparent_temperature);
  const wind_kmh = at(hourly.wind_speed_10m);
  const wind_dir_deg = at(hourly.wind_direction_10m);
  const rain_mm = at(hourly.precipitation);
  return temp_c === null || feels_c === null || rain_mm === null || wind_kmh === null || wind_dir_deg === null
    ? null
    : { temp_c, feels_c, rain_mm, wind_kmh, wind_dir_deg };
}

/** A stretch of the way, in km. */
export type Stretch = readonly [fromKm: number, toKm: number];

/** Where the forecast is missing: from such a place to the next one that has it, or to the end. `kms` go up. */
export function stretchesWithout(rows: readonly unknown[], kms: readonly number[]): Stretch[] {
  const gaps: [number, number][] = [];
  rows.forEach((row, i) => {
    if (row !== null) return;
    const to = kms[i + 1] ?? kms[i]!;
    if (i > 0 && rows[i - 1] === null) gaps.at(-1)![1] = to;
    else gaps.push([kms[i]!, to]);
  });
  return gaps;
}

export const noForecast = (): string =>
  either(
    'The weather service gave no forecast for this route. Try again in a while.',
    'Le service météo n’a pas donné de prévision pour ce parcours. Réessayez dans un moment.',
  );
