/*
 * Defines what a ride request looks like, along with the data on rider and bike, and turns loose
 * records into complete ones. `eventFromDict` turns time texts into numbers and replaces what is
 * absent with null or an empty list, so code that takes `EventInputs` has no undefined to deal
 * with. The functions for rider and bike lay the record over defaults of their own instead. A
 * missing required field throws, while other values pass through without a check of their range.
 */
import type { SpeedProfile } from './pace.ts';
import type { RoutePoint } from './routePoints.ts';
import { type NaiveDateTime, parseIso } from './wallClock.ts';

/** A time in a request: local time as an ISO text, or microseconds. */
export type GivenTime = string | NaiveDateTime | null;

/** The ride as a request describes it. */
export interface GivenEvent {
  name: string;
  event_type: string;
  start_dt?: GivenTime;
  gpx?: string | null;
  /** Instead of the GPX text. */
  points?: readonly RoutePoint[] | null;
  target_finish_dt?: GivenTime;
  cutoffs?: readonly GivenCutoff[] | null;
}

/** A control: where it is, and when it is open. */
export interface GivenCutoff {
  label?: string | null;
  distance_km?: number | null;
  cutoff_dt?: GivenTime;
  open_dt?: GivenTime;
}

export interface EventInputs {
  name: string;
  event_type: string;
  start_dt: NaiveDateTime | null;
  gpx: string | null;
  points: readonly RoutePoint[];
  target_finish_dt: NaiveDateTime | null;
  cutoffs: CutoffInputs[];
}

export interface CutoffInputs {
  label: string | null;
  distance_km: number | null;
  cutoff_dt: NaiveDateTime | null;
  open_dt: NaiveDateTime | null;
}

export interface AthleteInputs {
  weight_kg: number;
  ftp_w?: number | null;
  rmr_kcal_day?: number | null;
  speed_profile?: SpeedProfile | null;
}

export interface BikeInputs {
  bike_weight_kg: number;
  load_weight_kg?: number;
  bike_type?: string;
  aero_category?: string | null;
}

export const defaultAthlete: AthleteInputs = {
  weight_kg: 75,
  ftp_w: null,
  rmr_kcal_day: null,
  speed_profile: null,
};

export const defaultBike: BikeInputs = {
  bike_weight_kg: 10,
  load_weight_kg: 5,
  bike_type: 'tour',
  aero_category: null,
};

/**
 * `read` handles every time text of the event, the cutoffs' included, so a caller that passes its
 * own reader changes them all alike.
 */
export function eventFromDict(record: Partial<GivenEvent>, read = parseIso): EventInputs {
  const { name, event_type } = record;
  // Only an absent field is refused: an empty name passes.
  if (name === undefined) throw new Error("'name'");
  if (event_type === undefined) throw new Error("'event_type'");
  // An empty text is still a text and goes to `read`. A number passes unchanged, even 0, because
  // `??` replaces only null and undefined.
  const timeOf = (given: GivenTime | undefined) =>
    typeof given === 'string' ? read(given) : (given ?? null);
  return {
    name,
    event_type,
    start_dt: timeOf(record.start_dt),
    gpx: record.gpx ?? null,
    points: record.points ?? [],
    target_finish_dt: timeOf(record.target_finish_dt),
    cutoffs: (record.cutoffs ?? []).map(({ label = null, distance_km = null, cutoff_dt, open_dt }) => ({
      label,
      distance_km,
      cutoff_dt: timeOf(cutoff_dt),
      open_dt: timeOf(open_dt),
    })),
  };
}

export function athleteFromDict(record: Partial<AthleteInputs>): AthleteInputs {
  const { weight_kg } = record;
  if (weight_kg === undefined) throw missing('AthleteInputs', 'weight_kg');
  // The record comes after the defaults, so its null or 0 wins over them, and so does a key that
  // is present but undefined. `weight_kg` is repeated last because only the checked variable has a
  // type without undefined.
  return { ftp_w: null, rmr_kcal_day: null, speed_profile: null, ...record, weight_kg };
}

export function bikeFromDict(record: Partial<BikeInputs>): BikeInputs {
  const { bike_weight_kg } = record;
  if (bike_weight_kg === undefined) throw missing('BikeInputs', 'bike_weight_kg');
  // A load that is left out counts as 0 kg here, whereas `defaultBike` carries 5 kg.
  return { load_weight_kg: 0, bike_type: 'tour', aero_category: null, ...record, bike_weight_kg };
}

const missing = (record: string, field: string) =>
  new Error(`${record}.__init__() missing 1 required positional argument: '${field}'`);
