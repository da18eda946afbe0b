import { createStore } from '../../base/store.ts';
import type { Clock } from '../../phone/clock.ts';
import type { HomeStore } from '../homeState.ts';
import { initialBikeState } from './bikeState.ts';
import { createBrytonActions } from './brytonActions.ts';
import { createMageneActions } from './mageneActions.ts';

export type BikeHub = ReturnType<typeof createBikeHub>;

/** Home's part with bike computers, without the screen. */
export function createBikeHub(home: HomeStore, clock: Clock) {
  const state = createStore(initialBikeState);
  const bryton = createBrytonActions(state, home, clock);
  const magene = createMageneActions(state);
  return {
    state,
    bryton,
    magene,
    /** Answers the function that ends it. */
    start() {
      magene.load();
      return bryton.start();
    },
  };
}
