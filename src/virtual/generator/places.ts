/** Latitude, longitude, altitude in metres. */
export type Waypoint = readonly [number, number, number];

export interface Course {
  /** A loop starts again at its start. Any other course goes there and back. */
  loop: boolean;
  /** The height of small rises between the waypoints, in metres. */
  rollingM: number;
  /**
   * In the order of travel. A loop does not repeat its first waypoint at the end.
   */
  waypoints: readonly Waypoint[];
}

/**
 * Almost level, between 4 and 6 m, so the small rises matter here as much as the waypoints.
 */
const niceSeafront: Course = {
  loop: false,
  rollingM: 0.8,
  waypoints: [
    [43.6957, 7.2762, 6],
    [43.6952, 7.2702, 6],
    [43.6948, 7.2648, 5],
    [43.6942, 7.2577, 5],
    [43.6917, 7.2487, 5],
    [43.6888, 7.2425, 5],
    [43.6838, 7.2351, 4],
    [43.6778, 7.2278, 4],
    [43.672, 7.2228, 4],
  ],
};

/**
 * Climbs from 448 to 470 m on the way out and descends on the way back. Three of its positions
 * also occur in `annecyLake`, two of them with a slightly different altitude.
 */
const annecyShore: Course = {
  loop: false,
  rollingM: 1,
  waypoints: [
    [45.8984, 6.1302, 448],
    [45.9006, 6.1335, 448],
    [45.9017, 6.1392, 448],
    [45.9035, 6.1447, 449],
    [45.9043, 6.1502, 450],
    [45.9011, 6.1565, 452],
    [45.8958, 6.1622, 456],
    [45.8893, 6.1702, 462],
    [45.8832, 6.1752, 470],
  ],
};

/**
 * Gains 293 m in the first three legs, then loses height up to the end of the loop, where 1045 m
 * joins 1037 m. Trail runs and hikes share this course, so a change affects both.
 */
const chamonixBalcony: Course = {
  loop: true,
  rollingM: 6,
  waypoints: [
    [45.9237, 6.8694, 1037],
    [45.9262, 6.866, 1105],
    [45.9295, 6.869, 1200],
    [45.9332, 6.8752, 1330],
    [45.938, 6.8822, 1318],
    [45.944, 6.888, 1290],
    [45.9502, 6.8942, 1262],
    [45.9592, 6.9052, 1225],
    [45.9512, 6.9052, 1090],
    [45.9402, 6.8871, 1062],
    [45.9318, 6.8772, 1045],
  ],
};

/**
 * The main climb peaks at 590 m, and the last waypoint lies 1 m above the first, so the loop
 * closes without a jump.
 */
const annecyLake: Course = {
  loop: true,
  rollingM: 5,
  waypoints: [
    [45.899, 6.129, 449],
    [45.8832, 6.1372, 455],
    [45.864, 6.1402, 460],
    [45.8478, 6.1502, 458],
    [45.831, 6.162, 452],
    [45.8288, 6.1852, 455],
    [45.8262, 6.2032, 450],
    [45.8082, 6.2102, 470],
    [45.7862, 6.2202, 455],
    [45.8032, 6.2252, 462],
    [45.8242, 6.2222, 480],
    [45.8402, 6.2132, 520],
    [45.8524, 6.2062, 590],
    [45.861, 6.196, 512],
    [45.8732, 6.1822, 478],
    [45.8832, 6.1752, 465],
    [45.8958, 6.1622, 455],
    [45.9043, 6.1502, 450],
  ],
};

/**
 * Longitudes are negative because the course lies west of Greenwich.
 */
const quiberonCoast: Course = {
  loop: false,
  rollingM: 4,
  waypoints: [
    [47.4842, -3.1202, 8],
    [47.4902, -3.1342, 14],
    [47.4998, -3.1422, 18],
    [47.5122, -3.1462, 16],
    [47.5232, -3.1472, 14],
    [47.5312, -3.1402, 9],
    [47.5392, -3.1352, 6],
    [47.5502, -3.1332, 5],
    [47.5632, -3.1282, 7],
    [47.5752, -3.1212, 12],
    [47.5842, -3.1022, 16],
    [47.5872, -3.0742, 14],
  ],
};

/**
 * Rises to 222 m, then drops to 8 m, so the way back starts with a climb of 214 m. The leg from
 * 222 to 150 m falls about 17 percent, steep enough for `stride` to slow the hiker.
 */
const sugitonCove: Course = {
  loop: false,
  rollingM: 4,
  waypoints: [
    [43.2318, 5.4382, 180],
    [43.2278, 5.4412, 195],
    [43.2242, 5.4452, 212],
    [43.2202, 5.4492, 222],
    [43.2172, 5.4522, 150],
    [43.2142, 5.4538, 70],
    [43.2112, 5.4558, 8],
  ],
};

/**
 * The keys define the sports that `onCourse.ts` accepts, and `satisfies` checks the values without
 * widening those keys. A new key also needs a pace there. Courses are picked by index, so
 * reordering or extending a list changes what existing seeds give.
 */
export const courses = {
  run: [niceSeafront, annecyShore],
  trailRun: [chamonixBalcony],
  ride: [annecyLake, quiberonCoast],
  hike: [sugitonCove, chamonixBalcony],
  // Laps between buoys.
  openWaterSwim: [
    {
      loop: true,
      rollingM: 0,
      waypoints: [
        [43.7052, 7.3162, 0],
        [43.7022, 7.3158, 0],
        [43.6992, 7.3152, 0],
        [43.6998, 7.3182, 0],
        [43.7028, 7.3184, 0],
      ],
    },
    {
      loop: true,
      rollingM: 0,
      waypoints: [
        [45.8982, 6.1402, 447],
        [45.8962, 6.1432, 447],
        [45.8942, 6.1462, 447],
        [45.8938, 6.1412, 447],
        [45.8958, 6.1392, 447],
      ],
    },
  ],
} satisfies Record<string, readonly Course[]>;

export interface SailingWater {
  latitude: number;
  longitude: number;
  /** The direction from which the wind usually comes, in degrees. */
  windFrom: number;
}

/**
 * The wind is given by where it comes from: 285 is a little north of west, 240 is west-southwest.
 */
export const sailingWaters: readonly SailingWater[] = [
  { latitude: 43.064, longitude: 6.113, windFrom: 285 },
  { latitude: 42.845, longitude: 3.0, windFrom: 310 },
  { latitude: 47.525, longitude: -3.055, windFrom: 240 },
];
