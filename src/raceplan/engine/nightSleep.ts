/*
 * Turns a wanted amount of sleep into windows that each have a clock time, a place, the weather
 * and a reason. The start, the route, the controls and the finish are checked first, in that
 * order. `sleepOnRide` then decides where and how long the rider sleeps, and `planSleep` describes
 * each of these sleeps without moving it. Controls must come in riding order, because the arrival
 * at the last one is taken as the finish.
 */
import { either } from '../../base/language.ts';
import { leastBy } from '../../base/lists.ts';
import { Alertness } from './alertness.ts';
import type { GivenTime } from './event.ts';
import { attempt, type Outcome, refusal } from './outcome.ts';
import { type Clocks, rideClock } from './rideClock.ts';
import { roundHalfEven } from './rounding.ts';
import { type GivenRoute, pointFinder, pointsOf, type RoutePoint } from './routePoints.ts';
import { AstroCache } from './skyDay.ts';
import { type PlacedSleep, sleepOnRide, type TimedRide } from './sleepOnRide.ts';
import type { UsualSleep } from './timelineOptions.ts';
import { addSeconds, hhmm, hourOf, type NaiveDateTime } from './wallClock.ts';

/** Says when and where a rider would best sleep on a long ride, and why there. */

export interface SleepRequest extends Clocks, GivenRoute {
  start_dt?: GivenTime;
  controls?: TimedRide['controls'];
  /** Sleep on the whole ride. It replaces any sleep that the controls' times already include. */
  suggested_total_s?: number;
  habit?: UsualSleep | null;
  /** The weather at the controls. */
  weather?: readonly KnownTemperature[] | null;
}

interface KnownTemperature {
  km?: number | null;
  temp_c?: number | null;
}

export interface SleepPlan {
  windows: SleepWindow[];
  /**
   * The number of sleeps, which needn't be the number of nights on the road.
   */
  n_nights?: number;
  total_sleep_s?: number;
  /** Why there are no windows. */
  note?: string;
}

export interface SleepWindow {
  night: number;
  /** "HH:MM". */
  start_local: string;
  end_local: string;
  start_dt: string;
  duration_s: number;
  km: number;
  near_control: string | null;
  temp_c: number | null;
  moon_illumination: number;
  reason: string;
  /** Whether the controls that follow leave time for it, and how much they leave. */
  cutoff_ok: boolean;
  /**
   * The margin before this sleep is taken off it; null when no limit applies.
   */
  tightest_margin_after_s: number | null;
}

const NEAR_CONTROL_KM = 20;
const COLD_C = 8;

export const sleepFromBody = (body: SleepRequest): Outcome<SleepPlan> =>
  attempt(() => {
    const { start_dt } = body;
    if (start_dt === undefined || start_dt === null) return refusal('need a start time');
    // A text needs the ride's clocks to be read, while a number is already a time and is used as
    // it stands.
    const start = typeof start_dt === 'string' ? rideClock(body).time(start_dt) : start_dt;
    return planSleep(body, pointsOf(body), start);
  });

