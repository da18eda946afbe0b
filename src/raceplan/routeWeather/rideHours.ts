import { sumOf } from '../../base/lists.ts';
import type { OrNone } from '../engine/forecast.ts';
import { hasForecast, type RouteWeather } from '../engine/routeWeather.ts';
import type { WindRelation } from '../engine/wind.ts';

/** What the rider meets in one hour, or in several hours of a long ride. */
export type RideHour = HourOnTheWay & OrNone<HourForecast>;

interface HourOnTheWay {
  /** Where and when it begins. */
  eta: string;
  day: number;
  km: number;
  lat: number;
  lon: number;
  headingDeg: number;
  isDark: boolean;
}

interface HourForecast {
  tempC: number;
  /** The most rain in an hour. */
  rainMm: number;
  windKmh: number;
  /** How the wind blows most of the time. */
  wind: WindRelation;
}

const MOST_ROWS = 14;
const STEPS_H = [1, 2, 3, 4, 6, 12, 24];

/** Less than this isn't worth a jacket, and isn't drawn. */
export const LEAST_RAIN_MM = 0.05;

/** Whether the sun is down at each row of the profile. */
export const darkRows = ({ profile, dark }: RouteWeather): boolean[] =>
  profile.map(({ eta_min }) => dark.some(([from, to]) => from <= eta_min && eta_min <= to));

export function rideHours({ profile, wind_arrows }: RouteWeather, dark: readonly boolean[]): RideHour[] {
  const startMin = profile[0]!.eta_min;
  const hours = (profile.at(-1)!.eta_min - startMin) / 60;
  const stepMin = 60 * (STEPS_H.find((step) => hours / step < MOST_ROWS) ?? 24);
  const stepAt = (i: number) => Math.floor((profile[i]!.eta_min - startMin) / stepMin);
  const firsts = [...profile.keys()].filter((i) => i === 0 || stepAt(i) > stepAt(i - 1));
  return firsts.map((first, step) => {
    const { eta, day, dist_m } = profile[first]!;
    const { lat, lon, heading_deg } = wind_arrows[first]!;
    const known = profile.slice(first, firsts[step + 1]).filter(hasForecast);
    const [begins] = known;
    return {
      eta,
      day,
      km: dist_m / 1000,
      lat,
      lon,
      headingDeg: heading_deg,
      isDark: dark[first]!,
      ...(begins
        ? {
            tempC: begins.temp_c,
            rainMm: Math.max(...known.map(({ rain_mm }) => rain_mm)),
            windKmh: sumOf(known.map(({ wind_kmh }) => wind_kmh)) / known.length,
            wind: mostOften(known.map(({ wind_rel }) => wind_rel)),
          }
        : { tempC: null, rainMm: null, windKmh: null, wind: null }),
    };
  });
}

/** The most frequent wind. Of two that are equally frequent, the worse one counts. */
function mostOften(winds: readonly WindRelation[]): WindRelation {
  const count = (relation: WindRelation) => winds.filter((wind) => wind === relation).length;
  const [worst] = (['headwind', 'crosswind', 'tailwind'] as const).toSorted((a, b) => count(b) - count(a));
  return worst!;
}
