import { askBefore } from '../../app/askBefore.ts';
import { showError } from '../../app/errors.ts';
import type { RoutePoint } from '../../app/routes.ts';
import { t } from '../../app/texts/texts.ts';
import { createNewest } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { linkedWatch } from '../../devices/watch/linkedWatch.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { isUnderWay } from '../../devices/watch/reportedJob.ts';
import type { WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { aside } from '../asideWork.ts';
import { pickRouteGpx } from '../pickedGpx.ts';
import type { PinnedRoute } from '../pins/withPins.ts';
import { pointsToGpx } from '../pointsToGpx.ts';
import { type RouteLibraryEntry, saveToLibrary } from '../routeLibrary.ts';
import { type RouteUploadProgress, uploadRoute } from './changeRoutes.ts';
import type { WholeRoute } from './deviceSending.ts';
import { keptRoute, type TakenRoute, takenFrom } from './keptRoute.ts';
import type { RoutesOnWatchList } from './routesOnWatch.ts';

interface Draft {
  /** Waits to be sent. */
  route: WatchRoute | null;
  source: TakenRoute['source'];
  /** The same with direction pins, once they are worked out; none when it goes without. */
  pinned: PinnedRoute | null;
  isPicking: boolean;
  upload: RouteUploadProgress | { phase: 'idle' };
}

interface Upload {
  route: WatchRoute;
  pins: Promise<PinnedRoute> | null;
  /** Serial number of the watch that is to get it. */
  watch: string;
}

/** The route that was picked or handed over, and its way to the watch, which may announce direction pins. */
export function createRouteDraft(onWatch: RoutesOnWatchList, takesPins: () => boolean) {
  const store = createStore<Draft>({
    route: null,
    source: '',
    pinned: null,
    isPicking: false,
    upload: { phase: 'idle' },
  });
  const reads = createNewest();
  let pinning: Promise<PinnedRoute> | null = null;

  /** Its pins follow: it shows before. */
  function show(route: WatchRoute | null, source: TakenRoute['source'] = ''): void {
    const working = route && takesPins() ? aside('withPins', route) : null;
    pinning = working;
    store.set({ route, source, pinned: null });
    working?.then(
      (pinned) => pinning === working && store.set({ pinned }),
      () => {},
    );
  }

  /** A later one that is read sooner stays. */
  async function take(reading: Promise<TakenRoute>): Promise<WatchRoute> {
    const isNewest = reads.begin();
    const { route, source } = await reading;
    if (isNewest()) {
      show(route, source);
      store.set({ upload: { phase: 'idle' } });
    }
    return route;
  }

  async function upload({ route, pins, watch }: Upload): Promise<void> {
    const pinned = await pins?.catch(() => null);
    const hear = (progress: RouteUploadProgress) => store.set({ upload: progress });
    await uploadRoute(pinned?.route ?? route, hear, watch, pinned ?? undefined);
    const { upload: outcome } = store.get();
    if (outcome.phase === 'error') throw new Error(outcome.error);
    if (store.get().route === route) show(null);
  }

  return {
    ...store,
    /** Reads a file that the user picks, and keeps it in the library. */
    async pick(): Promise<void> {
      if (store.get().isPicking) return;
      store.set({ isPicking: true });
      try {
        const picked = await pickRouteGpx();
        if (picked) {
          const { bytes, name } = picked;
          const route = await take(takenFrom(bytes, name));
          await saveToLibrary(route.name, bytes, route).catch(() => {});
        }
      } catch (error) {
        showError(error);
      }
      store.set({ isPicking: false });
    },
    /** Takes a route that another screen hands over. */
    async receive(name: string, points: readonly RoutePoint[]): Promise<void> {
      if (points.length < 2) return;
      await take(takenFrom(pointsToGpx(name, points), name)).catch(showError);
    },
    /** Takes a route of the library, under the name that it has there. */
    async takeKept(entry: RouteLibraryEntry): Promise<boolean> {
      const route = await take(keptRoute(entry)).catch(showError);
      return !!route && route === store.get().route;
    },
    /** For another watch, which may take pins or not. */
    pinAgain(): void {
      const { route, source } = store.get();
      if (route && takesPins() !== (pinning !== null)) show(route, source);
    },
    /** Its name, and all of its points. */
    whole(): WholeRoute {
      const { route, source } = store.get();
      return { name: route?.name ?? '', source };
    },
    discard() {
      reads.drop();
      show(null);
    },
    /** For the watch on show, or the one that was chosen before. */
    askToUpload(watch = onWatch.watchOfList()): void {
      const { route } = store.get();
      if (!route) return;
      const keepsAll = isAmbit12(linkedWatch().get().watch);
      const message = keepsAll ? t.sendRouteConfirmMsgApart : t.sendRouteConfirmMsgKeep;
      askBefore(
        { route, pins: pinning, watch },
        { title: t.sendRouteConfirmTitle, message, yes: t.sendRouteConfirmBtn },
        (asked) => onWatch.change(route.name, () => upload(asked)),
      );
    },
  };
}

export type RouteDraft = ReturnType<typeof createRouteDraft>;

export const isUploading = ({ upload }: Pick<Draft, 'upload'>): boolean => isUnderWay(upload);
