import { sumOf } from '../../base/lists.ts';

/** The speeds by which brevets open and close their controls, each up to so many km, and what nobody is asked to ride. */
export const brevetLimits = {
  cutoff_dt: {
    fastestKmh: 25,
    speeds: [
      [600, 15],
      [1000, 11.43],
      [Infinity, 13.33],
    ],
  },
  open_dt: {
    // It may be open before anyone can get there.
    fastestKmh: null,
    speeds: [
      [200, 34],
      [400, 32],
      [600, 30],
      [1000, 28],
      [Infinity, 26],
    ],
  },
} as const;

/** A brevet of 200 km closes at "200", and its route may be as much as this longer. */
export const MOST_LONGER_KM = 25;

export type BrevetLimits = (typeof brevetLimits)[keyof typeof brevetLimits];

/** Hours after the start at which a brevet's control opens or closes. */
export const usualHours = (km: number, { speeds }: BrevetLimits): number =>
  sumOf(
    speeds.map(([to, kmh], i) => {
      const from = speeds[i - 1]?.[0] ?? 0;
      return Math.max(0, Math.min(km, to) - from) / kmh;
    }),
  );
