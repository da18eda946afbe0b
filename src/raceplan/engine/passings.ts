import { type Clocks, type RideClock, rideClock } from './rideClock.ts';
import { roundHalfEven } from './rounding.ts';
import { firstWhere } from './routePoints.ts';
import type { NaiveDateTime } from './wallClock.ts';

/** Where the rider is at a certain time. */
export interface EtaPoint {
  km: number | string;
  dt?: string | null;
}

/** The part of a timeline's control that requests about weather and sleep need. */
export interface PassedControl {
  label?: string | null;
  distance_km: number | string;
  arrival_dt: string | null;
  depart_dt?: string;
  /** Points that the rider passes on the way there. */
  passed?: readonly EtaPoint[];
  margin_s?: number | null;
}

export interface PassedRide extends Clocks {
  start_dt: string | null;
  controls: readonly PassedControl[];
}

/**
 * The ride as points in time: before and after each stop and rest, and often enough in between to reflect each climb.
 */
export const passingsOf = ({ start_dt, controls }: PassedRide): EtaPoint[] => [
  { km: 0, dt: start_dt },
  ...controls.flatMap(({ distance_km, arrival_dt, depart_dt, passed = [] }) => [
    ...passed,
    { km: distance_km, dt: arrival_dt },
    { km: distance_km, dt: depart_dt },
  ]),
];

export interface Passing {
  km: number;
  time: NaiveDateTime;
}

/** The points with a known time, in route order. */
export const knownPassings = (eta: readonly EtaPoint[], { time }: RideClock): Passing[] =>
  eta
    .flatMap(({ km, dt }) => (dt ? [{ km: Number(km), time: time(dt) }] : []))
    .sort((a, b) => a.km - b.km || a.time - b.time);

/** When the rider gets there, interpolated between the known times by distance. */
export function etaAt(km: number, passings: readonly Passing[]): NaiveDateTime {
  const next = firstWhere(passings.length, (i) => passings[i]!.km >= km);
  const [from, to] = [passings[next - 1], passings[next]];
  if (!from || !to) return (from ?? to)!.time;
  return from.time + roundHalfEven(((to.time - from.time) * (km - from.km)) / (to.km - from.km));
}

/** The known points of a ride in order of time. */
export const knotsOf = (ride: PassedRide): Passing[] =>
  knownPassings(passingsOf(ride), rideClock(ride)).sort((a, b) => a.time - b.time);

/** Where the rider is at that time: at the start before the ride, and at the finish afterwards. */
export function kmAtTime(knots: readonly Passing[], time: NaiveDateTime): number {
  const next = firstWhere(knots.length, (i) => knots[i]!.time >= time);
  const [from, to] = [knots[next - 1], knots[next]];
  if (!from || !to) return (from ?? to)!.km;
  return from.km + ((to.km - from.km) * (time - from.time)) / (to.time - from.time);
}
