import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { createNewest, shared } from '../../base/runs.ts';
import { createStore } from '../../base/store.ts';
import { sleep } from '../../phone/clock.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { phone } from '../../phone/phone.ts';
import { libraryChanges } from '../import/settle.ts';
import { ACTIVITY_PAGE, getActivityPage, getActivityTypes } from '../store/activityStore.ts';
import { buildMetrics, type ListActivity } from '../store/metrics.ts';
import { adoptOrphanGpx } from './adoptOrphanGpx.ts';
import { createFileReading } from './fileReading.ts';
import { enrich, prepareGpxSort, withFileValues } from './metricsCache.ts';

/** How soon the list shows a change. */
const LOOK_EVERY_MS = 200;
/** A sync stores many activities one by one, and the list mustn't always be moving. */
const PAUSE_MS = 2000;

export interface ActivityListState {
  items: readonly ListActivity[];
  sports: readonly string[];
  /** The only sport shown; "" for all. */
  sport: string;
  sortKey: string;
  descending: boolean;
  /** Nothing is listed yet, but something may still turn up. */
  isNew: boolean;
  hasMore: boolean;
  isLoadingMore: boolean;
  /** The progress of a long preparation; "" if there is none. */
  progress: string;
}

export type ActivityList = ReturnType<typeof createActivityList>;

/** The activities in pages, as the list screen shows them. */
export function createActivityList() {
  const store = createStore<ActivityListState>({
    items: [],
    sports: [],
    sport: '',
    sortKey: 'date',
    descending: true,
    isNew: true,
    hasMore: true,
    isLoadingMore: false,
    progress: '',
  });
  const files = createFileReading((found) => {
    const items = store.get().items.map((item) => {
      const metadata = found.get(item.id);
      const read = metadata && withFileValues(item, metadata);
      return read ? { ...read, metrics: buildMetrics(read, metadata) } : item;
    });
    store.set({ items });
  });
  // Only the latest load may change what is shown.
  const loads = createNewest();
  let newestPages = 0;
  let isLoadingPage = false;
  let isClosed = false;
  let isAtTop = true;
  let shownChanges = 0;

  async function load(): Promise<void> {
    await loadListed();
    adoptOrphanGpx()
      .then(follow)
      .catch(() => {})
      .then(() => store.get().isNew && store.set({ isNew: false }));
  }

  /** Shows what has changed in the library, but moves nothing while the user looks further down. */
  const follow = shared(async () => {
    const mayMove = isAtTop || !store.get().items.length;
    if (!mayMove || isClosed || shownChanges === libraryChanges().count) return;
    await loadListed();
    await sleep(phone().clock, PAUSE_MS);
  });

  /** Loads as many activities again as are listed, so that users who come back find their place in the list. */
  async function loadListed(): Promise<void> {
    const isNewest = loads.begin();
    shownChanges = libraryChanges().count;
    readSports();
    try {
      await prepareGpxSort(store.get().sortKey, (at, count) => {
        if (isNewest())
          store.set({ progress: either(`Reading ${at} of ${count}…`, `Lecture ${at} sur ${count}…`) });
        return isNewest();
      });
    } catch {
      if (isNewest()) store.set({ progress: '' });
      return;
    }
    if (!isNewest()) return;
    if (store.get().progress) store.set({ progress: '' });
    await loadFirst(store.get().items.length);
  }

  function readSports() {
    getActivityTypes().then(
      (sports) => {
        store.set({ sports });
        const { sport } = store.get();
        // A sport without activities has no chip, so nothing would explain the empty list.
        if (sport && !sports.includes(sport) && !isClosed) change({ sport: '' });
      },
      () => {},
    );
  }

  async function loadFirst(atLeast: number): Promise<void> {
    newestPages++;
    isLoadingPage = true;
    const limit = Math.max(1, Math.ceil(atLeast / ACTIVITY_PAGE)) * ACTIVITY_PAGE;
    await showPage(0, limit, (page) => page);
  }

  async function loadMore(): Promise<void> {
    const { items, hasMore } = store.get();
    if (isLoadingPage || !hasMore) return;
    isLoadingPage = true;
    store.set({ isLoadingMore: true });
    const pages = newestPages;
    let isStuck = false;
    await showPage(items.length, ACTIVITY_PAGE, (page) => {
      const shown = store.get().items;
      const ids = new Set(shown.map(({ id }) => id));
      const fresh = page.filter(({ id }) => !ids.has(id));
      isStuck = page.length === ACTIVITY_PAGE && !fresh.length;
      return [...shown, ...fresh];
    });
    // The whole page was known, because as many new activities came in at the top meanwhile.
    if (isStuck && pages === newestPages) await loadFirst(items.length + ACTIVITY_PAGE);
  }

  async function showPage(
    offset: number,
    limit: number,
    merge: (page: ListActivity[]) => readonly ListActivity[],
  ): Promise<void> {
    const own = newestPages;
    const { sport, sortKey, descending } = store.get();
    let changes: Partial<ActivityListState> = {};
    try {
      const rows = await getActivityPage({ type: sport, sortKey, desc: descending, offset, limit });
      const { items, unread } = enrich(rows);
      if (own === newestPages) changes = { items: merge(items), hasMore: rows.length === limit };
      files.read(unread);
    } catch (error) {
      if (own === newestPages) showAlert(t.loadError, String(error));
    }
    if (own !== newestPages) return;
    isLoadingPage = false;
    const isNew = store.get().isNew && !changes.items?.length;
    store.set({ ...changes, isNew, isLoadingMore: false });
  }

  function change(choice: Partial<Pick<ActivityListState, 'sport' | 'sortKey' | 'descending'>>) {
    store.set({ ...choice, items: store.get().items.slice(0, ACTIVITY_PAGE) });
    return load();
  }

  return {
    get: store.get,
    subscribe: store.subscribe,
    load,
    loadMore,
    /** Loads the list, and follows the library until the returned function is called. */
    open() {
      load();
      return phone().clock.every(LOOK_EVERY_MS, follow);
    },
    scrolledTo(offset: number) {
      isAtTop = offset <= 0;
    },
    showSport: (sport: string) => change({ sport }),
    /** Choosing the same order again goes back to the order by date. */
    sortBy(sortKey: string, descending: boolean) {
      const { sortKey: key, descending: down } = store.get();
      const isChosen = sortKey === key && descending === down;
      return change(isChosen ? { sortKey: 'date', descending: true } : { sortKey, descending });
    },
    /** Stops all background work when the user leaves the list. */
    close() {
      isClosed = true;
      loads.drop();
      newestPages++;
      files.stop();
    },
  };
}
