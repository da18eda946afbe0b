import { isCancel, messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import { getEntries, hasCatalog, importCatalog, invalidateEntries } from './catalogue.ts';
import type { CatalogEntry } from './catalogueIndex.ts';

interface AppZoneState {
  /** None until it is known whether there is a catalogue, and while there is none. */
  apps: readonly CatalogEntry[] | null;
  isKnown: boolean;
  isImporting: boolean;
  /** Why the last import failed; "" when it didn't, or was cancelled. */
  error: string;
}

/** The user's catalogue of watch apps. */
export function createAppZone() {
  const store = createStore<AppZoneState>({ apps: null, isKnown: false, isImporting: false, error: '' });
  return {
    ...store,
    /** A catalogue that can't be read may be imported anew. */
    async open(): Promise<void> {
      const apps = await readCatalogue();
      if (!store.get().isKnown) store.set({ isKnown: true, apps });
    },
    /** Answers how many apps there are now; none after a failure or a cancel. */
    async importOwn(): Promise<number | null> {
      if (store.get().isImporting) return null;
      store.set({ isImporting: true, error: '' });
      try {
        const { count } = await importCatalog();
        invalidateEntries();
        store.set({ apps: await getEntries(), isKnown: true });
        return count;
      } catch (error) {
        if (isCancel(error)) return null;
        // The old list may have lost its programs, and would install others.
        invalidateEntries();
        store.set({ error: messageOf(error) || t.unknownError, apps: await readCatalogue() });
        return null;
      } finally {
        store.set({ isImporting: false });
      }
    },
  };
}

export type AppZone = ReturnType<typeof createAppZone>;

/** None when there is none; never rejects. What leads to App Zone calls it, so that the apps are there at once. */
export async function readCatalogue(): Promise<readonly CatalogEntry[] | null> {
  try {
    return (await hasCatalog()) ? await getEntries() : null;
  } catch {
    return null;
  }
}
