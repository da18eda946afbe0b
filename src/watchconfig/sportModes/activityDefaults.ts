/** The first settings of a new sport mode. The numbers are the watch's own codes. */
export interface ActivityDefaultsRow {
  recordingInterval: number;
  gpsInterval: number;
  altiBaroProfile: number;
  /**
   * Names rather than bits: hrBelt and footPod together stand for 1 + 256 = 257 in `UseHw`.
   */
  sensors: readonly SensorName[];
}

/** Bits of `UseHw`. */
export const SENSORS = {
  hrBelt: 1,
  accelerometer: 4,
  powerPod: 64,
  cadencePod: 128,
  footPod: 256,
  bikePod: 2048,
} as const;

export type SensorName = keyof typeof SENSORS;
/** By activity id. */
export type ActivityDefaults = Readonly<Record<number, ActivityDefaultsRow>>;

/**
 * As bits of `UseHw` these four add up to 1 + 2048 + 128 + 64 = 2241.
 */
const BIKE: readonly SensorName[] = ['hrBelt', 'bikePod', 'cadencePod', 'powerPod'];

/**
 * Three neighbouring elements are plain numbers, so the compiler can't notice when two of them are
 * swapped in a row.
 */
type Group = readonly [
  activityIds: readonly number[],
  recordingInterval: number,
  gpsInterval: number,
  altiBaroProfile: number,
  sensors: readonly SensorName[],
];

/**
 * Each activity id stands in one group only. If an id were listed twice, the later group would
 * silently win, because Object.fromEntries keeps the last value of a key.
 */
const groups: readonly Group[] = [
  [[1, 69, 70, 81, 86, 91, 92, 99], 10, 1, 2, ['hrBelt']],
  [[2], 10, 1, 0, [...BIKE, 'footPod']],
  [[3, 58, 75, 82], 1, 1, 0, ['hrBelt', 'footPod']],
  [[4, 5], 1, 1, 0, BIKE],
  [[6, 9, 18, 26, 27, 34, 35, 37, 38, 39, 40, 64, 65, 68, 71, 87, 90], 1, 0, 1, ['hrBelt']],
  [[8, 20, 21, 22, 80, 88], 1, 1, 0, ['hrBelt']],
  [[10, 23, 24, 30, 62, 67, 79, 95], 10, 0, 1, ['hrBelt']],
  [[11, 96], 10, 1, 2, ['hrBelt', 'footPod']],
  [[12, 84, 85], 10, 60, 2, ['hrBelt', 'footPod']],
  [[13], 10, 60, 1, []],
  [[14, 15, 29, 72, 89], 10, 60, 1, ['hrBelt']],
  [[16, 97, 98], 10, 60, 2, []],
  [[17], 1, 0, 1, BIKE],
  [[19], 1, 1, 0, [...BIKE, 'footPod']],
  [[25, 28, 94], 1, 1, 2, ['hrBelt']],
  [[31, 36, 63, 76], 10, 1, 1, ['hrBelt']],
  [[33, 83], 1, 1, 1, ['hrBelt']],
  [[51, 52], 10, 0, 1, []],
  [[61, 73], 10, 1, 0, ['hrBelt']],
  [[66, 74, 78], 10, 60, 2, ['hrBelt']],
  [[93], 1, 0, 1, ['hrBelt', 'footPod']],
];

/**
 * Gives every id of a group its own row: 4 and 5 become two entries with equal numbers. The rows
 * of a group share one sensors array, so changing it in place would change them all.
 */
export const ambit3Defaults: ActivityDefaults = Object.fromEntries(
  groups.flatMap(([ids, recordingInterval, gpsInterval, altiBaroProfile, sensors]) =>
    ids.map((id) => [id, { recordingInterval, gpsInterval, altiBaroProfile, sensors }]),
  ),
);

/** The same, but without a heart-rate belt in the water. */
export const ambit2Defaults: ActivityDefaults = {
  ...ambit3Defaults,
  6: { ...ambit3Defaults[6]!, sensors: [] },
  83: { ...ambit3Defaults[83]!, sensors: [] },
};
