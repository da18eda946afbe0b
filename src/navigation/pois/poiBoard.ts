import { askBefore } from '../../app/askBefore.ts';
import { showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import type { Place } from '../../base/geodesy.ts';
import { createStore } from '../../base/store.ts';
import { isUnderWay } from '../../devices/watch/reportedJob.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { cachedPois, type WatchPoi } from '../cachedPois.ts';
import type { GpxWaypoint } from '../gpxRoute.ts';
import { createListReader, type ListOnDevice, UNREAD } from '../listOnWatch.ts';
import { pickAndParseWaypoints } from '../pickedGpx.ts';
import { whileBusy } from '../whileBusy.ts';
import { addPoiToWatch, type PoiAddProgress, removePoisFromWatch, USUAL_POI_TYPE } from './changePois.ts';
import { exportSinglePoiToGpx } from './exportPois.ts';
import { readOnWatchPois } from './readPois.ts';

interface Board extends ListOnDevice<WatchPoi> {
  /** The progress of adding the place that was typed in. */
  adding: PoiAddProgress | { phase: 'idle' };
  /** Read from a file, and not sent yet. */
  imported: readonly GpxWaypoint[];
  isPicking: boolean;
  /** The ones whose buttons were pressed. */
  sending: GpxWaypoint | null;
  exporting: WatchPoi | null;
  removing: WatchPoi | null;
}

const IDLE: Board = {
  ...UNREAD,
  adding: { phase: 'idle' },
  imported: [],
  isPicking: false,
  sending: null,
  exporting: null,
  removing: null,
};

export interface TypedPoi {
  name: string;
  /** Null when the typed text isn't a place. */
  place: Place | null;
  type: number;
}

export const isAdding = ({ adding }: Board): boolean => isUnderWay(adding);

/** What the POI screen shows, and everything it can do. */
export function createPoiBoard() {
  const store = createStore(IDLE);
  const { refresh, watchOfList } = createListReader(store, cachedPois.copy, readOnWatchPois);

  async function remove(poi: WatchPoi, watch: string): Promise<void> {
    await whileBusy(store, 'removing', poi, async () => {
      const { left, emptyCleared } = await removePoisFromWatch([poi], watch);
      store.set({ items: store.get().items?.filter((other) => other !== poi) ?? null });
      showAlert(t.poiRemoveTitle, t.poiRemoved(poi.name, left, emptyCleared));
    });
    await refresh();
  }

  return {
    ...store,
    refresh,
    /** Returns true once the watch has it. */
    async add({ name, place, type }: TypedPoi): Promise<boolean> {
      if (isAdding(store.get())) return false;
      if (!name.trim() || !place) {
        showAlert(t.poiInvalid, name.trim() ? t.poiCoordsInvalid : t.poiNameRequired);
        return false;
      }
      await addPoiToWatch(
        name.trim(),
        place.lat,
        place.lon,
        (adding) => store.set({ adding }),
        type,
        watchOfList(),
      );
      const { adding } = store.get();
      if (adding.phase === 'error') showError(adding.error);
      refresh();
      return adding.phase === 'done';
    },
    importFile: (): Promise<void> =>
      whileBusy(store, 'isPicking', true, async () => {
        const imported = await pickAndParseWaypoints();
        if (imported) store.set({ imported });
      }),
    send: (waypoint: GpxWaypoint): Promise<void> =>
      whileBusy(store, 'sending', waypoint, async () => {
        let outcome: PoiAddProgress | undefined;
        const hear = (progress: PoiAddProgress) => {
          outcome = progress;
        };
        const { name, lat, lon } = waypoint;
        await addPoiToWatch(name, lat, lon, hear, USUAL_POI_TYPE, watchOfList());
        refresh();
        if (outcome?.phase === 'error') throw new Error(outcome.error);
        store.set({ imported: store.get().imported.filter((other) => other !== waypoint) });
      }),
    exportOne: (poi: WatchPoi): Promise<void> =>
      whileBusy(store, 'exporting', poi, () => exportSinglePoiToGpx(poi)),
    askToRemove(poi: WatchPoi): void {
      if (store.get().removing) return;
      askBefore(
        watchOfList(),
        {
          title: t.poiRemoveTitle,
          message: t.poiRemoveConfirm(poi.name),
          yes: t.poiItemRemoveBtn,
          isDestructive: true,
        },
        (watch) => remove(poi, watch),
      );
    },
  };
}

export type PoiBoard = ReturnType<typeof createPoiBoard>;
