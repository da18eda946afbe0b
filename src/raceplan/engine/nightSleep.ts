import { either } from '../../base/language.ts';
import { type ClockChange, onTheWall } from './clockChange.ts';
import type { WeatherRequest } from './controlWeather.ts';
import { hardestOf, type KnownTemperature, type Moment, momentsOf, nightsOf, tempAt } from './hardHours.ts';
import { attempt, type Outcome, refusal } from './outcome.ts';
import { kmAtTime, knotsOf, type PassedControl } from './passings.ts';
import { roundHalfEven } from './rounding.ts';
import { pointsOf, type RoutePoint } from './routePoints.ts';
import { addSeconds, diffSeconds, fields, hhmm, iso, type NaiveDateTime, parseIso } from './wallClock.ts';

/** When and where to sleep on a ride of several days: in the hours that are the hardest to ride. */

export interface SleepRequest extends WeatherRequest {
  /** Sleep of the whole ride, shared by its nights. */
  suggested_total_s?: number;
  /** So much of it is in the times of the controls. */
  slept_s?: number;
  /** The rows of the weather at the controls. */
  weather?: readonly KnownTemperature[] | null;
  clock_change?: ClockChange | null;
}

export interface SleepPlan {
  windows: SleepWindow[];
  /** In nights in which riders rather ride on, unless the time limits leave no better one. */
  others?: SleepWindow[];
  /** Nights long enough to sleep in; some may be too near the finish. */
  n_nights?: number;
  total_sleep_s?: number;
  /** Why there are none. */
  note?: string;
}

export interface SleepWindow {
  night: number;
  /** "HH:MM". */
  start_local: string;
  end_local: string;
  start_dt: string;
  duration_s: number;
  /** Its night. */
  dusk_dt: string;
  dawn_dt: string;
  km: number;
  near_control: string | null;
  temp_c: number | null;
  moon_illumination: number;
  reason: string;
  /** Whether the controls that follow leave time for it. */
  cutoff_ok: boolean;
  tightest_margin_after_s: number | null;
}

const MIN_WINDOW_S = 1800;
/** So soon after the start, nobody is tired. */
export const MIN_AFTER_START_S = 10_800;
/** So near to the finish, riders ride on. */
export const MIN_BEFORE_FINISH_S = 9000;
/** By then everybody needs a sleep, whenever it got dark. */
const AWAKE_FOR_S = 10 * 3600;
/** Who has slept in another night rides on from here. */
export const NEARLY_HOME_S = 5 * 3600;
const NEAR_CONTROL_KM = 20;
const COLD_C = 8;

export const sleepFromBody = (body: SleepRequest): Outcome<SleepPlan> =>
  attempt(() => {
    const { start_dt } = body;
    if (start_dt === undefined || start_dt === null) return refusal('need a start time');
    const start = typeof start_dt === 'string' ? parseIso(start_dt) : start_dt;
    return planSleep(body, pointsOf(body), start);
  });

