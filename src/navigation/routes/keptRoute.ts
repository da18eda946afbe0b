import { phone } from '../../phone/phone.ts';
import { aside } from '../asideWork.ts';
import type { PinnedRoute } from '../pins/withPins.ts';
import { getLibraryGpx, type RouteLibraryEntry } from '../routeLibrary.ts';

/** A route in the form for a watch, together with its source. */
export interface TakenRoute extends PinnedRoute {
  /** The GPX that it was made from, with every point: other devices hold more points than the watch. */
  source: string | Uint8Array;
}

export const takenFrom = async (source: TakenRoute['source'], name: string): Promise<TakenRoute> => ({
  source,
  ...(await aside('withPins', source, name, phone().clock.now())),
});

/** A route from the library, under the name that the user gave it there. */
export async function keptRoute({ id, name }: RouteLibraryEntry): Promise<TakenRoute> {
  const taken = await takenFrom(await getLibraryGpx(id), name);
  return { ...taken, route: { ...taken.route, name } };
}
