import type { Store } from '../base/store.ts';

/** The app's own server asks services only for devices that hold its key. */
export interface ServerAccess {
  /** Set while it asks this one for the key. */
  state: Pick<Store<{ lacksKey: boolean }>, 'get' | 'subscribe'>;
  /** Takes the key, or the address that holds it. Fails when it is another one. */
  enterKey(typed: string): Promise<void>;
}
