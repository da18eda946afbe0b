import { DAY_MS, HOUR_MS } from '../base/calendarDays.ts';
import { workerCalls } from '../base/workerCalls.ts';
import { perPhone, phone } from '../phone/phone.ts';
import { askOpenMeteo } from '../weather/weatherRequests.ts';
import { type AskForecast, type AskService, type ForecastPlace, openMeteoFetch } from './engine/forecast.ts';
import { DAYS_AHEAD } from './forecastGap.ts';
import type { plannerFunctions } from './plannerFunctions.ts';

/** Computes in a worker, so that the screen doesn't freeze. The worker keeps the last route that it read. */
export const compute = workerCalls<typeof plannerFunctions>(
  () => new Worker(new URL('./plannerWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./plannerFunctions.ts')).plannerFunctions,
);

/** The service updates its forecast every few hours. */
const KNOWN_FOR_MS = HOUR_MS;

/** Forecasts already received. They are reused for other start times, and for other days of the same ride. */
const known = perPhone(() => ({ places: [] as ForecastPlace[], sinceMs: 0 }));

/** The worker can't ask the service itself, so it calls this function. */
export const askForecast: AskForecast = async (samples) => {
  const nowMs = phone().clock.now();
  if (nowMs - known().sinceMs > KNOWN_FOR_MS) Object.assign(known(), { places: [], sinceMs: nowMs });
  // If a single day is beyond its reach, the service refuses all of them.
  const endMs = (Math.floor(nowMs / DAY_MS) + DAYS_AHEAD + 1) * DAY_MS;
  const within = samples.filter(({ eta_dt }) => eta_dt < endMs);
  if (!within.length) return null;
  const rows = await openMeteoFetch(within, askService, known().places).catch((error) => {
    // The answer isn't a forecast, but for instance the sign-in page of a public network.
    if (error instanceof SyntaxError) return null;
    throw error;
  });
  const rowOf = new Map(within.map((sample, i) => [sample, rows?.[i] ?? null]));
  return rows && samples.map((sample) => rowOf.get(sample) ?? null);
};

const askService: AskService = async (query) => {
  const response = await askOpenMeteo(query);
  return response.ok ? response.bytes() : null;
};
