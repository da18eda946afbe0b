import { bytesToUtf8 } from '../../base/bytes.ts';
import { utcDay } from '../../base/calendarDays.ts';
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

/** One request for all of them, but for a very long way. None when the service refuses or lacks one of the values. */
export async function openMeteoFetch(
  samples: readonly ForecastSample[],
  ask: AskForecast,
): Promise<ForecastRow[] | null> {
  const rows: ForecastRow[] = [];
  for (let from = 0; from < samples.length; from += MOST_PLACES) {
    const part = await fetchPart(samples.slice(from, from + MOST_PLACES), ask);
    if (!part) return null;
    rows.push(...part);
  }
  return rows;
}

async function fetchPart(
  samples: readonly ForecastSample[],
  ask: AskForecast,
): Promise<ForecastRow[] | null> {
  const answer = await ask(queryFor(samples));
  if (answer === null) return null;
  // One place alone comes without a list.
  const places = [JSON.parse(bytesToUtf8(answer))].flat() as ({ hourly?: Hourly } | null)[];
  const rows = samples.map((sample, i) => rowAt((places[i] ?? places.at(-1))?.hourly, sample.eta_dt));
  return rows.every((row) => row !== null) ? rows : null;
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
  const at = (values: readonly (number | null)[]) => values[nearest] ?? null;
  const temp_c = at(hourly.temperature_2m);
  const feels_c = at(hourly.apparent_temperature);
  const wind_kmh = at(hourly.wind_speed_10m);
  const wind_dir_deg = at(hourly.wind_direction_10m);
  if (temp_c === null || feels_c === null || wind_kmh === null || wind_dir_deg === null) return null;
  return { temp_c, feels_c, rain_mm: at(hourly.precipitation) ?? 0, wind_kmh, wind_dir_deg };
}

export const noForecast = (): string =>
  either(
    'The weather service gave no forecast for this route. Try again in a while.',
    'Le service météo n’a pas donné de prévision pour ce parcours. Réessayez dans un moment.',
  );
