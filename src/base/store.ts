import { useSyncExternalStore } from 'react';

/** State that lives outside a view. Subscribers are called after each change. */
export interface Store<T> {
  get(): T;
  /** Replaces the given fields. */
  set(changes: Partial<T>): void;
  subscribe(listener: () => void): () => void;
}

export function createStore<T extends object>(initial: T): Store<T> {
  let state = initial;
  const listeners = new Set<() => void>();
  return {
    get: () => state,
    set(changes) {
      state = { ...state, ...changes };
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

type Readable<T> = Pick<Store<T>, 'get' | 'subscribe'>;

/** With `part`, the view is redrawn only when that part of the state changes. */
export function useStore<T>(store: Readable<T>): T;
export function useStore<T, P>(store: Readable<T>, part: (state: T) => P): P;
export function useStore<T>(store: Readable<T>, part: (state: T) => unknown = (state) => state) {
  return useSyncExternalStore(store.subscribe, () => part(store.get()));
}
