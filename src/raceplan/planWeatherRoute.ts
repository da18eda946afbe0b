import { phone } from '../phone/phone.ts';
import { askForecast, compute } from './compute.ts';
import type { Outcome } from './engine/outcome.ts';
import { packPoints } from './engine/packedPoints.ts';
import type { RoutePoint } from './engine/routePoints.ts';
import type { RouteWeather, RouteWeatherOptions } from './engine/routeWeather.ts';

/**
 * The weather on the way for somebody who rides or walks the route at that average speed. Without a date, it is for
 * today in UTC. Rejects when the forecast service can't be reached.
 */
export async function planWeatherRoute(
  points: readonly RoutePoint[],
  options: Partial<RouteWeatherOptions> = {},
): Promise<Outcome<RouteWeather>> {
  const today = new Date(phone().clock.now());
  const date = { y: today.getUTCFullYear(), mo: today.getUTCMonth() + 1, d: today.getUTCDate() };
  return compute('routeWeather', packPoints(points), { date, ...options }, askForecast);
}
