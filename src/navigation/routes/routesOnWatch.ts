import { askBefore } from '../../app/askBefore.ts';
import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import { lastSeenWatch } from '../../devices/watch/connector.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import type { NavRoute, WatchNavigation } from '../../devices/watch/navigationRegions.ts';
import { showAlert } from '../../phone/dialogs.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { isSameLine } from '../alongLine.ts';
import { createListReader, type ListOnDevice, UNREAD } from '../listOnWatch.ts';
import { existingRoutesToKeep, storedName } from '../routeLimits.ts';
import { whileBusy } from '../whileBusy.ts';
import { removeRouteFromWatch } from './changeRoutes.ts';
import { exportSingleRouteToGpx } from './exportRoutes.ts';
import { cachedNavigation, readOnWatchNavigation } from './navigationOnWatch.ts';

interface RoutesOnWatch extends ListOnDevice<NavRoute> {
  /** As last read, from any watch. */
  navigation: WatchNavigation | null;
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
    exporting: null,
    changing: null,
  });
  const routesOf = (navigation: WatchNavigation) => {
    store.set({ navigation });
    return navigation.routes;
  };
  const lastRoutes = async () => {
    const copy = await cachedNavigation.copy();
    return copy && { value: routesOf(copy.value), watch: copy.watch };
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

/** The other routes on the watch, which a new one shares the memory with; none until they are known. */
export function otherRoutes(route: WatchRoute, { items, navigation }: RoutesOnWatch): WatchRoute[] {
  // A first-generation watch doesn't report the waypoints of its routes.
  const isKnown = navigation !== null && navigation.routes === items && !isAmbit12(lastSeenWatch());
  const held = isKnown ? existingRoutesToKeep(navigation, '', 0) : [];
  const isItself = ({ name, points }: WatchRoute) =>
    storedName(name) === storedName(route.name) && isSameLine(points, route.points);
  return held.filter((one) => !isItself(one));
}

export type RoutesOnWatchList = ReturnType<typeof createRoutesOnWatch>;
