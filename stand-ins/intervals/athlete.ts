/*
 * Builds the records with which a training log starts: sport settings, gear and wellness values.
 * These are functions and not constants because requests later change the records in place, so
 * each state needs its own objects. Ids are fixed here, while records added later take theirs from
 * the state's counter.
 */
import { DAY_MS, utcDay } from '../../src/base/calendarDays.ts';
import { hash } from '../noise.ts';

// biome-ignore lint/suspicious/noExplicitAny: records of the service, which the app may fill as it likes
export type Fields = Record<string, any>;

const HR_ZONE_NAMES = [
  'Recovery',
  'Aerobic',
  'Tempo',
  'SubThreshold',
  'SuperThreshold',
  'Aerobic Capacity',
  'Anaerobic',
];

/**
 * The zone lists hold upper limits, in units that differ by kind: percent of `ftp` for power,
 * beats a minute for heart rate, percent of `threshold_pace` for pace. Power zone 2 of the first
 * group thus ends at 75% of 238, which is 178.5 watts. The threshold pace is in metres a second:
 * 3.7 is about 270 seconds a kilometre.
 */
export const firstSportSettings = (): Fields[] => [
  {
    id: 11,
    types: ['Ride', 'VirtualRide', 'GravelRide'],
    ftp: 238,
    lthr: 166,
    max_hr: 187,
    power_zones: [55, 75, 90, 105, 120, 150, 999],
    power_zone_names: [
      'Active Recovery',
      'Endurance',
      'Tempo',
      'Threshold',
      'VO2 Max',
      'Anaerobic',
      'Neuromuscular',
    ],
    hr_zones: [134, 148, 156, 165, 170, 175, 187],
    hr_zone_names: HR_ZONE_NAMES,
    threshold_pace: null,
    pace_zones: null,
    pace_zone_names: null,
  },
  {
    id: 12,
    types: ['Run', 'TrailRun', 'VirtualRun'],
    ftp: null,
    lthr: 170,
    max_hr: 190,
    power_zones: null,
    power_zone_names: null,
    hr_zones: [143, 152, 161, 169, 174, 179, 190],
    hr_zone_names: HR_ZONE_NAMES,
    threshold_pace: 3.7,
    pace_zones: [77.5, 87.7, 94.3, 100, 103.4, 111.5, 999],
    pace_zone_names: ['Zone 1', 'Zone 2', 'Zone 3', 'Zone 4', 'Zone 5a', 'Zone 5b', 'Zone 5c'],
  },
];

/** A bicycle with a worn chain, and a pair of shoes. */
export function firstGear(): Map<string, Fields> {
  // The 92 percent agrees with the chain below, which has done 3,680,000 of 4,000,000. It is a
  // stored number, so it must be changed along with either of these.
  const reminder = {
    gear_id: 'g2',
    name: 'Change the chain',
    distance: 4_000_000,
    time: 0,
    days: 0,
    activities: 0,
    percent_used: 92,
    snoozed_until: null,
    starting_distance: 0,
    starting_time: 0,
    starting_activities: 0,
    last_reset: '2026-01-10T00:00:00',
  };
  const common = { retired: null, component_ids: [] };
  // The empty `reminders` stands before the spread, so the chain keeps its own list and the others
  // each get a new one.
  return new Map(
    [
      {
        ...common,
        id: 'g1',
        name: 'Road bike',
        type: 'Bike',
        component: false,
        component_ids: ['g2'],
        distance: 8_420_000,
        time: 1_122_000,
      },
      {
        ...common,
        id: 'g2',
        name: 'Chain',
        type: 'Chain',
        component: true,
        distance: 3_680_000,
        time: 490_000,
        reminders: [{ ...reminder, id: 31 }],
      },
      {
        ...common,
        id: 'g3',
        name: 'Trail shoes',
        type: 'Shoes',
        component: false,
        distance: 512_000,
        time: 190_000,
      },
    ].map((gear) => [gear.id, { reminders: [], ...gear }]),
  );
}

/** A year of morning values. */
export function firstWellness(today: Date): Map<string, Fields> {
  const days = Array.from({ length: 365 }, (_, ago) => {
    const ms = today.getTime() - ago * DAY_MS;
    // Whole days since 1970. The waves and the hash take this number instead of `ago`, so these
    // values belong to the date and not to its place in the list.
    const day = Math.floor(ms / DAY_MS);
    const any = (seed: number, from: number, to: number) => from + hash(day, 0, seed) * (to - from);
    const load = Math.sin(day / 9);
    // Weight is there only on every third day, counted back from today, and null in between.
    // `load` ties several values together: when it rises, so do the resting heart rate and `ctl`,
    // while `hrv` falls.
    return {
      id: utcDay(ms),
      weight: ago % 3 ? null : Math.round((72.2 + Math.sin(day / 60) + any(1, -0.4, 0.4)) * 10) / 10,
      restingHR: Math.round(48 + load * 2 + any(2, -2, 2)),
      hrv: Math.round(68 - load * 8 + any(3, -6, 6)),
      steps: Math.round(any(4, 3500, 14_000)),
      vo2max: 51,
      sleepSecs: Math.round(any(5, 6.2, 8.6) * 3600),
      sleepScore: Math.round(any(6, 62, 94)),
      ctl: Math.round((52 + load * 6) * 10) / 10,
      atl: Math.round((55 + Math.cos(day / 5) * 18) * 10) / 10,
      rampRate: Math.round(load * 30) / 10,
    };
  });
  return new Map(days.map((day) => [day.id, day]));
}
