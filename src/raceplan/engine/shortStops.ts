/*
 * Turns the stop settings into seconds of rest for each leg, split into time at the control that
 * ends it and time before that. Explicit stops win over everything else. Otherwise a total or a
 * ratio to riding time is spread over parts of the legs by `distributeStops`, and the parts are
 * added up again per leg.
 */
import { sumOf } from '../../base/lists.ts';
import { DEFAULT_CONTROL_BASE_S, distributeStops } from './restStops.ts';
import { inSteps } from './rounding.ts';
import type { RouteSegment } from './routeLegs.ts';
import type { TimelineOptions } from './timelineOptions.ts';

/** If controls are farther apart than this, riders also stop in between. */
const LONGEST_WITHOUT_STOP_KM = 100;

export interface ShortStops {
  atControlS: number;
  onTheWayS: number;
}

/** The short stops on each leg, so that riders never go far without one. */
export function shortStops(
  segments: readonly RouteSegment[],
  legTimesS: readonly number[],
  { stops_s, stop_total_s, stop_profile, control_overrides, whole_minutes }: TimelineOptions,
): ShortStops[] {
  const rounded = (lengthsS: number[]) => (whole_minutes ? inSteps(60, lengthsS) : lengthsS);
  const last = segments.length - 1;
  if (stops_s)
    return segments.map((_, i) => ({ atControlS: i < last ? (stops_s[i] ?? 0) : 0, onTheWayS: 0 }));
  const ridingS = sumOf(legTimesS);
  const totalS = stop_total_s ?? 0;
  // A total takes precedence over the profile's ratio: 3600 s on 36,000 s of riding gives 0.1.
  const ratio = totalS > 0 ? totalS / ridingS : Math.max(0, stop_profile?.ratio ?? 0);
  // A single leg has no control before the finish, so all its rest falls on the way.
  if (!last) {
    const [onTheWayS = 0] = rounded([totalS > 0 ? totalS : ratio * ridingS]);
    return [{ atControlS: 0, onTheWayS }];
  }
  if (!ratio) return segments.map(() => ({ atControlS: 0, onTheWayS: 0 }));

  // Each leg is divided into parts with a stop after each. The last part ends at the finish.
  const parts = segments.flatMap(({ distance_km }, leg) => {
    // A leg of 250 km gets 3 parts, each with a third of its time. Even a leg of 0 km keeps one
    // part, so its control isn't lost.
    const count = Math.max(1, Math.ceil(distance_km / LONGEST_WITHOUT_STOP_KM));
    return Array.from({ length: count }, (_, i) => ({
      leg,
      timeS: legTimesS[leg]! / count,
      isAtControl: i === count - 1,
    }));
  });
  // Overrides are given per leg but needed per part, so each moves to the part that ends at the
  // control. An override of 0 counts; only undefined is skipped.
  const fixed = new Map(
    parts.flatMap(({ leg, isAtControl }, part) => {
      const ownS = isAtControl ? control_overrides?.[leg] : undefined;
      return ownS === undefined ? [] : [[part, Number(ownS)] as const];
    }),
  );
  const stopsS = rounded(
    distributeStops(
      parts.length - 1,
      parts.map(({ timeS }) => timeS),
      ratio,
      totalS > 0 ? DEFAULT_CONTROL_BASE_S : stop_profile?.per_control_base_s,
      fixed,
    ),
  );
  const secondsOn = (at: number, isThere: boolean) =>
    sumOf(stopsS.filter((_, i) => parts[i]!.leg === at && parts[i]!.isAtControl === isThere));
  return segments.map((_, i) => ({ atControlS: secondsOn(i, true), onTheWayS: secondsOn(i, false) }));
}
