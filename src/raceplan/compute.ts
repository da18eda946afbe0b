import { workerCalls } from '../base/workerCalls.ts';
import { phone } from '../phone/phone.ts';
import { serviceAddress } from '../phone/serviceAddresses.ts';
import { withTimeout } from '../phone/withTimeout.ts';
import type { AskForecast } from './engine/forecast.ts';
import type { plannerFunctions } from './plannerFunctions.ts';

/** Computes aside from the screen; the worker keeps the route that it read last. */
export const compute = workerCalls<typeof plannerFunctions>(
  () => new Worker(new URL('./plannerWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./plannerFunctions.ts')).plannerFunctions,
);

const FORECAST_LIMIT_MS = 30_000;

/** What the worker can't do itself: it is called back for it. */
export const askForecast: AskForecast = async (query) => {
  const url = `${serviceAddress('openMeteo')}/v1/forecast?${query}`;
  const response = await withTimeout(phone().http({ url }), FORECAST_LIMIT_MS, 'The forecast');
  return response.ok ? response.bytes() : null;
};
