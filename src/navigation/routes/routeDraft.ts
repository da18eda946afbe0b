import { askBefore } from '../../app/askBefore.ts';
import { showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import type { RoutePoint } from '../../base/geodesy.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { linkedWatch } from '../../devices/watch/linkedWatch.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { isUnderWay } from '../../devices/watch/reportedJob.ts';
import { aside } from '../asideWork.ts';
import { marked } from '../marked.ts';
import { pickRouteGpx } from '../pickedGpx.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { type RouteLibraryEntry, saveToLibrary } from '../routeLibrary.ts';
import { type RouteUploadProgress, uploadRoute } from './changeRoutes.ts';
import type { WholeRoute } from './deviceSending.ts';
import { keptRoute, type TakenRoute, takenFrom } from './keptRoute.ts';
import type { RoutesOnWatchList } from './routesOnWatch.ts';

interface Draft {
  /** The route that waits to be sent. */
  taken: TakenRoute | null;
  isPicking: boolean;
  upload: RouteUploadProgress | { phase: 'idle' };
}

interface Upload {
  taken: TakenRoute;
  /** Serial number of the watch that gets it. */
  watch: string;
}

/** The route that was picked or came from another screen, until it is sent to the watch. */
export function createRouteDraft(onWatch: RoutesOnWatchList) {
  const store = createStore<Draft>({ taken: null, isPicking: false, upload: { phase: 'idle' } });
  const reads = createNewest();

  /** Only the route that was requested last stays, even if an earlier one takes longer to read. */
  async function take(reading: Promise<TakenRoute>): Promise<TakenRoute> {
    const isNewest = reads.begin();
    const taken = await reading;
    if (isNewest()) store.set({ taken, upload: { phase: 'idle' } });
    return taken;
  }

  async function upload({ taken, watch }: Upload): Promise<void> {
    const { route, spare, source } = taken;
    const { hash } = await aside('storedGpx', source);
    await uploadRoute(route, (progress) => store.set({ upload: progress }), watch, spare, hash);
    const { upload: outcome } = store.get();
    if (outcome.phase === 'error') throw new Error(outcome.error);
    if (store.get().taken === taken) store.set({ taken: null });
  }

  return {
    ...store,
    /** Reads a file that the user picks, and saves it to the library. */
    pick: (): Promise<void> =>
      marked(store, 'isPicking', true, async () => {
        const picked = await pickRouteGpx();
        if (!picked) return;
        const { bytes, name } = picked;
        const { route } = await take(takenFrom(bytes, name));
        await saveToLibrary(route.name, bytes, route).catch(() => {});
      }),
    /** Takes a route from another screen. */
    async receive(name: string, points: readonly RoutePoint[]): Promise<void> {
      if (points.length < 2) return;
      await take(takenFrom(pointsToGpx(name, points), name)).catch(showError);
    },
    /** Takes a route from the library, under its name there. */
    async takeKept(entry: RouteLibraryEntry): Promise<boolean> {
      const taken = await take(keptRoute(entry)).catch(showError);
      return !!taken && taken === store.get().taken;
    },
    /** The route's name, and its source with all points. */
    whole(): WholeRoute {
      const { taken } = store.get();
      return { name: taken?.route.name ?? '', source: taken?.source ?? '' };
    },
    discard() {
      reads.drop();
      store.set({ taken: null });
    },
    /** Sends to the watch that is shown, unless another one was chosen. */
    askToUpload(watch = onWatch.watchOfList()): void {
      const { taken } = store.get();
      if (!taken) return;
      const keepsAll = isAmbit12(linkedWatch().get().watch);
      const message = keepsAll ? t.sendRouteConfirmMsgApart : t.sendRouteConfirmMsgKeep;
      askBefore(
        { taken, watch },
        { title: t.sendRouteConfirmTitle, message, yes: t.sendRouteConfirmBtn },
        (asked) => onWatch.change(taken.route.name, () => upload(asked)),
      );
    },
  };
}

export type RouteDraft = ReturnType<typeof createRouteDraft>;

export const isUploading = ({ upload }: Pick<Draft, 'upload'>): boolean => isUnderWay(upload);
