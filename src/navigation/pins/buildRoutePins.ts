import { parseRouteGpx, placesOf, placesOnRoute } from '../gpxRoute.ts';
import { analyzePins, pinFigures } from './analyzePins.ts';
import { makePins, type PinTarget, type RoutePin } from './makePins.ts';
import { ambitPinsGpx, etrexPinsGpx } from './pinsGpx.ts';

interface PinOptions {
  /** The GPX's own name when not given. */
  name?: string;
  target: PinTarget;
  /** For the way back. */
  reverse?: boolean;
  okPins?: boolean;
}

export interface RoutePinsResult {
  gpx: string;
  pins: RoutePin[];
  stats: ReturnType<typeof pinFigures> & {
    target: PinTarget;
    /** Without those at the route's ends. */
    pins: number;
  };
}

/** A route with direction pins wherever its line alone doesn't tell which way to go, and with the file's own places. */
export function buildRoutePins(
  xml: string,
  { name, target, reverse = false, okPins = true }: PinOptions,
): RoutePinsResult {
  const route = parseRouteGpx(xml, name || 'Route');
  const points = placesOf(route.points, reverse);
  const analysis = analyzePins(points, reverse ? [] : route.turns);
  const pins = makePins(analysis, target, okPins);
  const title = name || route.name;
  const places = reverse ? [] : ownPlaces(xml);
  const gpx =
    target === 'ambit'
      ? ambitPinsGpx(analysis, pins, title, places)
      : etrexPinsGpx(points, pins, title, places);
  const directions = pins.filter(({ kind }) => kind !== 'start' && kind !== 'end');
  return { gpx, pins, stats: { target, ...pinFigures(analysis), pins: directions.length } };
}

/** The places that the file brings along. */
export const ownPlaces = (xml: string): { lat: number; lon: number; name: string }[] =>
  placesOnRoute(xml).map(({ latitude, longitude, name }) => ({ lat: latitude, lon: longitude, name }));
