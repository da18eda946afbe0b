import { createStore } from '../../base/store.ts';
import type { Clock } from '../../phone/clock.ts';
import type { HomeStore } from '../homeState.ts';
import { initialBikeState } from './bikeState.ts';
import { createBrytonActions } from './brytonActions.ts';
import { createMageneActions } from './mageneActions.ts';

export type BikeHub = ReturnType<typeof createBikeHub>;

/** The part of Home that deals with bike computers, without the screen. */
export function createBikeHub(home: HomeStore, clock: Clock) {
  const state = createStore(initialBikeState);
  const bryton = createBrytonActions(state, home, clock);
  const magene = createMageneActions(state);
  return {
    state,
    bryton,
    magene,
    /** Returns the function that stops it. */
    start() {
      magene.load();
      return bryton.start();
    },
  };
}
