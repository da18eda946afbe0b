import { buildEtrexGpx } from './garmin/etrexGpx.ts';
import { hashText } from './hashText.ts';
import { sketchRoute } from './routeSketch.ts';
import { routeFromGpx } from './watchRoute.ts';

/** All that the worker for routes can do. It has no phone: the clock's time is handed in. */
export const routeWorkerFunctions = {
  hashText,
  sketchRoute,
  buildEtrexGpx,
  routeFromGpx: (gpx: string, fallbackName: string, nowMs: number) => routeFromGpx(gpx, fallbackName, nowMs),
};
