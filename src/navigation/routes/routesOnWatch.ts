import { messageOf, showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { type DeviceInfo, lastSeenWatch } from '../../devices/watch/connector.ts';
import type { NavRoute } from '../../devices/watch/navigationRegions.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { removeRouteFromWatch } from './changeRoutes.ts';
import { exportSingleRouteToGpx } from './exportRoutes.ts';
import { getCachedNavigation, readOnWatchNavigation } from './navigationOnWatch.ts';

interface RoutesOnWatch {
  /** As last read; none before the first read. */
  routes: readonly NavRoute[] | null;
  isReading: boolean;
  readError: string;
  exporting: NavRoute | null;
  /** The route that is sent or removed: each rewrites the watch's whole list, so it is one at a time. */
  changing: string | null;
}

/** What the screen shows of the watch's routes, and all that it can do with them. */
export function createRoutesOnWatch() {
  const store = createStore<RoutesOnWatch>({
    routes: null,
    isReading: false,
    readError: '',
    exporting: null,
    changing: null,
  });
  const reads = createNewest();
  /** Whose routes these are. */
  let shown = lastSeenWatch();

  /** What was read last shows at once. */
  async function refresh(): Promise<void> {
    const isNewest = reads.begin();
    store.set({ readError: '' });
    const known = (await getCachedNavigation())?.routes ?? store.get().routes;
    if (!isNewest()) return;
    store.set({ routes: known, isReading: !known });
    try {
      const { routes } = await readOnWatchNavigation();
      if (isNewest()) {
        shown = lastSeenWatch();
        store.set({ routes });
      }
    } catch (error) {
      if (isNewest() && !known) store.set({ readError: messageOf(error) || t.unknownError });
    }
    if (isNewest()) store.set({ isReading: false });
  }

  /** Does nothing while another change runs; its failure is told. The job hears which watch it is for. */
  async function change(name: string, job: (shown: DeviceInfo | null) => Promise<void>): Promise<void> {
    if (store.get().changing !== null) return;
    store.set({ changing: name });
    try {
      await job(shown);
    } catch (error) {
      showError(error);
    }
    store.set({ changing: null });
    await refresh();
  }

  const remove = ({ name }: NavRoute) =>
    change(name, async (shown) => {
      await removeRouteFromWatch(name, shown);
      store.set({ routes: store.get().routes?.filter((route) => route.name !== name) ?? null });
      showAlert(t.routeRemoveTitle, t.routeRemoved(name));
    });

  return {
    ...store,
    refresh,
    change,
    askToRemove(route: NavRoute): void {
      showAlert(t.routeRemoveTitle, t.routeRemoveConfirm(route.name), [
        { text: t.cancel, style: 'cancel' },
        { text: t.routeItemRemoveBtn, style: 'destructive', onPress: () => remove(route) },
      ]);
    },
    async exportOne(route: NavRoute): Promise<void> {
      if (store.get().exporting) return;
      store.set({ exporting: route });
      await exportSingleRouteToGpx(route).catch(showError);
      store.set({ exporting: null });
    },
  };
}

export type RoutesOnWatchList = ReturnType<typeof createRoutesOnWatch>;
