/*
 * Two sets of functions that let the same board handle either routes or places, mostly by passing
 * its calls on to the GPX readers and savers.
 */
import { readGpxDirFile } from '../../devices/garmin/garminStorage.ts';
import { inWorker } from '../inWorker.ts';
import { keepInLibrary, placesInFile } from '../pickedGpx.ts';
import { exportSinglePoiToGpx } from '../pois/exportPois.ts';
import { saveGpx } from '../savedGpx.ts';
import type { GarminKind } from './garminBoard.ts';
import {
  type GarminPoiPreview,
  type GarminRoutePreview,
  holdsPlaces,
  holdsRoute,
  listGarminPoiPreviews,
  listGarminRoutePreviews,
} from './garminGpx.ts';

export const garminRoutes: GarminKind<GarminRoutePreview> = {
  isWanted: holdsRoute,
  // Only a rejection counts: the board drops the sketch, so its name can be empty.
  check: (gpx) => inWorker('sketchRoute', gpx, ''),
  keep: keepInLibrary,
  list: listGarminRoutePreviews,
  // A preview holds a sketch, not the file's text, so the file is read again.
  save: async ({ volumeIndex, fileName }) => saveGpx(fileName, await readGpxDirFile(volumeIndex, fileName)),
};

export const garminPlaces: GarminKind<GarminPoiPreview> = {
  isWanted: holdsPlaces,
  check: placesInFile,
  list: listGarminPoiPreviews,
  save: ({ waypoint }) => exportSinglePoiToGpx(waypoint),
};
