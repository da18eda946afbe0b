import { parseRouteGpx, placesOnRoute } from '../gpxRoute.ts';
import { analyzePins, pinFigures } from './analyzePins.ts';
import { heaviest, makePins, type PinTarget, type RoutePin } from './makePins.ts';
import { ambitPinsGpx, etrexPinsGpx } from './pinsGpx.ts';

interface PinOptions {
  /** Defaults to the name in the GPX. */
  name?: string;
  target: PinTarget;
  /** Follows the route in the opposite direction. */
  reverse?: boolean;
  okPins?: boolean;
}

export interface RoutePinsResult {
  gpx: string;
  pins: RoutePin[];
  stats: ReturnType<typeof pinFigures> & {
    target: PinTarget;
    /** Without the pins at the route's ends. */
    pins: number;
  };
}

const MAX_AMBIT_PINS = 80;

/**
 * Adds direction pins to a route wherever its line alone doesn't show which way to go.
 * Nothing in the app calls this yet.
 */
export function buildRoutePins(
  xml: string,
  { name, target, reverse = false, okPins = true }: PinOptions,
): RoutePinsResult {
  const route = parseRouteGpx(xml, name || 'Route');
  const points = reverse ? route.points.toReversed() : route.points;
  const analysis = analyzePins(points, reverse ? [] : route.turns);
  const all = makePins(analysis, target, okPins);
  const pins = target === 'ambit' ? heaviest(all, MAX_AMBIT_PINS) : all;
  const title = name || route.name;
  const gpx =
    target === 'ambit'
      ? ambitPinsGpx(analysis, pins, title)
      : etrexPinsGpx(points, pins, title, reverse ? [] : placesOnRoute(xml));
  const directions = pins.filter(({ kind }) => kind !== 'start' && kind !== 'end');
  return { gpx, pins, stats: { target, ...pinFigures(analysis), pins: directions.length } };
}
