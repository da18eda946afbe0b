import { generateIndoorRide, generatePoolSwim } from './indoors.ts';
import { generateOnCourse } from './onCourse.ts';
import { seeded } from './random.ts';
import { generateUnderSail } from './underSail.ts';

export type SportKind =
  'run' | 'trailRun' | 'ride' | 'indoorRide' | 'hike' | 'poolSwim' | 'openWaterSwim' | 'windsurf' | 'sail';

/** One reading of all sensors. Values that the watch doesn't measure in this sport are null. */
export interface Sample {
  timeMs: number;
  latitude: number | null;
  longitude: number | null;
  altitudeM: number | null;
  speedMs: number;
  /** Distance from the start. */
  distanceM: number;
  heartRate: number;
  /** Full cycles a minute: both feet, one turn of the pedals, one stroke. */
  cadence: number | null;
  powerW: number | null;
  temperatureC: number;
}

export interface TimeSpan {
  fromMs: number;
  toMs: number;
}

export interface Lap extends TimeSpan {
  distanceM: number;
  trigger: 'manual' | 'distance' | 'end';
}

export type Stroke = 'freestyle' | 'backstroke' | 'breaststroke' | 'butterfly' | 'drill';

export interface PoolLength extends TimeSpan {
  /** Null while resting at the wall. */
  stroke: Stroke | null;
  strokes: number;
}

export interface SportCodes {
  /** The name that the library uses. */
  name: string;
  /** The watch's own sport number. */
  watchId: number;
  fitSport: number;
  fitSubSport: number;
}

export const sportCodes: Record<SportKind, SportCodes> = {
  run: { name: 'Running', watchId: 3, fitSport: 1, fitSubSport: 0 },
  trailRun: { name: 'Trail running', watchId: 82, fitSport: 1, fitSubSport: 3 },
  ride: { name: 'Cycling', watchId: 4, fitSport: 2, fitSubSport: 7 },
  indoorRide: { name: 'Indoor cycling', watchId: 17, fitSport: 2, fitSubSport: 6 },
  hike: { name: 'Hiking', watchId: 96, fitSport: 17, fitSubSport: 0 },
  poolSwim: { name: 'Pool swimming', watchId: 6, fitSport: 5, fitSubSport: 17 },
  openWaterSwim: { name: 'Openwater swimming', watchId: 83, fitSport: 5, fitSubSport: 18 },
  windsurf: { name: 'Windsurfing', watchId: 86, fitSport: 43, fitSubSport: 0 },
  sail: { name: 'Sailing', watchId: 13, fitSport: 32, fitSubSport: 0 },
};

export const sportKinds = Object.keys(sportCodes) as SportKind[];

export interface GeneratedActivity {
  sport: SportKind;
  codes: SportCodes;
  startMs: number;
  endMs: number;
  samples: Sample[];
  pauses: TimeSpan[];
  laps: Lap[];
  /** Empty outside a pool. */
  lengths: PoolLength[];
  poolLengthM: number | null;
}

export interface ActivityOptions {
  startMs?: number;
  /** Moving time. By default, the usual one for the sport. */
  minutes?: number;
}

/** Generates an activity. The same sport, seed and options always give the same samples. */
export function generateActivity(
  sport: SportKind,
  seed: number,
  options: ActivityOptions = {},
): GeneratedActivity {
  const random = seeded(`${sport} ${seed}`);
  const usualStart = Date.UTC(2026, 8, 1 + random.whole(0, 90), random.whole(6, 16), random.whole(0, 59), 7);
  const session = { random, startMs: options.startMs ?? usualStart, minutes: options.minutes };
  const recorded =
    sport === 'poolSwim'
      ? generatePoolSwim(session)
      : sport === 'indoorRide'
        ? generateIndoorRide(session)
        : sport === 'windsurf' || sport === 'sail'
          ? generateUnderSail(sport, session)
          : generateOnCourse(sport, session);
  return { sport, codes: sportCodes[sport], ...recorded };
}
