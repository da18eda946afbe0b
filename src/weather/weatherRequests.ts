import { HOUR_MS } from '../base/calendarDays.ts';
import type { Place } from '../base/geodesy.ts';
import { either } from '../base/language.ts';
import { type Answer, asRecord, firstText, listOf, numberOr0 } from '../phone/answers.ts';
import { type HttpRequest, type HttpResponse, UNREACHABLE } from '../phone/http.ts';
import { httpWithin } from '../phone/httpWithin.ts';
import { codeOf } from '../phone/nativeModules.ts';
import { perPhone, phone } from '../phone/phone.ts';
import { agentWithContact, type ServiceName, serviceAddress } from '../phone/serviceAddresses.ts';

/**
 * Requests to outside services for the weather card. A failed request gives no value, except for the weather itself.
 */

export interface DayForecast {
  /** "YYYY-MM-DD". */
  date: string;
  /** °C. */
  high: number;
  low: number;
  /** WMO code; -1 if missing. */
  code: number;
}

export interface WeatherData {
  /** °C. */
  currentTemperature: number;
  currentWeatherCode: number;
  /** km/h. */
  windSpeed: number;
  /** Degrees. */
  windDirection: number | null;
  todayHigh: number;
  todayLow: number;
  forecast: DayForecast[];
}

const AGENT = { 'User-Agent': 'dravik/2.0' };

/** Short, because the weather waits for its place. */
const SHORT_PATIENCE_MS = 5000;

async function ask(
  request: HttpRequest,
  onRefusal: (status: number) => void = () => {},
): Promise<Answer | null> {
  try {
    const response = await httpWithin(SHORT_PATIENCE_MS, request);
    if (!response.ok) onRefusal(response.status);
    return response.ok ? asRecord(await response.json()) : null;
  } catch {
    return null;
  }
}

const PATIENCE_MS = 30_000;

/** Rejects with a text for people, even when the service's limit was exceeded. */
export async function askOpenMeteo(
  query: URLSearchParams | string,
  about: 'forecast' | 'archive' = 'forecast',
): Promise<HttpResponse> {
  const service = serviceAddress(about === 'archive' ? 'openMeteoArchive' : 'openMeteo');
  const url = `${service}/v1/${about}?${query}`;
  const who = either('The weather service', 'Le service météo');
  const response = await httpWithin(PATIENCE_MS, { url }, who).catch((error) => {
    throw codeOf(error) === UNREACHABLE ? new Error(silent(), { cause: error }) : error;
  });
  if (response.status === 429) throw new Error(askedTooOften(await response.text()));
  return response;
}

const silent = () =>
  either(
    'The weather service can’t be reached right now.',
    'Le service météo est injoignable pour l’instant.',
  );

/** The service has limits per minute, hour and day. The reason names the one that was exceeded. */
function askedTooOften(reason: string): string {
  const isFor = (span: RegExp) => span.test(reason);
  const [english, french] = isFor(/daily|tomorrow/i)
    ? ['tomorrow', 'demain']
    : isFor(/hour/i)
      ? ['in an hour', 'dans une heure']
      : ['in a minute', 'dans une minute'];
  return either(
    `The weather service has had too many requests. Try again ${english}.`,
    `Le service météo a été trop sollicité. Réessayez ${french}.`,
  );
}

const refused = () =>
  new Error(
    either(
      'The weather service has no forecast right now.',
      'Le service météo n’a pas de prévisions pour l’instant.',
    ),
  );

/** If there is no forecast, it fails with the reason. */
export async function fetchWeather(latitude: number, longitude: number): Promise<WeatherData> {
  const query = new URLSearchParams({
    latitude: String(latitude),
    longitude: String(longitude),
    current: 'temperature_2m,weather_code,wind_speed_10m,wind_direction_10m',
    daily: 'temperature_2m_max,temperature_2m_min,weather_code',
    timezone: 'auto',
    forecast_days: '3',
  });
  const response = await askOpenMeteo(query);
  if (!response.ok) throw refused();
  const answer = asRecord(await response.json().catch(() => null));
  const forecast = daysOf(asRecord(answer.daily));
  if (!answer.current || !forecast[0]) throw refused();
  const current = asRecord(answer.current);
  return {
    currentTemperature: numberOr0(current.temperature_2m),
    currentWeatherCode: weatherCode(current.weather_code),
    windSpeed: numberOr0(current.wind_speed_10m),
    windDirection: typeof current.wind_direction_10m === 'number' ? current.wind_direction_10m : null,
    todayHigh: forecast[0].high,
    todayLow: forecast[0].low,
    forecast,
  };
}

const weatherCode = (value: unknown) => (typeof value === 'number' ? value : -1);

const daysOf = (daily: Answer): DayForecast[] =>
  listOf(daily.time).map((date, index) => ({
    date: String(date),
    high: numberOr0(listOf(daily.temperature_2m_max)[index]),
    low: numberOr0(listOf(daily.temperature_2m_min)[index]),
    code: weatherCode(listOf(daily.weather_code)[index]),
  }));

/** "" if the service knows none or doesn't answer. */
export const fetchPlaceName = async (latitude: number, longitude: number): Promise<string> =>
  (await askPlaceName(latitude, longitude)) ?? '';

/** The service permanently blocks apps that continue to ask after a refusal. */
const names = perPhone(() => ({ restsUntilMs: 0 }));

/** "" if the service knows none; null if it doesn't answer. */
export async function askPlaceName(latitude: number, longitude: number): Promise<string | null> {
  const nowMs = phone().clock.now();
  if (nowMs < names().restsUntilMs) return null;
  const query = new URLSearchParams({
    lat: String(latitude),
    lon: String(longitude),
    format: 'json',
    zoom: '10',
  });
  const headers = { 'User-Agent': agentWithContact(AGENT['User-Agent']) };
  const url = `${serviceAddress('nominatim')}/reverse?${query}`;
  const answer = await ask({ url, headers }, (status) => {
    if (status === 403 || status === 429) names().restsUntilMs = nowMs + HOUR_MS;
  });
  if (!answer) return null;
  const { city, town, village, municipality, county } = asRecord(answer.address);
  return firstText(city, town, village, municipality, county);
}

/** The approximate place of the phone's internet connection. */
export async function detectLocationFromIp(): Promise<Place | null> {
  const services: [ServiceName, string][] = [
    ['ipLocation', '/json/'],
    ['ipLocationFallback', '/v1/ip/geo.json'],
  ];
  for (const [service, path] of services) {
    const answer = await ask({ url: `${serviceAddress(service)}${path}`, headers: AGENT });
    if (!answer || answer.error) continue;
    const [lat, lon] = [degreesOf(answer.latitude), degreesOf(answer.longitude)];
    if (lat !== null && lon !== null) return { lat, lon };
  }
  return null;
}

/** A number, or a text that reads as one. */
function degreesOf(value: unknown): number | null {
  const isGiven = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isGiven && Number.isFinite(Number(value)) ? Number(value) : null;
}
