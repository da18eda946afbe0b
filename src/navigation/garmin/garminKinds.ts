import { readGpxDirFile } from '../../devices/garmin/garminStorage.ts';
import { phone } from '../../phone/phone.ts';
import { aside } from '../asideWork.ts';
import { placesOfFile } from '../pickedGpx.ts';
import { placesGpx } from '../placesGpx.ts';
import { saveToLibrary } from '../routeLibrary.ts';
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
  keep: async ({ bytes, name }) => {
    const route = await aside('openRoute', bytes, name, phone().clock.now());
    await saveToLibrary(route.name, bytes, route);
  },
  list: listGarminRoutePreviews,
  save: async ({ volumeIndex, fileName }) => saveGpx(fileName, await readGpxDirFile(volumeIndex, fileName)),
};

export const garminPlaces: GarminKind<GarminPoiPreview> = {
  isWanted: holdsPlaces,
  check: placesOfFile,
  list: listGarminPoiPreviews,
  save: ({ waypoint }) => saveGpx(gpxFileName(waypoint.name, 'poi'), placesGpx([waypoint])),
};
