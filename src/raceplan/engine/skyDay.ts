import { HOUR_MS } from '../../base/calendarDays.ts';
import { roundTo } from '../../base/figures.ts';
import { degrees360, RAD } from '../../base/geodesy.ts';
import { either } from '../../base/language.ts';
import { clockText } from './dayMinutes.ts';
import { roundHalfEven } from './rounding.ts';
import { altitude, daynum, moonPos, siderealH, sunPos } from './sunAndMoon.ts';
import { DAY_MIN, fields, hourOf, type NaiveDateTime } from './wallClock.ts';

const SUN_EVENTS = [
  'astronomical_dawn',
  'nautical_dawn',
  'civil_dawn',
  'sunrise',
  'solar_noon',
  'sunset',
  'civil_dusk',
  'nautical_dusk',
  'astronomical_dusk',
] as const;
const MOON_EVENTS = ['moonrise', 'moonset', 'transit'] as const;

export type SunEvent = (typeof SUN_EVENTS)[number];
export type MoonEvent = (typeof MOON_EVENTS)[number];

/**
 * Sun and moon on one calendar day at one place. Each value is the first of its kind on that day, or null. So where the
 * sun sets after midnight, the sunset comes before the sunrise.
 */
export interface SkyEvents {
  /** "HH:MM". */
  sun: Record<SunEvent, string | null>;
  /** Minutes since midnight. */
  sun_min: Record<SunEvent, number | null>;
  moon: Record<MoonEvent, string | null>;
  moon_min: Record<MoonEvent, number | null>;
  moon_phase: string;
  /** 0 to 1. */
  moon_illumination: number;
  moon_age_days: number;
}

export interface SkyDay {
  events: SkyEvents;
  /** Degrees above the horizon. */
  highestSun: number;
}

const HORIZON = -0.833;
const MOON_HORIZON = 0.125;
const STEP_MIN = 4;
const SYNODIC_MONTH_DAYS = 29.530588853;

const PHASES: readonly [below: number, english: string, french: string][] = [
  [22.5, 'new moon', 'nouvelle lune'],
  [67.5, 'waxing crescent', 'premier croissant'],
  [112.5, 'first quarter', 'premier quartier'],
  [157.5, 'waxing gibbous', 'lune gibbeuse croissante'],
  [202.5, 'full moon', 'pleine lune'],
  [247.5, 'waning gibbous', 'lune gibbeuse décroissante'],
  [292.5, 'last quarter', 'dernier quartier'],
  [337.5, 'waning crescent', 'dernier croissant'],
];

/** The moon's phase by its distance from the sun in degrees. */
export function phaseName(elongation: number): string {
  const [, english, french] = PHASES.find(([below]) => degrees360(elongation) < below) ?? PHASES[0]!;
  return either(english, french);
}

type Positions = ReturnType<typeof positionsAt>;

function positionsAt(ms: number) {
  const number = daynum(ms);
  const sun = sunPos(number);
  return { sun, moon: moonPos(number, sun), greenwichH: siderealH(ms, sun) };
}

let lastDay: { midnight: number; positions: Positions[] } | undefined;

/** Every few minutes of a day. The positions are the same for all places, and a ride needs many places on one day. */
function positionsFrom(midnight: number): Positions[] {
  if (lastDay?.midnight !== midnight) {
    const count = DAY_MIN / STEP_MIN + 1;
    const positions = Array.from({ length: count }, (_, i) => positionsAt(midnight + i * STEP_MIN * 60_000));
    lastDay = { midnight, positions };
  }
  return lastDay.positions;
}

