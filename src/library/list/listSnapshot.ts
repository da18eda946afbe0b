import { useEffect } from 'react';
import type { ShownActivity } from '../../app/routes.ts';
import { createStore, useStore } from '../../base/store.ts';
import { isRecord } from '../../phone/answers.ts';
import { perPhone } from '../../phone/phone.ts';
import { listOf, preference } from '../../phone/preferences.ts';

const isShown = (value: unknown): value is ShownActivity => isRecord(value) && typeof value.id === 'string';
const kept = preference<readonly ShownActivity[]>('activityList:opened', listOf(isShown), []);

/** How many rows on either side of the opened one are restored after a reload. */
const KEPT_AROUND = 100;

/** Loads the next page of a list, and returns the whole list. */
type LoadMore = () => Promise<readonly ShownActivity[]>;

interface Snapshot {
  items: readonly ShownActivity[];
  loadMore?: LoadMore;
}

const snapshot = perPhone(() => {
  const store = createStore<Snapshot>({ items: [] });
  kept.get().then((items) => {
    if (!store.get().items.length) store.set({ items });
  });
  return store;
});

/** Keeps the list as it was when one of its activities was opened, to find the ones before and after it. */
export function setActivityList(
  items: readonly ShownActivity[],
  openedId: string,
  loadMore?: LoadMore,
): void {
  snapshot().set({ items: [...items], loadMore });
  const at = items.findIndex(({ id }) => id === openedId);
  const around = items.slice(Math.max(0, at - KEPT_AROUND), at + KEPT_AROUND + 1);
  kept.keep(
    around.map(({ id, gpx_path, date, activity_type, distance_m, duration_s, d_plus }) => ({
      id,
      gpx_path,
      date,
      activity_type,
      distance_m,
      duration_s,
      d_plus,
    })),
  );
}

interface Neighbours {
  prev: ShownActivity | null;
  next: ShownActivity | null;
}

/** The activities before and after this one in the list; both null if it wasn't in the list. */
export const neighbors = (id: string): Neighbours => neighborsIn(snapshot().get().items, id);

/**
 * The same for a screen. It also updates when the list comes late, and loads the next page before the last one ends.
 */
export function useNeighbors(id: string): Neighbours {
  const { items } = useStore(snapshot());
  useEffect(() => {
    if (items.at(-1)?.id === id || items.at(-2)?.id === id) growActivityList();
  }, [items, id]);
  return neighborsIn(items, id);
}

export async function growActivityList(): Promise<void> {
  const { items, loadMore } = snapshot().get();
  const all = (await loadMore?.()) ?? [];
  const known = new Set(items.map(({ id }) => id));
  const more = all.filter(({ id }) => !known.has(id));
  // Another list may have been opened meanwhile.
  if (more.length && snapshot().get().items === items) snapshot().set({ items: [...items, ...more] });
}

function neighborsIn(items: readonly ShownActivity[], id: string): Neighbours {
  const at = items.findIndex((item) => item.id === id);
  if (at < 0) return { prev: null, next: null };
  return { prev: items[at - 1] ?? null, next: items[at + 1] ?? null };
}
