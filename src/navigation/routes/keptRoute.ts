import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { phone } from '../../phone/phone.ts';
import { aside } from '../asideWork.ts';
import { getLibraryGpx, type RouteLibraryEntry } from '../routeLibrary.ts';

/** A route as the watch takes it. */
export interface TakenRoute {
  route: WatchRoute;
  /** The GPX that it was made of, with every point: bike computers hold more of them. */
  source: string | Uint8Array;
}

export async function takenFrom(source: TakenRoute['source'], name: string): Promise<TakenRoute> {
  return { source, route: await aside('openRoute', source, name, phone().clock.now()) };
}

/** A route of the library, under the name that the user gave it there. */
export async function keptRoute({ id, name }: RouteLibraryEntry): Promise<TakenRoute> {
  const { route, source } = await takenFrom(await getLibraryGpx(id), name);
  return { source, route: { ...route, name } };
}