function planSleep(
  { controls = [], tz = 0, suggested_total_s: totalS = 0, slept_s: sleptS = 0, ...body }: SleepRequest,
  points: readonly RoutePoint[],
  start: NaiveDateTime,
): Outcome<SleepPlan> {
  const weather = body.weather ?? [];
  if (!controls.length || points.length < 2) return refusal('need a route and at least a finish control');
  const knots = knotsOf({ start_dt: iso(start), controls });
  const inTimetableS = diffSeconds(knots.at(-1)!.time, start);
  if (inTimetableS <= 0) return refusal('finish is not after start');
  // Who sleeps is on the way for longer, and may meet one night more.
  const missingS = Math.max(0, totalS - sleptS);
  const finish = addSeconds(start, inTimetableS + missingS);
  const stretched = (inTimetableS + missingS) / inTimetableS;
  const kmAt = (time: NaiveDateTime) =>
    kmAtTime(knots, addSeconds(start, diffSeconds(time, start) / stretched));
  const moments = momentsOf({ start, finish, kmAt, points, tz, weather });

  const usable = nightsOf(moments).filter(
    (night) =>
      // Nobody gets up to ride and lies down again before dawn.
      (night[0]!.time > start || fields(start).hour >= 12) &&
      diffSeconds(night.at(-1)!.time, night[0]!.time) >= MIN_WINDOW_S &&
      diffSeconds(night.at(-1)!.time, start) >= MIN_AFTER_START_S,
  );
  if (!usable.length) {
    const note = 'No usable night on this ride - it finishes before real darkness.';
    return { ok: true, windows: [], note };
  }
  const latest = addSeconds(finish, -MIN_BEFORE_FINISH_S);
  const inTime = usable.filter(([dusk]) => diffSeconds(latest, dusk!.time) >= MIN_WINDOW_S);
  const early = inTime.filter((night) => diffSeconds(finish, hardestOf(night).time) >= NEARLY_HOME_S);
  // Who leaves in the evening is awake enough for a first night when another one follows.
  const later = early.filter(
    (night) =>
      diffSeconds(night[0]!.time, start) >= MIN_AFTER_START_S ||
      diffSeconds(hardestOf(night).time, start) >= AWAKE_FOR_S,
  );
  const nights = [later, early, inTime].find(({ length }) => length) ?? [];
  const lengthS = Math.max(MIN_WINDOW_S, totalS / nights.length);
  const windowIn = (night: readonly Moment[], i: number): SleepWindow => {
    const [dusk, dawn] = [night[0]!.time, night.at(-1)!.time];
    const hardest = hardestOf(night);
    const [from, to] = windowAround(hardest.time, lengthS, dusk, Math.min(dawn, latest));
    const km = kmAtTime(knots, totalS ? addSeconds(from, (-i * lengthS * missingS) / totalS) : from);
    const celsius = tempAt(weather, km);
    return {
      night: i + 1,
      start_local: hhmm(onTheWall(from, body.clock_change)),
      end_local: hhmm(onTheWall(to, body.clock_change)),
      start_dt: iso(from),
      duration_s: roundHalfEven(diffSeconds(to, from)),
      dusk_dt: iso(dusk),
      dawn_dt: iso(dawn),
      km: roundHalfEven(km, 1),
      near_control: nearControl(controls, km),
      temp_c: celsius === null ? null : roundHalfEven(celsius, 1),
      moon_illumination: hardest.moon,
      reason: reasonFor(hardest, celsius),
      ...marginAfter(controls, km, (i + 1) * lengthS),
    };
  };
  const windows = nights.map(windowIn);
  const total_sleep_s = windows.reduce((sum, { duration_s }) => sum + duration_s, 0);
  const others = inTime.filter((night) => !nights.includes(night)).map((night) => windowIn(night, 0));
  return { ok: true, windows, others, n_nights: usable.length, total_sleep_s };
}

/** Around that time, moved into the night as far as it goes. */
function windowAround(
  time: NaiveDateTime,
  lengthS: number,
  dusk: NaiveDateTime,
  dawn: NaiveDateTime,
): [NaiveDateTime, NaiveDateTime] {
  const from = Math.max(dusk, addSeconds(time, -lengthS / 2));
  const to = Math.min(dawn, addSeconds(from, lengthS));
  return [addSeconds(to, -lengthS), to];
}

/** The finish is no place to sleep on the way. */
function nearControl(controls: readonly PassedControl[], km: number): string | null {
  const places = controls.map(({ label, distance_km }) => ({ label, km: Number(distance_km) }));
  const nearest = places.reduce((near, place) =>
    Math.abs(place.km - km) < Math.abs(near.km - km) ? place : near,
  );
  const isBeforeFinish = nearest.km < Math.max(...places.map((place) => place.km)) - 1;
  return isBeforeFinish && Math.abs(nearest.km - km) <= NEAR_CONTROL_KM ? (nearest.label ?? null) : null;
}

function marginAfter(
  controls: readonly PassedControl[],
  km: number,
  lengthS: number,
): Pick<SleepWindow, 'cutoff_ok' | 'tightest_margin_after_s'> {
  const margins = controls.flatMap(({ distance_km, margin_s }) =>
    Number(distance_km) >= km && typeof margin_s === 'number' ? [margin_s] : [],
  );
  if (!margins.length) return { cutoff_ok: true, tightest_margin_after_s: null };
  const tightest = Math.min(...margins);
  return { cutoff_ok: tightest > lengthS, tightest_margin_after_s: roundHalfEven(tightest) };
}

/** Of a moment in the night. */
function reasonFor({ moon }: Moment, celsius: number | null): string {
  const reasons = [either('body-clock low', 'creux de l’horloge interne'), either('dark', 'nuit')];
  if (moon >= 0.5) {
    reasons.push(moon >= 0.8 ? either('bright moon', 'clair de lune') : either('half moon', 'demi-lune'));
  }
  if (celsius !== null && celsius <= COLD_C) {
    reasons.push(either(`cold (${roundHalfEven(celsius)} °C)`, `froid (${roundHalfEven(celsius)} °C)`));
  }
  return reasons.join(', ');
}
