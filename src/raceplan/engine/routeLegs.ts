import { climbedTo } from './climbing.ts';
import type { CutoffInputs } from './event.ts';
import { roundHalfEven } from './rounding.ts';
import { cumulativeDistances, type RoutePoint } from './routePoints.ts';

/** The way from one control to the next. */
export interface RouteSegment {
  start_km: number;
  end_km: number;
  distance_km: number;
  ascent_m: number;
  descent_m: number;
}

export interface Control extends CutoffInputs {
  distance_km: number;
}

/**
 * The controls on the way, in order of distance, and the one at the finish if there is any. Roadbooks and GPX files
 * differ a little in length, so the finish is wherever a control stands near it.
 */
export function controlsOnRoute(cutoffs: readonly CutoffInputs[], routeKm: number) {
  const toleranceKm = Math.max(0.2, 0.01 * routeKm);
  const sorted = cutoffs.filter(hasDistance).toSorted((a, b) => a.distance_km - b.distance_km);
  const apartKm = ({ distance_km }: Control) => Math.abs(distance_km - routeKm);
  const finish =
    sorted.findLast((control) => apartKm(control) <= toleranceKm) ??
    sorted
      .slice(-1)
      .find((last) =>
        isNominal(last.distance_km)
          ? apartKm(last) <= Math.min(MOST_LONGER_KM, routeKm / 10)
          : routeKm >= BREVET_KM && apartKm(last) <= 2 * toleranceKm,
      );
  return {
    onTheWay: merged(
      sorted.filter(
        (control) =>
          control !== finish && control.distance_km > 0 && control.distance_km < routeKm - toleranceKm,
      ),
    ),
    finish,
  };
}

/** So long a ride is a brevet with a limit at its finish: the last control is that, also where the lengths differ more. */
const BREVET_KM = 195;

/** A brevet of 200 km closes at "200", and its route may be as much as this longer. */
const MOST_LONGER_KM = 25;
const isNominal = (km: number): boolean => km >= 100 && km % 50 === 0;

const hasDistance = (control: CutoffInputs): control is Control => typeof control.distance_km === 'number';

/** Controls at one place are one: it closes with the first and opens with the last of them. */
function merged(controls: readonly Control[]): Control[] {
  const places: Control[] = [];
  for (const control of controls) {
    const last = places.at(-1);
    if (!last || placeOf(last.distance_km) !== placeOf(control.distance_km)) places.push(control);
    else places[places.length - 1] = together(last, control);
  }
  return places;
}

function together(a: Control, b: Control): Control {
  const closings = [a.cutoff_dt, b.cutoff_dt].filter((time) => time !== null);
  const openings = [a.open_dt, b.open_dt].filter((time) => time !== null);
  return {
    label: [a.label, b.label].filter(Boolean).join(' / ') || null,
    distance_km: a.distance_km,
    cutoff_dt: closings.length ? Math.min(...closings) : null,
    open_dt: openings.length ? Math.max(...openings) : null,
  };
}

const placeOf = (km: number) => roundHalfEven(km, 6);

/** Cuts the route at the given distances; none for a route without length. */
export function segmentRoute(points: readonly RoutePoint[], cutsKm: readonly number[]): RouteSegment[] {
  const routeKm = cumulativeDistances(points).totalM / 1000;
  if (routeKm <= 0) return [];
  const cuts = new Set(cutsKm.filter((km) => km > 0 && km < routeKm).map(placeOf));
  const ends = [...[...cuts].sort((a, b) => a - b), routeKm];
  return ends.map((end_km, i) => {
    const start_km = ends[i - 1] ?? 0;
    const [from, to] = [climbedTo(points, start_km), climbedTo(points, end_km)];
    return {
      start_km,
      end_km,
      distance_km: end_km - start_km,
      ascent_m: to.upM - from.upM,
      descent_m: to.downM - from.downM,
    };
  });
}
