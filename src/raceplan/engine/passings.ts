import { type Clocks, type RideClock, rideClock } from './rideClock.ts';
import { roundHalfEven } from './rounding.ts';
import { firstWhere } from './routePoints.ts';
import type { NaiveDateTime } from './wallClock.ts';

/** Where the rider is when. */
export interface EtaPoint {
  km: number | string;
  dt?: string | null;
}

/** What the requests about weather and sleep need of a timeline's control. */
export interface PassedControl {
  label?: string | null;
  distance_km: number | string;
  arrival_dt: string | null;
  depart_dt?: string;
  /** On the way there. */
  passed?: readonly EtaPoint[];
  margin_s?: number | null;
}

export interface PassedRide extends Clocks {
  start_dt: string | null;
  controls: readonly PassedControl[];
}

/** Before and after each stop and rest, and often enough in between to tell a climb from a descent. */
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

/** Those of a known time, in order of the way. */
export const knownPassings = (eta: readonly EtaPoint[], { time }: RideClock): Passing[] =>
  eta
    .flatMap(({ km, dt }) => (dt ? [{ km: Number(km), time: time(dt) }] : []))
    .sort((a, b) => a.km - b.km || a.time - b.time);

/** When the rider is there: between the known times in proportion to the way. */
export function etaAt(km: number, passings: readonly Passing[]): NaiveDateTime {
  const next = firstWhere(passings.length, (i) => passings[i]!.km >= km);
  const [from, to] = [passings[next - 1], passings[next]];
  if (!from || !to) return (from ?? to)!.time;
  return from.time + roundHalfEven(((to.time - from.time) * (km - from.km)) / (to.km - from.km));
}

/** The same in order of time. */
export const knotsOf = (ride: PassedRide): Passing[] =>
  knownPassings(passingsOf(ride), rideClock(ride)).sort((a, b) => a.time - b.time);

/** Where the rider is then; at the start before it, and at the finish afterwards. */
export function kmAtTime(knots: readonly Passing[], time: NaiveDateTime): number {
  const next = firstWhere(knots.length, (i) => knots[i]!.time >= time);
  const [from, to] = [knots[next - 1], knots[next]];
  if (!from || !to) return (from ?? to)!.km;
  return from.km + ((to.km - from.km) * (time - from.time)) / (to.time - from.time);
}
