/** A recording below both limits is junk, such as a button pressed by mistake. It never enters the list. */
export const JUNK_MAX_S = 120;
export const JUNK_MAX_M = 100;

export const isJunkActivity = (durationS: unknown, distanceM: unknown): boolean =>
  (Number(durationS) || 0) < JUNK_MAX_S && (Number(distanceM) || 0) < JUNK_MAX_M;
