import { isCancel, showError } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { createStore } from '../../base/store.ts';
import { showAlert } from '../../phone/dialogs.ts';
import { getEntries, hasCatalog, importCatalog, invalidateEntries } from './catalogue.ts';
import type { CatalogEntry } from './catalogueIndex.ts';

interface AppZoneState {
  /** None until it is known whether there is a catalogue, and while there is none. */
  apps: readonly CatalogEntry[] | null;
  isKnown: boolean;
  isImporting: boolean;
}

/** The user's catalogue of watch apps. Failures of an import are told to the user. */
export function createAppZone() {
  const store = createStore<AppZoneState>({ apps: null, isKnown: false, isImporting: false });
  return {
    ...store,
    /** A catalogue that can't be read may be imported anew. */
    async open(): Promise<void> {
      const apps = await hasCatalog()
        .then((isThere) => (isThere ? getEntries() : null))
        .catch(() => null);
      if (!store.get().isKnown) store.set({ isKnown: true, apps });
    },
    async importOwn(): Promise<void> {
      if (store.get().isImporting) return;
      store.set({ isImporting: true });
      try {
        const { count } = await importCatalog();
        invalidateEntries();
        store.set({ apps: await getEntries(), isKnown: true });
        showAlert(t.experimentalAppZone, t.appZoneImported(count));
      } catch (error) {
        if (!isCancel(error)) showError(error, t.appZoneImportFailed);
      } finally {
        store.set({ isImporting: false });
      }
    },
  };
}

export type AppZone = ReturnType<typeof createAppZone>;
