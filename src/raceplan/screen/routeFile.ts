import { decodeXml } from '../../library/formats/xmlText.ts';
import { pickRouteGpx } from '../../navigation/pickedGpx.ts';
import { getLibraryGpx } from '../../navigation/routeLibrary.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import { raceApi } from '../raceApi.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { getCustomTag } from '../savedPlans.ts';

export type RouteFile = Pick<RacePlanUi, 'gpx' | 'gpxName'>;

/** Whether the file has any points. A photo that is picked by mistake mustn't replace the route. */
export const hasPoints = (gpx: string): boolean => /<(?:[\w.-]+:)?(?:trkpt|rtept|wpt)[\s/>]/.test(gpx);

/** Lets the user pick a GPX file. Null if they cancel. */
export async function pickRoute(): Promise<RouteFile | null> {
  const picked = await pickRouteGpx();
  if (!picked) return null;
  const gpx = decodeXml(picked.bytes);
  return { gpx, gpxName: routeName(picked.fileName, gpx) };
}

export const routeOfLibrary = async ({ id, name }: { id: string; name: string }): Promise<RouteFile> => ({
  gpx: await getLibraryGpx(id),
  gpxName: name,
});

/** The file's name. If the file picker made it up, the name inside the file counts instead. */
export function routeName(fileName: string, gpx: string): string {
  const name = decoded(fileName) || 'route.gpx';
  if (!/^picked_route_\d+\.gpx$/i.test(name)) return name;
  const [, inside = ''] = /<name>\s*(?:<!\[CDATA\[)?([^<\]]*)/.exec(gpx) ?? [];
  return inside.trim() || name;
}

function decoded(fileName: string): string {
  try {
    return decodeURIComponent(fileName);
  } catch {
    return fileName;
  }
}

/** The places in the route's file; null if there are none. */
export async function placesOf(gpx: string): Promise<ResupplyAnalysis | null> {
  const custom_tag = await getCustomTag();
  if (!gpx.includes('<wpt')) return null;
  const places = await raceApi.pois({ gpx, poi_gpx: gpx, custom_tag });
  return places.ok && places.imported > 0 ? places : null;
}
