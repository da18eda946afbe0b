import { useEffect, useState } from 'react';
import { createStore, type Store, useStore } from '../base/store.ts';
import type { Preference } from '../phone/preferences.ts';

export interface StoredChoice<T> extends Store<{ value: T }> {
  load(): Promise<void>;
  choose(value: T): void;
}

/**
 * A preference that the running app holds in memory. A choice that the user made before the stored value was read
 * stays.
 */
export function createStoredChoice<T>(stored: Preference<T>): StoredChoice<T> {
  const store = createStore({ value: stored.initial });
  let chosen = false;
  return {
    ...store,
    async load() {
      const value = await stored.get();
      if (!chosen) store.set({ value });
    },
    choose(value) {
      chosen = true;
      store.set({ value });
      stored.keep(value);
    },
  };
}

/** The choice as state of a view that lives as long as the app, so it is read only once. */
export function useLastingChoice<T>(stored: Preference<T>): [value: T, choose: (value: T) => void] {
  const [choice] = useState(() => createStoredChoice(stored));
  useEffect(() => {
    choice.load();
  }, [choice]);
  return [useStore(choice).value, choice.choose];
}