function planSleep(
  { controls = [], tz, clock_change, suggested_total_s: totalS = 0, habit, weather }: SleepRequest,
  points: readonly RoutePoint[],
  start: NaiveDateTime,
): Outcome<SleepPlan> {
  if (!controls.length || points.length < 2) return refusal('need a route and at least a finish control');
  const clocks = { tz, clock_change };
  const finish = rideClock(clocks).time(controls.at(-1)!.arrival_dt);
  if (finish <= start) return refusal('finish is not after start');
  // Written this way round, the test also catches NaN, which `totalS <= 0` would let through.
  if (!(totalS > 0)) return { ok: true, windows: [], note: 'This ride is over before sleep would help.' };

  // A second clock, because sleep makes the ride end later: a finish at 20:00 with six hours of
  // sleep becomes 02:00. The first clock was needed to read that finish.
  const clock = rideClock(clocks, addSeconds(finish, totalS));
  const pointAt = pointFinder(points);
  const sky = new AstroCache(tz);
  const rider = new Alertness(habit?.bed_h, habit?.wake_h);
  // `leftS` is what remains of the margin once the rider has slept. With 1500 s to spare, 7200 s
  // of sleep leave -5700 s: the cutoff is missed, and adding the duration gives the 1500 s again.
  // An infinite value means no limit, so it passes the check and is reported as null.
  const windowOf = ({ km, start: from, duration_s, leftS }: PlacedSleep, i: number): SleepWindow => {
    // Moon, darkness and sleepiness are judged at the middle of the sleep, which is 02:00 for one
    // from 00:00 to 04:00. A sleep that begins in daylight can therefore still count as dark.
    const middle = addSeconds(from, duration_s / 2);
    const place = pointAt(km);
    const moon = roundHalfEven(sky.get(middle, place.lat, place.lon).events.moon_illumination, 2);
    const celsius = tempAt(weather ?? [], km);
    return {
      night: i + 1,
      start_local: hhmm(clock.shown(from)),
      end_local: hhmm(clock.shown(addSeconds(from, duration_s))),
      start_dt: clock.text(from),
      duration_s,
      km: roundHalfEven(km, 1),
      near_control: nearControl(controls, km),
      temp_c: celsius === null ? null : roundHalfEven(celsius, 1),
      moon_illumination: moon,
      reason: reasonFor({
        isSleepy: rider.cAtHour(hourOf(middle)) < 0,
        isDark: sky.isDark(middle, place),
        moon,
        celsius,
      }),
      cutoff_ok: leftS >= 0,
      tightest_margin_after_s: Number.isFinite(leftS) ? roundHalfEven(leftS + duration_s) : null,
    };
  };
  const sleeps = sleepOnRide({ start_dt: clock.text(start), controls, ...clocks }, { sleepS: totalS, habit });
  // The total repeats what was asked for and isn't summed from the windows.
  return { ok: true, windows: sleeps.map(windowOf), n_nights: sleeps.length, total_sleep_s: totalS };
}

/** Leaves out the finish, because the ride is over there. */
function nearControl(controls: TimedRide['controls'], km: number): string | null {
  const apartKm = ({ distance_km }: TimedRide['controls'][number]) => Math.abs(distance_km - km);
  // With the finish as the only control, nothing is left to choose from and the result is null. A
  // control exactly 20 km away still counts as near.
  const nearest = leastBy(controls.slice(0, -1), apartKm);
  return nearest && apartKm(nearest) <= NEAR_CONTROL_KM ? nearest.label : null;
}

/**
 * A row without a distance counts as km 0. When the nearest row has no temperature, the result is
 * null and the next row isn't tried.
 */
const tempAt = (weather: readonly KnownTemperature[], km: number): number | null =>
  leastBy(weather, (row) => Math.abs((row.km ?? 0) - km))?.temp_c ?? null;

interface Hour {
  isSleepy: boolean;
  isDark: boolean;
  moon: number;
  celsius: number | null;
}

/**
 * Parts that don't apply are false and get filtered out, so an hour without a reason gives an
 * empty text. The moon is named only in the dark: from 0.5 as half, from 0.8 as bright. Cold is
 * decided before rounding, so 8.04 °C isn't cold although the window shows 8, and 7.6 °C is
 * written as 8 °C.
 */
function reasonFor({ isSleepy, isDark, moon, celsius }: Hour): string {
  return [
    isSleepy && either('body-clock low', 'creux de l’horloge interne'),
    isDark && either('dark', 'nuit'),
    isDark && moon >= 0.8 && either('bright moon', 'clair de lune'),
    isDark && moon >= 0.5 && moon < 0.8 && either('half moon', 'demi-lune'),
    celsius !== null &&
      celsius <= COLD_C &&
      either(`cold (${roundHalfEven(celsius)} °C)`, `froid (${roundHalfEven(celsius)} °C)`),
  ]
    .filter(Boolean)
    .join(', ');
}
