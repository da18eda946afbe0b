import { isRecording } from '../devices/garmin/recordedTracks.ts';
import { buildEtrexGpx } from './garmin/etrexGpx.ts';
import { fittedGpx } from './garmin/fittedGpx.ts';
import { parseGpxWaypoints, parseRouteGpx } from './gpxRoute.ts';
import { withPins } from './pins/withPins.ts';
import { sketchRoute } from './routeSketch.ts';
import { storedGpx, textOfGpx } from './storedGpx.ts';
import { thinnedGpx } from './thinnedGpx.ts';
import { routeFromGpx } from './watchRoute.ts';

/** Everything that the route worker can do. It has no access to `phone()`, so the time is passed in. */
export const routeWorkerFunctions = {
  storedGpx,
  sketchRoute,
  buildEtrexGpx,
  withPins,
  thinnedGpx,
  fittedGpx,
  isRecording,
  openRoute: (source: string | Uint8Array, fallbackName: string, nowMs: number) =>
    routeFromGpx(textOfGpx(source), fallbackName, nowMs),
  /** All points, for screens that measure the route. */
  lineOf: (source: string | Uint8Array) => parseRouteGpx(textOfGpx(source), '').points,
  openPlacesFile: (file: string | Uint8Array) => parseGpxWaypoints(textOfGpx(file)),
};
