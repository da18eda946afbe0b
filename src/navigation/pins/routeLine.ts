import { haversineM, longitudeBeside, type Place, RAD } from '../../base/geodesy.ts';
import type { PlaneLine } from '../planeLine.ts';

/** A route on a plane whose origin is its first point. */
export interface RouteLine {
  /** The route's own points, and the distance of each one from the start. */
  xy: PlaneLine;
  cum: Float64Array;
  /** Points at even steps along the route, and the distance of each one from the start. */
  res: PlaneLine;
  al: Float64Array;
  /** Converts a position on the plane to a place on earth. */
  ll(x: number, y: number): Place;
}

export const STEP_M = 5;
/** The rest of the route after the last step gets a point if it is longer than this. */
const SHORTEST_REST_M = 0.5;
const LATITUDE_DEGREE_M = 110_540;
const LONGITUDE_DEGREE_M = 111_320;

const planeLine = (length: number): PlaneLine => ({
  x: new Float64Array(length),
  y: new Float64Array(length),
});

export function routeLineOf(points: readonly Place[]): RouteLine {
  const { lat: lat0, lon: lon0 } = points[0]!;
  const eastDegreeM = Math.cos(lat0 * RAD) * LONGITUDE_DEGREE_M;
  const xy = planeLine(points.length);
  const cum = new Float64Array(points.length);
  points.forEach(({ lat, lon }, at) => {
    xy.x[at] = (longitudeBeside(lon, lon0) - lon0) * eastDegreeM;
    xy.y[at] = (lat - lat0) * LATITUDE_DEGREE_M;
    const before = points[at - 1];
    if (before) cum[at] = cum[at - 1]! + haversineM(before.lat, before.lon, lat, lon);
  });
  return {
    xy,
    cum,
    ...resample(xy, cum),
    ll: (x, y) => ({
      lat: lat0 + y / LATITUDE_DEGREE_M,
      lon: longitudeBeside(lon0 + x / eastDegreeM, 0),
    }),
  };
}

/** Points at even steps along a line. `cum` holds the distances of its own points from the start. */
export function resample(xy: PlaneLine, cum: Float64Array, stepM = STEP_M): Pick<RouteLine, 'res' | 'al'> {
  const last = cum.length - 1;
  const total = cum[last]!;
  const steps = Math.floor(total / stepM);
  const hasRest = total - steps * stepM > SHORTEST_REST_M;
  const res = planeLine(steps + (hasRest ? 2 : 1));
  const al = new Float64Array(res.x.length);
  let to = 0;
  for (let step = 0; step <= steps; step++) {
    const along = step * stepM;
    while (to < last && cum[to]! < along) to++;
    const from = Math.max(0, to - 1);
    const part = to ? (along - cum[from]!) / (cum[to]! - cum[from]!) : 0;
    res.x[step] = xy.x[from]! + part * (xy.x[to]! - xy.x[from]!);
    res.y[step] = xy.y[from]! + part * (xy.y[to]! - xy.y[from]!);
    al[step] = along;
  }
  if (hasRest) {
    res.x[steps + 1] = xy.x[last]!;
    res.y[steps + 1] = xy.y[last]!;
    al[steps + 1] = total;
  }
  return { res, al };
}
