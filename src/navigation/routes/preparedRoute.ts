import { phone } from '../../phone/phone.ts';
import { inWorker } from '../inWorker.ts';
import type { PinnedRoute } from '../pins/withPins.ts';
import { getLibraryGpx, type RouteLibraryEntry } from '../routeLibrary.ts';

/** A route in the form that a watch accepts, together with its source. */
export interface PreparedRoute extends PinnedRoute {
  /** The GPX that it was made from, with every point: other devices hold more points than the watch. */
  source: string | Uint8Array;
}

export const prepareRoute = async (
  source: PreparedRoute['source'],
  name: string,
): Promise<PreparedRoute> => ({
  source,
  ...(await inWorker('withPins', source, name, phone().clock.now())),
});

/** A route from the library, under the name that the user gave it there. */
export async function prepareLibraryRoute({ id, name }: RouteLibraryEntry): Promise<PreparedRoute> {
  const prepared = await prepareRoute(await getLibraryGpx(id), name);
  return { ...prepared, route: { ...prepared.route, name } };
}
