/*
 * Turns past rides, a single ride, a self-rating or a weight into a speed on the flat, with a note
 * of its source and of how far to rely on it. Past rides are first filtered for suitability, then
 * narrowed to a recent period, converted to flat speeds and reduced to their median. The ratio of
 * stops goes through the same filter and period, so both figures rest on the same kind of rides. A
 * source that yields nothing gives null, which lets the next one have its turn.
 */
import { written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { type Confidence, climbDensity, flatSpeedKmh, type SpeedProfile } from './pace.ts';
import { DEFAULT_STOP_RATIO, type StopProfile } from './restStops.ts';
import { median, roundHalfEven } from './rounding.ts';
import { addSeconds, type NaiveDateTime, parseIso } from './wallClock.ts';

/** Finds a rider's place on the pace curve from what is known about the rider. */

export interface CalibrationRide {
  distance_km?: number | null;
  moving_time_s?: number | null;
  /**
   * Without it, the share of stops isn't checked, and the ride adds nothing to the stop ratio.
   */
  elapsed_time_s?: number | null;
  ascent_m?: number | null;
  sport?: string | null;
  /** False for a run. */
  is_bike?: boolean;
  is_race?: boolean;
  is_group?: boolean;
  /**
   * Goes before `start_time`, which is read just where this is null or absent, not where it can't
   * be parsed.
   */
  date?: string | null;
  start_time?: string | null;
}

export interface SpeedProfileInputs {
  rides?: readonly CalibrationRide[];
  /**
   * The end of the period; without it, the date of the latest ride.
   */
  now?: NaiveDateTime | null;
  single_ride?: CalibrationRide | null;
  self_rating?: string | null;
  weight_kg?: number | null;
  bike_weight_kg?: number | null;
  load_weight_kg?: number | null;
}

const MIN_CAL_DISTANCE_KM = 60;
const MIN_PLAUSIBLE_KMH = 8;
const MAX_PLAUSIBLE_KMH = 45;
/**
 * Compared with what `climbDensity` returns: 4001 m on 100 km is too much.
 */
const MAX_CLIMB_DENSITY = 4000;
/**
 * A share of the elapsed time, unlike `STOP_RATIO_MAX`, which is relative to the riding time.
 */
const MAX_STOP_RATIO = 0.45;
const DEFAULT_WINDOW_DAYS = 120;
/**
 * No period is tried after the first that reaches this. From 120 days, doubling gives 3840 and
 * then 7680, the last one.
 */
const LONGEST_WINDOW_DAYS = 4000;
const MIN_WINDOW_RIDES = 3;
const TARGET_WINDOW_RIDES = 8;
/**
 * Stricter than the limit for calibration: 6 hours of riding in 10 is 40 % stopped and shows a
 * speed, but its ratio of 0.67 is left out of the stop ratio.
 */
const STOP_RATIO_MAX = 0.6;
const SELF_RATING_BASE = new Map([
  ['casual', 22],
  ['steady', 25],
  ['strong', 28],
  ['racer', 31],
]);
const OFFROAD_SPORTS = ['mtb', 'gravel', 'mountain_biking', 'mountain biking', 'cyclocross', 'offroad'];

const word = (text: string | null | undefined) => (text ?? '').trim().toLowerCase();

/**
 * Null also for zero or negative figures, so nothing is divided by zero.
 */
function speedOf({ distance_km, moving_time_s }: CalibrationRide): number | null {
  return (distance_km ?? 0) > 0 && (moving_time_s ?? 0) > 0 ? distance_km! / (moving_time_s! / 3600) : null;
}

const densityOf = (ride: CalibrationRide) => climbDensity(ride.distance_km ?? 0, ride.ascent_m);

/** Whether the ride shows how fast the rider is alone on a road. */
export const isCalibrationRide = (ride: CalibrationRide): boolean => whyUnsuitable(ride) === null;

/** Why the ride doesn't show how fast the rider is alone on a road; null when it does. */
export function whyUnsuitable(ride: CalibrationRide): string | null {
  // Missing figures count as 0, so a ride without a distance is too short, and one without a
  // riding time has an implausible speed.
  const km = ride.distance_km ?? 0;
  const speed = speedOf(ride) ?? 0;
  const [elapsedS, movingS] = [ride.elapsed_time_s ?? 0, ride.moving_time_s ?? 0];
  const sport = word(ride.sport);
  // Must be false outright; a ride that doesn't say is taken for a bike ride.
  if (ride.is_bike === false) return either('this isn’t a bike ride', 'ce n’est pas une activité à vélo');
  if (OFFROAD_SPORTS.includes(sport))
    return either('this ride was off the road', 'cette activité n’était pas sur route');
  if (km < MIN_CAL_DISTANCE_KM)
    return either(
      `this ride is too short: ${MIN_CAL_DISTANCE_KM} km or more are needed`,
      `cette activité est trop courte : il faut au moins ${MIN_CAL_DISTANCE_KM} km`,
    );
  if (!(speed >= MIN_PLAUSIBLE_KMH && speed <= MAX_PLAUSIBLE_KMH))
    return either(
      `an average of ${written(speed)} km/h isn’t plausible for a steady ride`,
      `une moyenne de ${written(speed)} km/h n’est pas plausible pour une activité à vélo`,
    );
  if (densityOf(ride) > MAX_CLIMB_DENSITY)
    return either('this ride is too steep', 'cette activité est trop raide');
  if (elapsedS > 0 && 1 - movingS / elapsedS > MAX_STOP_RATIO)
    return either('you were stopped for too much of this ride', 'vous avez passé trop de temps à l’arrêt');
  if (ride.is_race || ride.is_group) return either('you weren’t riding alone', 'vous ne rouliez pas seul');
  return null;
}

/** The speed on a flat road that the ride implies. */
function impliedBase(ride: CalibrationRide): number | null {
  const speed = speedOf(ride);
  return speed === null ? null : flatSpeedKmh(speed, densityOf(ride));
}

function dateOf({ date, start_time }: CalibrationRide): NaiveDateTime | null {
  try {
    return parseIso(date ?? start_time ?? '');
  } catch {
    return null;
  }
}

/** The rides of the last `days`. With too few of them, the period grows; if that doesn't help, all rides count. */
export function windowRides(
  rides: readonly CalibrationRide[],
  now: NaiveDateTime | null = null,
  days = DEFAULT_WINDOW_DAYS,
): readonly CalibrationRide[] {
  // Rides without a readable date can't be placed in a period. They come back just where the whole
  // list is returned.
  const dated = rides.flatMap((ride) => {
    const date = dateOf(ride);
    return date === null ? [] : [{ ride, date }];
  });
  const last = now ?? dated.reduce<number | null>((latest, { date }) => Math.max(latest ?? date, date), null);
  if (last === null) return rides;
  // `days` has to be above 0, as doubling would never lengthen a period of 0.
  for (let span = days; ; span *= 2) {
    const recent = dated.filter(({ date }) => date >= addSeconds(last, -span * 86_400));
    if (recent.length >= MIN_WINDOW_RIDES) return recent.map(({ ride }) => ride);
    if (span >= LONGEST_WINDOW_DAYS) return rides;
  }
}

const confidenceOf = (count: number): Confidence =>
  count >= TARGET_WINDOW_RIDES ? 'high' : count >= MIN_WINDOW_RIDES ? 'medium' : 'low';

export function calibrateFromHistory(
  rides: readonly CalibrationRide[],
  now: NaiveDateTime | null = null,
  days = DEFAULT_WINDOW_DAYS,
): SpeedProfile | null {
  // Unsuitable rides go first; otherwise three recent races could fill the period and keep it from
  // growing back to rides that count.
  const bases = windowRides(rides.filter(isCalibrationRide), now, days)
    .map(impliedBase)
    .filter((base) => base !== null);
  return bases.length ? profile(median(bases), 'personal', bases.length, confidenceOf(bases.length)) : null;
}

const profile = (
  base: number,
  model_source: SpeedProfile['model_source'],
  n_recent_rides = 0,
  confidence: Confidence = 'low',
): SpeedProfile => ({ base_speed_kmh: roundHalfEven(base, 1), confidence, model_source, n_recent_rides });

/**
 * Doesn't ask `whyUnsuitable`, so a ride of 30 km gives a profile too. Callers that mind have to
 * check beforehand.
 */
export function calibrateFromSingleRide(ride: CalibrationRide): SpeedProfile | null {
  const base = impliedBase(ride);
  return base === null ? null : profile(base, 'personal', 1);
}

/** "casual", "steady", "strong" or "racer". */
function calibrateFromSelfRating(rating: string): SpeedProfile | null {
  const base = SELF_RATING_BASE.get(word(rating));
  return base === undefined ? null : profile(base, 'generic');
}

/** The speed at which a typical power for that weight balances rolling resistance and drag. */
export function physicsPriorBase(riderKg: number, bikeKg = 10, loadKg = 0): SpeedProfile {
  // The bike and its load add to the rolling resistance alone, while the rider's weight also
  // raises the power.
  const massKg = riderKg + bikeKg + loadKg;
  const powerW = 0.97 * 1.6 * riderKg;
  let [slow, fast] = [0.5, 25];
  // Halves the range of speeds, in m/s, until both ends practically meet. That works because the
  // power needed rises steadily with the speed. For 75 kg on a 10 kg bike there are 116 W; the
  // first middle, 12.75 m/s, would take about 592 W, so it becomes the upper end.
  for (let i = 0; i < 60; i++) {
    const v = (slow + fast) / 2;
    if (powerW > v * (9.81 * massKg * 0.005 + 0.1 * v + 0.252 * v * v)) slow = v;
    else fast = v;
  }
  return profile(((slow + fast) / 2) * 3.6, 'physics');
}

/** Uses the best source available. Nothing in the app calls this yet. */
export function buildSpeedProfile(known: SpeedProfileInputs): SpeedProfile | null {
  const { rides, now, single_ride, self_rating, weight_kg, bike_weight_kg, load_weight_kg } = known;
  // An empty list, an empty rating or a weight of 0 counts as unknown. Rides of which none is
  // suitable also lead on to the next source.
  return (
    (rides?.length ? calibrateFromHistory(rides, now) : null) ??
    (single_ride ? calibrateFromSingleRide(single_ride) : null) ??
    (self_rating ? calibrateFromSelfRating(self_rating) : null) ??
    (weight_kg ? physicsPriorBase(weight_kg, bike_weight_kg ?? 10, load_weight_kg ?? 0) : null)
  );
}

/** The rider's usual ratio of stopped time to riding time. Nothing in the app calls this yet. */
export function stopRatioFromRides(
  rides: readonly CalibrationRide[],
  now: NaiveDateTime | null = null,
  days = DEFAULT_WINDOW_DAYS,
): StopProfile {
  const ratios = windowRides(rides.filter(isCalibrationRide), now, days)
    .map(({ elapsed_time_s, moving_time_s }) => {
      // Above 0 here, since a ride without a plausible speed was filtered out. A missing elapsed
      // time gives a ratio of -1, which the next filter drops.
      const movingS = moving_time_s ?? 0;
      return ((elapsed_time_s ?? 0) - movingS) / movingS;
    })
    .filter((ratio) => ratio >= 0 && ratio <= STOP_RATIO_MAX);
  if (!ratios.length) {
    return { ratio: DEFAULT_STOP_RATIO, source: 'default', confidence: 'low', n_recent_rides: 0 };
  }
  return {
    ratio: roundHalfEven(median(ratios), 3),
    source: 'personal',
    confidence: confidenceOf(ratios.length),
    n_recent_rides: ratios.length,
  };
}
