import { decodeXml } from '../../library/formats/xmlText.ts';
import { pickRouteGpx } from '../../navigation/pickedGpx.ts';
import { getLibraryGpx } from '../../navigation/routeLibrary.ts';
import type { ResupplyAnalysis } from '../engine/resupply.ts';
import { raceApi } from '../raceApi.ts';
import type { RacePlanUi } from '../racePlanUi.ts';
import { getCustomTag } from '../savedPlans.ts';

export type RouteFile = Pick<RacePlanUi, 'gpx' | 'gpxName'>;

/** A photo picked by mistake takes no route's place. */
export const hasPoints = (gpx: string): boolean => /<(?:[\w.-]+:)?(?:trkpt|rtept|wpt)[\s/>]/.test(gpx);

/** A GPX file that the user picks; none when they cancelled. */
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

/** A file picker's own name says nothing about the route: then the name inside the file does. */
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

/** The places that the route's file brings; none without any. */
export async function placesOf(gpx: string): Promise<ResupplyAnalysis | null> {
  const custom_tag = await getCustomTag();
  if (!gpx.includes('<wpt')) return null;
  const places = await raceApi.pois({ gpx, poi_gpx: gpx, custom_tag });
  return places.ok && places.imported > 0 ? places : null;
}
