import { createStore } from '../../base/store.ts';
import type { ServerAccess } from '../serverAccess.ts';

const state = createStore({ lacksKey: false });

export const noteLackingKey = (): void => state.set({ lacksKey: true });

export const serverAccess: ServerAccess = {
  state,
  async enterKey(typed) {
    const inAddress = /[?&]access=([^&\s]+)/.exec(typed)?.[1];
    const key = inAddress ?? encodeURIComponent(typed.trim());
    // For the right key the server gives a cookie, and leads to the address without it.
    return (await fetch(`/?access=${key}`, { cache: 'no-store' })).redirected;
  },
};
