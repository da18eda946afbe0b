import { escaped, GPX_HEAD } from '../../library/formats/gpxText.ts';
import { parseRouteGpx, placesOf } from '../gpxRoute.ts';
import { dpRank } from '../importantPoints.ts';
import { analyzePins, type PinAnalysis, pinFigures } from '../pins/analyzePins.ts';
import { ownPlaces } from '../pins/buildRoutePins.ts';
import { makePins, type RoutePin } from '../pins/makePins.ts';
import { etrexPinsGpx } from '../pins/pinsGpx.ts';

/** The whole way with pins beside it, or a route of few points that the device itself announces. */
export type EtrexMode = 'track' | 'route';

interface EtrexOptions {
  mode: EtrexMode;
  /** The most points of a track, and of a route. */
  maxTrack?: number;
  maxVia?: number;
  /** The GPX's own name when not given. */
  name?: string;
  /** For the way back. */
  reverse?: boolean;
}

export interface EtrexGpxStats extends ReturnType<typeof pinFigures> {
  mode: EtrexMode;
  waypointsDropped: number;
  pointsOut: number;
  /** Beside the track; a route has them in its points. */
  pins: number;
}

const ETREX_MAX_PINS = 2000;

/** A GPX file that tells a handheld the way at each place where the route meets itself. */
export function buildEtrexGpx(
  xml: string,
  { mode, maxTrack = 10_000, maxVia = 50, name, reverse }: EtrexOptions,
): { gpx: string; stats: EtrexGpxStats } {
  const route = parseRouteGpx(xml, name || 'eTrex route');
  const points = placesOf(route.points, reverse);
  const title = name || route.name;
  const analysis = analyzePins(points);
  const all = makePins(analysis, 'etrex');
  const pins = all.length > ETREX_MAX_PINS ? directions(all).slice(0, ETREX_MAX_PINS) : all;
  const figures = {
    mode,
    ...pinFigures(analysis),
    waypointsDropped: Math.max(0, all.length - ETREX_MAX_PINS),
  };
  if (mode === 'route') {
    const via = viaPoints(analysis, directions(pins), maxVia);
    return { gpx: routeGpx(analysis, via, title), stats: { ...figures, pointsOut: via.size, pins: 0 } };
  }
  const track =
    points.length > maxTrack ? dpRank(analysis.xy, [], maxTrack - 2).map((at) => points[at]!) : points;
  const gpx = etrexPinsGpx(track, pins, title, reverse ? [] : ownPlaces(xml));
  return { gpx, stats: { ...figures, pointsOut: track.length, pins: pins.length } };
}

const directions = (pins: readonly RoutePin[]): RoutePin[] => pins.filter(({ kind }) => kind !== 'ok');

/** The resampled points that make the route, with the names of those at pins. */
function viaPoints({ res, al }: PinAnalysis, pins: readonly RoutePin[], most: number) {
  const named = new Map(pins.map(({ along, name }) => [al.indexOf(along), name]));
  const atPins = [...named.keys()].sort((a, b) => a - b).slice(0, most - 2);
  const chosen = dpRank(res, atPins, Math.max(0, most - 2 - atPins.length));
  return new Map(chosen.map((at) => [at, atPins.includes(at) ? named.get(at) : undefined]));
}

function routeGpx(
  { res, ll }: PinAnalysis,
  via: ReadonlyMap<number, string | undefined>,
  name: string,
): string {
  const lines = Array.from(via, ([at, pin]) => {
    const [lat, lon] = ll(res.x[at]!, res.y[at]!);
    const text = pin === undefined ? '' : `<name>${escaped(pin)}</name>`;
    return `    <rtept lat="${lat.toFixed(6)}" lon="${lon.toFixed(6)}">${text}</rtept>`;
  });
  return [...GPX_HEAD, `  <rte><name>${escaped(name)}</name>`, ...lines, '  </rte>', '</gpx>', ''].join('\n');
}
