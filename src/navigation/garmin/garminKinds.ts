import { readGpxDirFile } from '../../devices/garmin/garminStorage.ts';
import { aside } from '../asideWork.ts';
import { placesOfFile } from '../pickedGpx.ts';
import { placesGpx } from '../placesGpx.ts';
import { gpxFileName, saveGpx } from '../savedGpx.ts';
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
  list: listGarminRoutePreviews,
  save: async ({ volumeIndex, fileName }) => saveGpx(fileName, await readGpxDirFile(volumeIndex, fileName)),
};

export const garminPlaces: GarminKind<GarminPoiPreview> = {
  isWanted: holdsPlaces,
  check: placesOfFile,
  list: listGarminPoiPreviews,
  save: ({ waypoint }) => saveGpx(gpxFileName(waypoint.name, 'poi'), placesGpx([waypoint])),
};
