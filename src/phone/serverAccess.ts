import type { Store } from '../base/store.ts';

/** Access to the app's own server, which forwards requests only for devices that have its key. */
export interface ServerAccess {
  /** `lacksKey` is true while the server asks this device for the key. */
  state: Pick<Store<{ lacksKey: boolean }>, 'get' | 'subscribe'>;
  /** Accepts the key, or the address that contains it. Fails if the key is wrong. */
  enterKey(typed: string): Promise<void>;
}
