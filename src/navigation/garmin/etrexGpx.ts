import { escaped, GPX_HEAD } from '../../library/formats/gpxText.ts';
import { parseRouteGpx, placesOnRoute } from '../gpxRoute.ts';
import { dpRank } from '../importantPoints.ts';
import { analyzePins, type PinAnalysis, pinFigures } from '../pins/analyzePins.ts';
import { heaviest, makePins, type RoutePin } from '../pins/makePins.ts';
import { etrexPinsGpx } from '../pins/pinsGpx.ts';

/** The whole track with pins as waypoints, or a route of few points that the device itself announces. */
export type EtrexMode = 'track' | 'route';

interface EtrexOptions {
  mode: EtrexMode;
  /** The most points that a track and a route may have. */
  maxTrack?: number;
  maxVia?: number;
  /** Defaults to the name in the GPX. */
  name?: string;
  /** Follows the route in the opposite direction. */
  reverse?: boolean;
}

export interface EtrexGpxStats extends ReturnType<typeof pinFigures> {
  mode: EtrexMode;
  /** Pins for which there was no room. */
  waypointsDropped: number;
  pointsOut: number;
  /** As waypoints with the track, or as names of the route's points. */
  pins: number;
}

const ETREX_MAX_PINS = 2000;

/** Builds a GPX file that tells the user of a handheld which way to go wherever the route meets itself. */
export function buildEtrexGpx(
  xml: string,
  { mode, maxTrack = 10_000, maxVia = 50, name, reverse }: EtrexOptions,
): { gpx: string; stats: EtrexGpxStats } {
  const route = parseRouteGpx(xml, name || 'eTrex route');
  const points = reverse ? route.points.toReversed() : route.points;
  const title = name || route.name;
  const analysis = analyzePins(points, reverse ? [] : route.turns);
  const figures = { mode, ...pinFigures(analysis) };
  const all = makePins(analysis, 'etrex');
  if (mode === 'route') {
    const directions = all.filter(({ kind }) => kind !== 'ok');
    const via = viaPoints(analysis, directions, maxVia);
    const pins = [...via.values()].filter(Boolean).length;
    const waypointsDropped = directions.length - pins;
    return {
      gpx: routeGpx(analysis, via, title),
      stats: { ...figures, waypointsDropped, pointsOut: via.size, pins },
    };
  }
  const pins = heaviest(all, ETREX_MAX_PINS);
  const track =
    points.length > maxTrack ? dpRank(analysis.xy, [], maxTrack - 2).map((at) => points[at]!) : points;
  const gpx = etrexPinsGpx(track, pins, title, reverse ? [] : placesOnRoute(xml));
  const waypointsDropped = all.length - pins.length;
  return { gpx, stats: { ...figures, waypointsDropped, pointsOut: track.length, pins: pins.length } };
}

/**
 * Chooses the resampled points that make up the route, and gives names to those at pins. Half of them keep the route in
 * shape to the very end. The other half is for pins; what they don't need refines the shape.
 */
function viaPoints({ res, al }: PinAnalysis, pins: readonly RoutePin[], most: number) {
  const shape = dpRank(res, [], Math.floor(most / 2) - 2);
  const named = new Map(
    heaviest(pins, most - shape.length).map(({ along, name }) => [al.indexOf(along), name]),
  );
  const needed = new Set([...shape, ...named.keys()]);
  return new Map(dpRank(res, [...needed], most - needed.size).map((at) => [at, named.get(at)]));
}

function routeGpx(
  { res, ll }: PinAnalysis,
  via: ReadonlyMap<number, string | undefined>,
  name: string,
): string {
  const lines = Array.from(via, ([at, pin]) => {
    const { lat, lon } = ll(res.x[at]!, res.y[at]!);
    const text = pin === undefined ? '' : `<name>${escaped(pin)}</name>`;
    return `    <rtept lat="${lat.toFixed(6)}" lon="${lon.toFixed(6)}">${text}</rtept>`;
  });
  return [...GPX_HEAD, `  <rte><name>${escaped(name)}</name>`, ...lines, '  </rte>', '</gpx>', ''].join('\n');
}
