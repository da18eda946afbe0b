import { askBefore } from '../../app/askBefore.ts';
import { showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import type { RoutePoint } from '../../base/geodesy.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { linkedWatch } from '../../devices/watch/linkedWatch.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { isUnderWay } from '../../devices/watch/reportedJob.ts';
import { pickRouteGpx } from '../pickedGpx.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { type RouteLibraryEntry, saveToLibrary } from '../routeLibrary.ts';
import { whileBusy } from '../whileBusy.ts';
import { lossText } from './arrivalText.ts';
import { type RouteUploadProgress, uploadRoute } from './changeRoutes.ts';
import type { FullRoute } from './deviceSending.ts';
import { type PreparedRoute, prepareLibraryRoute, prepareRoute } from './preparedRoute.ts';
import { fittingOnWatch, type RoutesOnWatchList } from './routesOnWatch.ts';

interface Draft {
  /** The route that waits to be sent. */
  prepared: PreparedRoute | null;
  isPicking: boolean;
  upload: RouteUploadProgress | { phase: 'idle' };
}

interface Upload {
  prepared: PreparedRoute;
  /** Serial number of the watch that gets it. */
  watch: string;
}

/** The route that was picked or came from another screen, until it is sent to the watch. */
export function createRouteDraft(onWatch: RoutesOnWatchList) {
  const store = createStore<Draft>({ prepared: null, isPicking: false, upload: { phase: 'idle' } });
  const reads = createNewest();

  /** Only the route that was requested last stays, even if an earlier one takes longer to read. */
  async function take(reading: Promise<PreparedRoute>): Promise<PreparedRoute> {
    const isNewest = reads.begin();
    const prepared = await reading;
    if (isNewest()) store.set({ prepared, upload: { phase: 'idle' } });
    return prepared;
  }

  async function upload({ prepared, watch }: Upload): Promise<void> {
    const { route, optional, hash } = prepared;
    await uploadRoute(route, (progress) => store.set({ upload: progress }), watch, optional, hash);
    const { upload: outcome } = store.get();
    if (outcome.phase === 'error') throw new Error(outcome.error);
    if (store.get().prepared === prepared) store.set({ prepared: null });
  }

  return {
    ...store,
    /** Reads a file that the user picks, and saves it to the library. */
    pick: (): Promise<void> =>
      whileBusy(store, 'isPicking', true, async () => {
        const picked = await pickRouteGpx();
        if (!picked) return;
        const { bytes, name } = picked;
        const { route } = await take(prepareRoute(bytes, name));
        await saveToLibrary(route.name, bytes, route).catch(() => {});
      }),
    /** Takes a route from another screen. */
    async receive(name: string, points: readonly RoutePoint[]): Promise<void> {
      if (points.length < 2) return;
      await take(prepareRoute(pointsToGpx(name, points), name)).catch(showError);
    },
    /** Takes a route from the library, under its name there. */
    async takeFromLibrary(entry: RouteLibraryEntry): Promise<boolean> {
      const prepared = await take(prepareLibraryRoute(entry)).catch(showError);
      return !!prepared && prepared === store.get().prepared;
    },
    /** The route's name, and its source with all points. */
    fullRoute(): FullRoute {
      const { prepared } = store.get();
      return { name: prepared?.route.name ?? '', source: prepared?.source ?? '' };
    },
    discard() {
      reads.drop();
      store.set({ prepared: null });
    },
    /** Sends to the watch that is shown, unless another one was chosen. */
    askToUpload(watch = onWatch.watchOfList()): void {
      const { prepared } = store.get();
      if (!prepared) return;
      const keepsAll = isAmbit12(linkedWatch().get().watch);
      const message = keepsAll ? t.sendRouteConfirmMsgApart : t.sendRouteConfirmMsgKeep;
      const lost = lossText(fittingOnWatch(prepared, onWatch.get()));
      askBefore(
        { prepared, watch },
        {
          title: t.sendRouteConfirmTitle,
          message: lost ? `${message}\n\n${lost}` : message,
          yes: t.sendRouteConfirmBtn,
        },
        (asked) => onWatch.change(prepared.route.name, () => upload(asked)),
      );
    },
  };
}

export type RouteDraft = ReturnType<typeof createRouteDraft>;

export const isUploading = ({ upload }: Pick<Draft, 'upload'>): boolean => isUnderWay(upload);