/** Sun and moon on that day, by a clock that is `tzOffsetH` hours ahead of UTC. */
export function skyDay(
  year: number,
  month: number,
  day: number,
  lat: number,
  lon: number,
  tzOffsetH: number,
): SkyDay {
  const midnight = Date.UTC(year, month - 1, day) - tzOffsetH * HOUR_MS;
  const positions = positionsFrom(midnight);
  const sun = positions.map((at) => altitude(at.sun, at.greenwichH, lat, lon));
  const moon = positions.map((at) => altitude(at.moon, at.greenwichH, lat, lon));

  const [horizon, civil, nautical, astronomical] = [HORIZON, -6, -12, -18].map((height) =>
    crossings(sun, height),
  );
  const highestSun = Math.max(...sun);
  const highestMoon = Math.max(...moon);
  const moonCrossings = crossings(moon, MOON_HORIZON);
  const sun_min = {
    astronomical_dawn: astronomical!.up,
    nautical_dawn: nautical!.up,
    civil_dawn: civil!.up,
    sunrise: horizon!.up,
    solar_noon: sun.indexOf(highestSun) * STEP_MIN,
    sunset: horizon!.down,
    civil_dusk: civil!.down,
    nautical_dusk: nautical!.down,
    astronomical_dusk: astronomical!.down,
  };
  const moon_min = {
    moonrise: moonCrossings.up,
    moonset: moonCrossings.down,
    transit: highestMoon > MOON_HORIZON ? moon.indexOf(highestMoon) * STEP_MIN : null,
  };

  const noon = positions[DAY_MIN / 2 / STEP_MIN]!;
  const elongation = degrees360(noon.moon.lon - noon.sun.lon);
  const events = {
    sun: written(SUN_EVENTS, sun_min),
    sun_min,
    moon: written(MOON_EVENTS, moon_min),
    moon_min,
    moon_phase: phaseName(elongation),
    moon_illumination: roundTo((1 - Math.cos(elongation * RAD)) / 2, 3),
    moon_age_days: roundTo((SYNODIC_MONTH_DAYS * elongation) / 360, 1),
  };
  return { events, highestSun };
}

const written = <Name extends string>(names: readonly Name[], minutes: Record<Name, number | null>) =>
  Object.fromEntries(
    names.map((name) => [name, minutes[name] === null ? null : clockText(minutes[name])]),
  ) as Record<Name, string | null>;

/** The first minutes at which the altitudes rise above `height` and fall below it. */
export function crossings(altitudes: readonly number[], height: number) {
  const first: { up: number | null; down: number | null } = { up: null, down: null };
  for (let i = 1; i < altitudes.length; i++) {
    const [a, b] = [altitudes[i - 1]! - height, altitudes[i]! - height];
    if (a !== 0 && a < 0 === b < 0) continue;
    const direction = b > a ? 'up' : 'down';
    first[direction] ??= (i - 1 + (a === 0 ? 0 : a / (a - b))) * STEP_MIN;
  }
  return first;
}

/**
 * Whether the sun is down at that minute of the day. On a northern summer night, it may set and rise again soon after
 * midnight, or not set at all.
 */
export function isDark({ events: { sun_min }, highestSun }: SkyDay, minute: number): boolean {
  const { sunrise, sunset } = sun_min;
  if (sunrise === null && sunset === null) return highestSun < HORIZON;
  const isBeforeSunrise = sunrise !== null && minute < sunrise;
  const isAfterSunset = sunset !== null && minute > sunset;
  const setsFirst = sunrise !== null && sunset !== null && sunset < sunrise;
  return setsFirst ? isBeforeSunrise && isAfterSunset : isBeforeSunrise || isAfterSunset;
}

/** Remembers sun and moon for each day. Places within half a degree share the values of the first one. */
export class AstroCache {
  private readonly days = new Map<string, SkyDay>();
  private readonly tz: number;

  /** Expects times by a clock that is `tz` hours ahead of UTC. */
  constructor(tz = 0) {
    this.tz = tz;
  }

  get(time: NaiveDateTime, lat: number, lon: number): SkyDay {
    const { year, month, day } = fields(time);
    const key = [year, month, day, roundHalfEven(lat * 2), roundHalfEven(lon * 2)].join();
    const known = this.days.get(key) ?? skyDay(year, month, day, lat, lon, this.tz);
    this.days.set(key, known);
    return known;
  }

  isDark(time: NaiveDateTime, { lat, lon }: { lat: number; lon: number }): boolean {
    return isDark(this.get(time, lat, lon), hourOf(time) * 60);
  }
}
