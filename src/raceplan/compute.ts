import { DAY_MS, HOUR_MS } from '../base/calendarDays.ts';
import { workerCalls } from '../base/workerCalls.ts';
import { perPhone, phone } from '../phone/phone.ts';
import { askOpenMeteo } from '../weather/weatherRequests.ts';
import { type AskForecast, type AskService, type ForecastPlace, openMeteoFetch } from './engine/forecast.ts';
import { DAYS_AHEAD } from './forecastGap.ts';
import type { plannerFunctions } from './plannerFunctions.ts';

/** Computes aside from the screen; the worker keeps the route that it read last. */
export const compute = workerCalls<typeof plannerFunctions>(
  () => new Worker(new URL('./plannerWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./plannerFunctions.ts')).plannerFunctions,
);

/** The service reckons anew every few hours. */
const KNOWN_FOR_MS = HOUR_MS;

/** For other start times, and other days of the same ride. */
const known = perPhone(() => ({ places: [] as ForecastPlace[], sinceMs: 0 }));

/** What the worker can't do itself: it is called back for it. */
export const askForecast: AskForecast = async (samples) => {
  const nowMs = phone().clock.now();
  if (nowMs - known().sinceMs > KNOWN_FOR_MS) Object.assign(known(), { places: [], sinceMs: nowMs });
  // For a single day beyond its reach, the service would refuse all others too.
  const endMs = (Math.floor(nowMs / DAY_MS) + DAYS_AHEAD + 1) * DAY_MS;
  const within = samples.filter(({ eta_dt }) => eta_dt < endMs);
  if (!within.length) return null;
  const rows = await openMeteoFetch(within, askService, known().places).catch((error) => {
    // The sign-in page of a public network, for one, is no forecast.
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
