import { createStore } from '../../base/store.ts';
import type { ServerAccess } from '../serverAccess.ts';
import { texts } from './texts.ts';

const state = createStore({ lacksKey: false });

export const noteLackingKey = (): void => state.set({ lacksKey: true });

export const serverAccess: ServerAccess = {
  state,
  async enterKey(typed) {
    const inAddress = /[?&]access=([^&\s]+)/.exec(typed)?.[1];
    const key = inAddress ?? encodeURIComponent(typed.trim());
    const answer = await fetch(`/?access=${key}`, { cache: 'no-store' }).catch(() => {
      throw new Error(texts.unreachable(location.host));
    });
    // For the right key, the server sets a cookie and redirects to the address without the key.
    if (!answer.redirected) throw new Error(texts.wrongKey);
  },
};
