import { askToKeep } from './askToKeep.ts';
import { isFull, showStorageTrouble, warnOfNoStorage, writeFailure } from './storageTrouble.ts';
import { NO_ANSWER_MS, untilItWorks } from './untilItWorks.ts';

/** Stores values by key in the browser's own database, which has room for megabytes. */
export interface Shelf {
  keys(): Promise<string[]>;
  get(key: string): Promise<unknown>;
  put(key: string, value: unknown): Promise<void>;
  remove(key: string): Promise<void>;
}

const NAMES = ['preferences', 'secrets', 'keys', 'drives'] as const;

let connection: Promise<IDBDatabase | null> | undefined;

/** Callers wait as long as the database can't be opened: unreadable settings aren't missing ones. */
const open = () => {
  connection ??= untilItWorks(
    connect,
    (failure) => showStorageTrouble('settings', failure ? (isFull(failure) ? 'full' : 'shut') : null),
    NO_ANSWER_MS,
  );
  return connection;
};

/** Null where the browser stores nothing for this page. */
function connect(): Promise<IDBDatabase | null> {
  return new Promise((resolve, reject) => {
    const keepsNothing = () => {
      warnOfNoStorage();
      resolve(null);
    };
    let request: IDBOpenDBRequest;
    try {
      request = indexedDB.open('phone', 2);
    } catch {
      return keepsNothing();
    }
    request.onupgradeneeded = () => {
      const { result } = request;
      for (const name of NAMES) if (!result.objectStoreNames.contains(name)) result.createObjectStore(name);
    };
    request.onsuccess = () => {
      const db = request.result;
      db.onclose = () => {
        connection = undefined;
      };
      // A newer build in another tab may need more shelves, and waits until nobody has these open.
      db.onversionchange = () => {
        db.close();
        connection = undefined;
      };
      resolve(db);
    };
    request.onerror = () =>
      /SecurityError|InvalidStateError/.test(request.error?.name ?? '') || isBlocked()
        ? keepsNothing()
        : reject(request.error);
  });
}

/** Chromium reports an unknown error when the user blocks site data, but refuses `localStorage` with a clear one. */
function isBlocked(): boolean {
  try {
    return !localStorage;
  } catch {
    return true;
  }
}

export function shelf(name: (typeof NAMES)[number]): Shelf {
  const unkept = new Map<string, unknown>();

  const ask = async <T>(
    mode: IDBTransactionMode,
    action: (store: IDBObjectStore) => IDBRequest<T>,
  ): Promise<T> => {
    const db = (await open())!;
    return new Promise((resolve, reject) => {
      const transaction = db.transaction(name, mode);
      const request = action(transaction.objectStore(name));
      transaction.oncomplete = () => resolve(request.result);
      transaction.onabort = () => reject(writeFailure(transaction.error ?? request.error));
    });
  };
  return {
    async keys() {
      const keys = (await open()) ? await ask('readonly', (store) => store.getAllKeys()) : unkept.keys();
      return Array.from(keys, String);
    },
    async get(key) {
      return (await open()) ? ask('readonly', (store) => store.get(key)) : unkept.get(key);
    },
    async put(key, value) {
      // What the app stores by itself when it starts is no reason to ask: some browsers pass the question on to the
      // user.
      if (navigator.userActivation?.hasBeenActive) askToKeep();
      if (await open()) await ask('readwrite', (store) => store.put(value, key));
      else unkept.set(key, value);
    },
    async remove(key) {
      if (await open()) await ask('readwrite', (store) => store.delete(key));
      else unkept.delete(key);
    },
  };
}
