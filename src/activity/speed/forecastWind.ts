/*
 * Finds the mean wind during a session by asking Open-Meteo for hourly values at the track's
 * average position. The forecast and the archive are tried one after the other, and the first that
 * yields a wind ends the search. Failed requests, unreadable answers and answers without usable
 * hours all lead on to the next source, and finally to null.
 */
import { HOUR_MS, utcDay } from '../../base/calendarDays.ts';
import { longitudeBeside } from '../../base/geodesy.ts';
import type { SpeedPoint } from '../../library/formats/speedPoints.ts';
import { phone } from '../../phone/phone.ts';
import { askOpenMeteo } from '../../weather/weatherRequests.ts';
import { moyenneCirc } from './headings.ts';

export interface ForecastWind {
  /** The direction from which the wind came. */
  dir: number;
  /** The mean speed in km/h. */
  vitesse: number;
}

const FORECAST_REACH_MS = 60 * 24 * HOUR_MS;

/**
 * Parallel lists: the same index in all three belongs to the same hour.
 */
interface Hourly {
  time: string[];
  wind_direction_10m: (number | null)[];
  wind_speed_10m: (number | null)[];
}

/**
 * The wind at the session's place and time, or null when neither the forecast nor the archive has it. `onTrouble` is
 * called with the error when one couldn't be reached.
 */
export async function fetchMeteoVent(
  points: readonly SpeedPoint[],
  onTrouble: (error: unknown) => void = () => {},
): Promise<ForecastWind | null> {
  const first = points[0];
  const last = points.at(-1);
  if (!first || !last || points.length < 2) return null;
  const query = queryFor(points, first.time, last.time);
  // Decides only the order: a session that ended less than 60 days ago asks the forecast first, an
  // older one the archive.
  const isRecent = phone().clock.now() - last.time < FORECAST_REACH_MS;
  for (const about of isRecent ? (['forecast', 'archive'] as const) : (['archive', 'forecast'] as const)) {
    const response = await askOpenMeteo(query, about).catch(onTrouble);
    if (!response?.ok) continue;
    try {
      const { hourly } = await response.json<{ hourly?: Hourly }>();
      // The extra hour on both sides lets a short session find hourly values: 14:10 to 14:40
      // accepts 14:00 and 15:00.
      const wind = hourly && windDuring(hourly, first.time - HOUR_MS, last.time + HOUR_MS);
      if (wind) return wind;
    } catch {
      // The other one may have it.
    }
  }
  return null;
}

function queryFor(points: readonly SpeedPoint[], startMs: number, endMs: number): string {
  // Thins long tracks before averaging: 1000 points give a step of 5 and 200 samples. Below 400
  // points, all are used.
  const step = Math.max(1, Math.floor(points.length / 200));
  const sample = points.filter((_, i) => i % step === 0);
  const mean = (axis: 'lat' | 'lon') => sample.reduce((sum, point) => sum + point[axis], 0) / sample.length;
  return [
    `latitude=${mean('lat').toFixed(4)}`,
    `longitude=${longitudeBeside(mean('lon'), 0).toFixed(4)}`,
    `start_date=${utcDay(startMs)}`,
    `end_date=${utcDay(endMs)}`,
    'hourly=wind_direction_10m,wind_speed_10m',
    'timezone=GMT',
  ].join('&');
}

function windDuring(hourly: Hourly, fromMs: number, toMs: number): ForecastWind | null {
  const winds: [number, number][] = [];
  hourly.time.forEach((text, at) => {
    // The query asks for GMT, but Date.parse reads a time without an offset as local time, so a Z
    // is added where none is given.
    const time = Date.parse(/(Z|[+-]\d\d:?\d\d)$/.test(text) ? text : `${text}Z`);
    const direction = hourly.wind_direction_10m[at] ?? null;
    const speed = hourly.wind_speed_10m[at] ?? null;
    if (direction !== null && speed !== null && time >= fromMs && time <= toMs)
      winds.push([direction, speed]);
  });
  // Directions are weighted by speed, with at least 0.1 so that calm hours still count. The mean
  // speed below uses the unraised values.
  const { dir } = moyenneCirc(winds.map(([direction, speed]) => [direction, Math.max(speed, 0.1)]));
  if (dir === null) return null;
  return { dir, vitesse: winds.reduce((sum, [, speed]) => sum + speed, 0) / winds.length };
}
