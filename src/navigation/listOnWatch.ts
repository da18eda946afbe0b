import { messageOf } from '../app/errors.ts';
import { t } from '../app/texts/texts.ts';
import { createNewest } from '../base/runs.ts';
import type { Store } from '../base/store.ts';
import { lastSeenWatch } from '../devices/watch/connector.ts';
import type { WatchCopy } from './watchCache.ts';

/** What a screen shows about a list on a device. */
export interface ListOnDevice<Item> {
  /** As last read; null before the first read. */
  items: readonly Item[] | null;
  isReading: boolean;
  readError: string;
}

export const UNREAD = { items: null, isReading: false, readError: '' } as const;

const seenWatch = (): string => lastSeenWatch()?.serial ?? '';

/** Reads a list off the watch. Until it is read, the last copy is shown, unless it came from another watch. */
export function createListReader<Item>(
  store: Pick<Store<ListOnDevice<Item>>, 'get' | 'set'>,
  lastCopy: () => Promise<WatchCopy<readonly Item[]> | null>,
  read: () => Promise<readonly Item[]>,
) {
  const reads = createNewest();
  let watchOfList = seenWatch();

  async function known(): Promise<WatchCopy<readonly Item[]> | null> {
    const { items } = store.get();
    const copy = (await lastCopy()) ?? (items && { value: items, watch: watchOfList });
    const isOther = copy?.watch && seenWatch() && copy.watch !== seenWatch();
    return isOther ? null : copy;
  }

  return {
    /** Serial number of the watch whose list is shown; "" stands for any watch. */
    watchOfList: () => watchOfList,
    async refresh(): Promise<void> {
      const isNewest = reads.begin();
      store.set({ readError: '' });
      const copy = await known();
      if (!isNewest()) return;
      watchOfList = copy?.watch ?? seenWatch();
      store.set({ items: copy?.value ?? null, isReading: !copy });
      try {
        const items = await read();
        if (isNewest()) {
          watchOfList = seenWatch();
          store.set({ items });
        }
      } catch (error) {
        if (isNewest()) store.set({ readError: messageOf(error) || t.unknownError });
      }
      if (isNewest()) store.set({ isReading: false });
    },
  };
}
