import { roundHalfEven } from './rounding.ts';
import { pointFinder, type RoutePoint } from './routePoints.ts';
import { AstroCache, isDark, type SkyEvents } from './skyDay.ts';
import { addSeconds, fields, type NaiveDateTime } from './wallClock.ts';

/** How hard the hours of a ride are. */

export interface KnownTemperature {
  km?: number | null;
  temp_c?: number | null;
}

interface TimedRide {
  start: NaiveDateTime;
  finish: NaiveDateTime;
  /** Where the rider is then. */
  kmAt(time: NaiveDateTime): number;
  points: readonly RoutePoint[];
  tz: number;
  weather: readonly KnownTemperature[];
}

/** One moment of the ride. */
export interface Moment {
  time: NaiveDateTime;
  isDark: boolean;
  /** How hard it is to ride then, 0 to 1. */
  difficulty: number;
  moon: number;
}

const STEP_S = 1200;
/** A full moon lights the road, and yet nobody sleeps at another hour for it. */
const MOON_HELPS = 0.2;

/** From the start to the finish of a ride, every few minutes. */
export function momentsOf({ start, finish, kmAt, points, tz, weather }: TimedRide): Moment[] {
  const pointAt = pointFinder(points);
  const sky = new AstroCache(tz);
  const moments: Moment[] = [];
  for (let time = start; time <= finish; time = addSeconds(time, STEP_S)) {
    const km = kmAt(time);
    const { lat, lon } = pointAt(km);
    const day = sky.get(time, lat, lon);
    const { hour, minute, second } = fields(time);
    const ofDay = hour * 60 + minute + second / 60;
    const moonlight = moonUp(day.events, ofDay) ? day.events.moon_illumination : 0;
    const isNight = isDark(day, ofDay);
    const darkness = isNight ? 1 - MOON_HELPS * moonlight : 0;
    const celsius = tempAt(weather, km);
    const cold = celsius === null ? 0 : Math.min(1, Math.max(0, (10 - celsius) / 15));
    moments.push({
      time,
      isDark: isNight,
      difficulty: Math.min(1, 0.5 * circadian(hour + minute / 60) + 0.5 * darkness + 0.2 * cold),
      moon: roundHalfEven(day.events.moon_illumination, 2),
    });
  }
  return moments;
}

/** 1 at half past four in the morning, 0 twelve hours later. */
const circadian = (hour: number) => 0.5 * (1 + Math.cos((2 * Math.PI * (hour - 4.5)) / 24));

export function moonUp({ moon_min: { moonrise, moonset, transit } }: SkyEvents, minute: number): boolean {
  const isAfterRise = moonrise !== null && minute >= moonrise;
  const isBeforeSet = moonset !== null && minute <= moonset;
  if (moonrise === null && moonset === null) return transit !== null;
  const risesFirst = moonrise !== null && moonset !== null && moonrise <= moonset;
  return risesFirst ? isAfterRise && isBeforeSet : isAfterRise || isBeforeSet;
}

export function tempAt(weather: readonly KnownTemperature[], km: number): number | null {
  const apart = (row: KnownTemperature) => Math.abs((row.km ?? 0) - km);
  const [first, ...others] = weather;
  return first
    ? (others.reduce((near, row) => (apart(row) < apart(near) ? row : near), first).temp_c ?? null)
    : null;
}

/** The moments of each stretch of darkness. */
export function nightsOf(moments: readonly Moment[]): Moment[][] {
  const nights: Moment[][] = [];
  moments.forEach((moment, i) => {
    if (!moment.isDark) return;
    if (moments[i - 1]?.isDark) nights.at(-1)!.push(moment);
    else nights.push([moment]);
  });
  return nights;
}

export const hardestOf = (night: readonly Moment[]): Moment =>
  night.reduce((worst, moment) => (moment.difficulty > worst.difficulty ? moment : worst));
