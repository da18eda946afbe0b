import { askBefore } from '../../app/askBefore.ts';
import { showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import type { NavRoute } from '../../devices/watch/navigationRegions.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { createListReader, type ListOnWatch, UNREAD } from '../listOnWatch.ts';
import type { WatchCopy } from '../watchCache.ts';
import { removeRouteFromWatch } from './changeRoutes.ts';
import { exportSingleRouteToGpx } from './exportRoutes.ts';
import { cachedNavigation, readOnWatchNavigation } from './navigationOnWatch.ts';

interface RoutesOnWatch extends ListOnWatch<NavRoute> {
  exporting: NavRoute | null;
  /** The route that is sent or removed: each rewrites the watch's whole list, so it is one at a time. */
  changing: string | null;
}

/** What the screen shows of the watch's routes, and all that it can do with them. */
export function createRoutesOnWatch() {
  const store = createStore<RoutesOnWatch>({ ...UNREAD, exporting: null, changing: null });
  const { refresh, watchOfList } = createListReader(store, lastRoutes, async () => {
    const { routes } = await readOnWatchNavigation();
    return routes;
  });

  /** Does nothing while another change runs; its failure is told. */
  async function change(name: string, job: () => Promise<void>): Promise<void> {
    if (store.get().changing !== null) return;
    store.set({ changing: name });
    try {
      await job();
    } catch (error) {
      showError(error);
    }
    store.set({ changing: null });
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
    async exportOne(route: NavRoute): Promise<void> {
      if (store.get().exporting) return;
      store.set({ exporting: route });
      await exportSingleRouteToGpx(route).catch(showError);
      store.set({ exporting: null });
    },
  };
}

async function lastRoutes(): Promise<WatchCopy<NavRoute[]> | null> {
  const copy = await cachedNavigation.copy();
  return copy && { value: copy.value.routes, watch: copy.watch };
}

export type RoutesOnWatchList = ReturnType<typeof createRoutesOnWatch>;
