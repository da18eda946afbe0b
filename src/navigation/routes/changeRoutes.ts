import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { writeRoutes } from '../../devices/watch/connector.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { withRoutes } from '../../devices/watch/navigationImages.ts';
import type { WatchNavigation } from '../../devices/watch/navigationRegions.ts';
import { type JobFailure, type JobPhase, reportedJob } from '../../devices/watch/reportedJob.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { allOrNothing } from '../../devices/watch/wholeWrites.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { phone } from '../../phone/phone.ts';
import { isSameLine } from '../alongLine.ts';
import { sendLegacyRoute } from '../legacy/transfer.ts';
import { sharePoints } from '../pointRoom.ts';
import { existingRoutesToKeep, storedName, withinLimits } from '../routeLimits.ts';
import { nameOnWatch, rememberSent, type SentRoutes, sentRoutes } from '../routeNames.ts';
import { type FittingWaypoints, NONE_OPTIONAL, type OptionalWaypoints, shareRoom } from '../waypointRoom.ts';
import { cachedNavigation, navigationIn, readUsedRegions } from './navigationOnWatch.ts';

/** A watch only accepts its routes as a whole list, so each change reads the list and writes it back. */

export type RouteUploadProgress =
  | (Exclude<JobPhase<'writing'> | ({ phase: 'done' } & Arrival), JobFailure> & {
      routeName: string;
      pointCount: number;
      waypointCount: number;
    })
  | JobFailure;

/** What the user is told about a route that was sent. */
export interface Arrival {
  /** The name may be shortened, or changed because another route has it. */
  nameOnWatch: string;
  fitting: FittingWaypoints;
}

/**
 * Adds the route to those on the linked watch, in its format, and replaces an earlier copy of it. `optional` lists the
 * waypoints that may be left out, and `hash` identifies the GPX text that it was made from. Never rejects: the outcome
 * is the last thing reported.
 */
export function uploadRoute(
  route: WatchRoute,
  onProgress: (progress: RouteUploadProgress) => void,
  serial = shownWatch(),
  optional: OptionalWaypoints = NONE_OPTIONAL,
  hash = '',
): Promise<void> {
  const sent = {
    routeName: route.name,
    pointCount: route.points.length,
    waypointCount: route.waypoints.length,
  };
  return reportedJob(
    (progress) => onProgress(progress.phase === 'error' ? progress : { ...progress, ...sent }),
    'writing',
    either('The route couldn’t be written', 'L’itinéraire n’a pas pu être écrit'),
    async () => {
      const watch = await expectShownWatch(serial);
      const arrival = await (isAmbit12(watch)
        ? sendLegacyRoute(route, optional)
        : sendRoute(route, optional, hash));
      await cachedNavigation.clear();
      onProgress({ phase: 'done', ...sent, ...arrival });
    },
  );
}

async function sendRoute(route: WatchRoute, optional: OptionalWaypoints, source: string): Promise<Arrival> {
  const regions = await readBeforeUpload();
  const known = await sentRoutes.get();
  const { name, fitting, others } = makeRoom(navigationIn(regions), route, optional, source, known);
  const routes = withinLimits(sharePoints([...others, { ...route, name, waypoints: fitting.waypoints }]));
  await rememberSent(name, { name: route.name, source });
  await allOrNothing(await withRoutes(regions, routes), () => writeRoutes(routes));
  return { nameOnWatch: name, fitting };
}

/** Finds the route's name on the watch, and what stays there next to it. */
export function makeRoom(
  navigation: WatchNavigation,
  route: WatchRoute,
  optional: OptionalWaypoints,
  source: string,
  known: SentRoutes,
) {
  const held = existingRoutesToKeep(navigation, '', route.timestampSec);
  const { name, own } = nameOnWatch(known, { name: route.name, source }, held, storedName, (one) =>
    isSameLine(one.points, route.points),
  );
  const others = held.filter((one) => one !== own);
  return { name, ...shareRoom(others, route, optional) };
}

const readBeforeUpload = () =>
  readUsedRegions().catch((error) => {
    const message = messageOf(error);
    throw new Error(
      either(
        `Couldn’t read the routes already on the watch, nothing was written (they would have been lost): ${message}`,
        `Impossible de lire les itinéraires déjà sur la montre, rien n’a été écrit (ils auraient été perdus) : ${message}`,
      ),
    );
  });

export const removeRouteFromWatch = (name: string, serial = shownWatch()): Promise<void> =>
  linkedJob(async () => {
    try {
      await removeNow(name, serial);
    } finally {
      await cachedNavigation.clear();
    }
  });

async function removeNow(name: string, serial: string): Promise<void> {
  if (isAmbit12(await expectShownWatch(serial))) throw new Error(t.routeRemoveLegacy);
  const regions = await readUsedRegions().catch((error) => {
    throw new Error(t.routeRemoveReadFailed(messageOf(error)));
  });
  const navigation = navigationIn(regions);
  if (!navigation.routes.some((route) => storedName(route.name) === storedName(name))) {
    throw new Error(t.routeRemoveNotFound(name));
  }
  const routes = existingRoutesToKeep(navigation, name, Math.floor(phone().clock.now() / 1000));
  await allOrNothing(await withRoutes(regions, routes), () => writeRoutes(routes));
}
