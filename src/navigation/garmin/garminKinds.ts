import { readGpxDirFile } from '../../devices/garmin/garminStorage.ts';
import { aside } from '../asideWork.ts';
import { keepInLibrary, placesOfFile } from '../pickedGpx.ts';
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
  check: (gpx) => aside('sketchRoute', gpx, ''),
  keep: keepInLibrary,
  list: listGarminRoutePreviews,
  save: async ({ volumeIndex, fileName }) => saveGpx(fileName, await readGpxDirFile(volumeIndex, fileName)),
};

export const garminPlaces: GarminKind<GarminPoiPreview> = {
  isWanted: holdsPlaces,
  check: placesOfFile,
  list: listGarminPoiPreviews,
  save: ({ waypoint }) => exportSinglePoiToGpx(waypoint),
};
