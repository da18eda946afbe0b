import { sumOf } from '../../base/lists.ts';

/**
 * The speeds that set the opening and closing times of brevet controls, each up to a distance in km. Nobody is asked to
 * ride faster than `fastestKmh`.
 */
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
    // A control may open before anyone can get there.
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

/**
 * The finish of a 200 km brevet closes after the time for 200 km, though its route may be longer by up to this much.
 */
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
