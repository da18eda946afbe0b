import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { phone } from '../../phone/phone.ts';
import { aside } from '../asideWork.ts';
import { getLibraryGpx, type RouteLibraryEntry } from '../routeLibrary.ts';
import { watchName } from '../watchRoute.ts';

/** A route of the library as the watch takes it, under the name that the user gave it there. */
export async function keptRoute({ id, name }: RouteLibraryEntry): Promise<WatchRoute> {
  const route = await aside('routeFromGpx', await getLibraryGpx(id), name, phone().clock.now());
  return { ...route, name: watchName(name) };
}
