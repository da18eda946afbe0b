import { askBefore } from '../../app/askBefore.ts';
import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import type { NavRoute, WatchNavigation } from '../../devices/watch/navigationRegions.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { makeLegacyRoom } from '../legacy/transfer.ts';
import { createListReader, type ListOnDevice, UNREAD } from '../listOnWatch.ts';
import type { PinnedRoute } from '../pins/withPins.ts';
import { type SentRoutes, sentRoutes } from '../routeNames.ts';
import type { FittingWaypoints } from '../waypointRoom.ts';
import { whileBusy } from '../whileBusy.ts';
import { makeRoom, removeRouteFromWatch } from './changeRoutes.ts';
import { exportSingleRouteToGpx } from './exportRoutes.ts';
import { cachedNavigation, readOnWatchNavigation } from './navigationOnWatch.ts';

interface RoutesOnWatch extends ListOnDevice<NavRoute> {
  /** As last read, from any watch. */
  navigation: WatchNavigation | null;
  /** What the phone remembered then about the routes that it sent. */
  sent: SentRoutes;
  exporting: NavRoute | null;
  /**
   * The route that is being sent or removed. Only one change runs at a time, because each rewrites the watch's whole
   * list.
   */
  changing: string | null;
}

/** What the screen shows about the watch's routes, and everything it can do with them. */
export function createRoutesOnWatch() {
  const store = createStore<RoutesOnWatch>({
    ...UNREAD,
    navigation: null,
    sent: {},
    exporting: null,
    changing: null,
  });
  const routesOf = async (navigation: WatchNavigation) => {
    store.set({ navigation, sent: await sentRoutes.get() });
    return navigation.routes;
  };
  const lastRoutes = async () => {
    const copy = await cachedNavigation.copy();
    return copy && { value: await routesOf(copy.value), watch: copy.watch };
  };
  const { refresh, watchOfList } = createListReader(store, lastRoutes, async () =>
    routesOf(await readOnWatchNavigation()),
  );

  /** Does nothing while another change runs. Shows an error if the change fails. */
  async function change(name: string, job: () => Promise<void>): Promise<void> {
    if (store.get().changing !== null) return;
    await whileBusy(store, 'changing', name, job);
    await refresh();
  }

  const remove = ({ name }: NavRoute, watch: string) =>
    change(name, async () => {
      await removeRouteFromWatch(name, watch);
      store.set({ items: store.get().items?.filter((route) => route.name !== name) ?? null });
      showAlert(t.routeRemoveTitle, t.routeRemoved(name));
    });

  return {
    ...store,
    refresh,
    watchOfList,
    change,
    askToRemove(route: NavRoute): void {
      askBefore(
        watchOfList(),
        {
          title: t.routeRemoveTitle,
          message: t.routeRemoveConfirm(route.name),
          yes: t.routeItemRemoveBtn,
          isDestructive: true,
        },
        (watch) => remove(route, watch),
      );
    },
    exportOne: (route: NavRoute): Promise<void> =>
      whileBusy(store, 'exporting', route, () => exportSingleRouteToGpx(route)),
  };
}

/** What the watch has room for next to its other routes. Until they are known, that is everything. */
export function fittingOnWatch(
  { route, optional, hash }: PinnedRoute,
  { items, navigation, sent }: RoutesOnWatch,
): FittingWaypoints {
  const isKnown = navigation !== null && navigation.routes === items;
  const held: WatchNavigation = isKnown ? navigation : { routes: [], waypoints: [] };
  const { fitting } = held.legacyPlaces
    ? makeLegacyRoom(held.routes, held.legacyPlaces, route, optional, sent)
    : makeRoom(held, route, optional, hash, sent);
  return fitting;
}

export type RoutesOnWatchList = ReturnType<typeof createRoutesOnWatch>;
