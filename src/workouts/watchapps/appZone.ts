import { isCancel, messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import { getEntries, hasCatalog, importCatalog, invalidateEntries } from './catalogue.ts';
import type { CatalogEntry } from './catalogueIndex.ts';

interface AppZoneState {
  /** Null until it is known whether there is a catalogue, and while there is none. */
  apps: readonly CatalogEntry[] | null;
  isKnown: boolean;
  isImporting: boolean;
  /** Why the last import failed. "" when it succeeded or was cancelled. */
  error: string;
}

/** The user's catalogue of watch apps. */
export function createAppZone() {
  const store = createStore<AppZoneState>({ apps: null, isKnown: false, isImporting: false, error: '' });
  return {
    ...store,
    /** Treats an unreadable catalogue as missing, so that it can be imported again. */
    async open(): Promise<void> {
      const apps = await readCatalogue();
      if (!store.get().isKnown) store.set({ isKnown: true, apps });
    },
    /** Returns how many apps there are now, or null after a failure or when the user cancelled. */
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
        // The programs of the old list may have been replaced, so that it would install the wrong ones.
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

/**
 * Returns null when there is no catalogue. Never rejects. Screens that lead to this one call it early, so that the apps
 * are there at once.
 */
export async function readCatalogue(): Promise<readonly CatalogEntry[] | null> {
  try {
    return (await hasCatalog()) ? await getEntries() : null;
  } catch {
    return null;
  }
}
