import { decodeXml } from '../library/formats/xmlText.ts';
import { buildEtrexGpx } from './garmin/etrexGpx.ts';
import { parseGpxWaypoints } from './gpxRoute.ts';
import { withPins } from './pins/withPins.ts';
import { sketchRoute } from './routeSketch.ts';
import { storedGpx } from './storedGpx.ts';
import { routeFromGpx } from './watchRoute.ts';

/** All that the worker for routes can do. It has no phone: the clock's time is handed in. */
export const routeWorkerFunctions = {
  storedGpx,
  sketchRoute,
  buildEtrexGpx,
  withPins,
  routeFromGpx: (gpx: string, fallbackName: string, nowMs: number) => routeFromGpx(gpx, fallbackName, nowMs),
  openRouteFile: (file: Uint8Array, fallbackName: string, nowMs: number) =>
    routeFromGpx(decodeXml(file), fallbackName, nowMs),
  openPlacesFile: (file: Uint8Array) => parseGpxWaypoints(decodeXml(file)),
};
