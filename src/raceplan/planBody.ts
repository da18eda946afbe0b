import type { TimelineRequest } from './engine/timeline.ts';

/** The one request of all planner operations: each reads its own fields. Every field is optional. */
export type PlanBody = TimelineRequest & {
  /** Of the route: for `stopSuggest` and `stopRecord`. */
  distance_km?: number;
  /** Stops of the whole ride: for `stopRecord`. */
  hours?: number;
};
