import type { Place, RoutePoint } from '../../base/geodesy.ts';
import { escaped, GPX_HEAD, position } from '../../library/formats/gpxText.ts';
import type { PinAnalysis } from './analyzePins.ts';
import type { RoutePin } from './makePins.ts';

/** In 1e-7 of a degree, the smallest step of a watch. */
interface Spot {
  lat: number;
  lon: number;
}

const spotOf = ({ lat, lon }: Place): Spot => ({
  lat: Math.round(lat * 1e7),
  lon: Math.round(lon * 1e7),
});
const keyOf = ({ lat, lon }: Spot): string => `${lat} ${lon}`;
const spotText = ({ lat, lon }: Spot): string => position(lat / 1e7, lon / 1e7);
const NUDGE = 2;

/** Writes a route with a point for each pin, so that the watch ties the pin to the right pass of a place. */
export function ambitPinsGpx({ pts, cum }: PinAnalysis, pins: readonly RoutePin[], name: string): string {
  const line = pts.map((place, at) => ({ spot: spotOf(place), ele: place.ele, along: cum[at]! }));
  const taken = new Set(line.map(({ spot }) => keyOf(spot)));
  const waypoints: { spot: Spot; name: string }[] = [];
  for (const pin of pins) {
    if (pin.kind === 'end') continue;
    let spot = line[0]!.spot;
    if (pin.kind !== 'start') {
      spot = spotOf(pin);
      while (taken.has(keyOf(spot))) spot = { ...spot, lat: spot.lat + NUDGE };
      taken.add(keyOf(spot));
      line.push({ spot, ele: null, along: pin.along });
    }
    waypoints.push({ spot, name: pin.name });
  }
  line.sort((a, b) => a.along - b.along);

  const end = pins.find(({ kind }) => kind === 'end');
  const last = line.at(-1)!;
  if (end) {
    const isLast = ({ spot }: { spot: Spot }) => keyOf(spot) === keyOf(last.spot);
    if (waypoints.some(isLast) || line.some((point) => point !== last && isLast(point))) {
      last.spot = { ...last.spot, lat: last.spot.lat + NUDGE };
    }
    waypoints.push({ spot: last.spot, name: end.name });
  }

  let ele = line.find((point) => point.ele !== null)?.ele ?? 0;
  return [
    ...GPX_HEAD,
    `  <metadata><name>${escaped(name)}</name></metadata>`,
    ...waypoints.map(
      (waypoint) =>
        `  <wpt ${spotText(waypoint.spot)}><name>${escaped(waypoint.name)}</name><type>Waypoint</type></wpt>`,
    ),
    '  <rte>',
    `    <name>${escaped(name)}</name>`,
    ...line.map((point) => {
      ele = point.ele ?? ele;
      return `    <rtept ${spotText(point.spot)}><ele>${ele.toFixed(1)}</ele></rtept>`;
    }),
    '  </rte>',
    '</gpx>',
    '',
  ].join('\n');
}

const ETREX_PIN_SYMBOLS: Partial<Record<RoutePin['kind'], string>> = {
  turn: 'Flag, Red',
  ok: 'Pin, Green',
};
const USUAL_SYMBOL = 'Flag, Blue';
const LONGEST_NAME = 30;

/** Writes a track, with the pins and the file's own places as waypoints. */
export function etrexPinsGpx(
  points: readonly RoutePoint[],
  pins: readonly RoutePin[],
  name: string,
  others: readonly { lat: number; lon: number; name: string }[] = [],
): string {
  const place = (lat: number, lon: number, text: string, symbol: string) =>
    `  <wpt ${position(lat, lon)}><name>${escaped(text)}</name><sym>${symbol}</sym></wpt>`;
  return [
    ...GPX_HEAD,
    ...pins.map((pin) => place(pin.lat, pin.lon, pin.name, ETREX_PIN_SYMBOLS[pin.kind] ?? USUAL_SYMBOL)),
    ...others.map((other) => place(other.lat, other.lon, other.name.slice(0, LONGEST_NAME), 'Scenic Area')),
    '  <trk>',
    `    <name>${escaped(name)}</name>`,
    '    <trkseg>',
    ...points.map(({ lat, lon, ele }) => {
      const height = ele === null ? '' : `<ele>${ele.toFixed(1)}</ele>`;
      return `      <trkpt ${position(lat, lon)}>${height}</trkpt>`;
    }),
    '    </trkseg>',
    '  </trk>',
    '</gpx>',
    '',
  ].join('\n');
}
