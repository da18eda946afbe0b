import { expect, test } from 'vitest';
import { planWeatherRoute } from '../engine/routeWeather.ts';
import { askForecast } from '../test/forecastService.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { darkRows, rideHours } from './rideHours.ts';

const date = { y: 2026, mo: 12, d: 21 };

async function hoursOf(km: number, start: string) {
  const plan = await planWeatherRoute(straightRoute(km), { date, start, pace_kmh: 20 }, askForecast);
  if (!plan.ok) throw new Error(plan.error);
  return rideHours(plan, darkRows(plan));
}

test('each hour says where it begins, and how heavy its rain gets', async () => {
  const hours = await hoursOf(50, '07:30');
  expect(hours.map(({ eta, km, rainMm, isDark }) => [eta, km, rainMm, isDark])).toEqual([
    ['07:30', 0, 0, false],
    ['08:30', 20, 1.26, false],
    ['09:30', 40, 1.26, false],
  ]);
  expect(hours[0]).toMatchObject({ wind: 'headwind', windKmh: 20 });
});

test('a ride through the night has several hours in each row', async () => {
  const hours = await hoursOf(400, '12:30');
  expect(hours.map(({ eta }) => eta).slice(0, 4)).toEqual(['12:30', '14:30', '16:30', '18:30']);
  expect(hours.map(({ day }) => day).join('')).toBe('00000011111');
  expect(hours.map(({ isDark }) => isDark).join()).toBe(
    'false,false,true,true,true,true,true,true,true,true,false',
  );
});
