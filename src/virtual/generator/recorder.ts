/*
 * Collects the samples, pauses, laps and pool lengths of one activity. The generators call
 * `second` for moving time and `pause` for gaps; both advance a shared clock, from which laps take
 * their bounds. `finish` comes last, since it closes the open lap and hands over the lists
 * themselves.
 */
import type { GeneratedActivity, Lap, PoolLength, Sample, TimeSpan } from './activities.ts';
import { type Random, wandering } from './random.ts';

export interface Session {
  random: Random;
  startMs: number;
  /**
   * Undefined lets the generator choose a duration.
   */
  minutes: number | undefined;
}

/** The measurements in one second of moving time. */
export interface Moment {
  latitude?: number;
  longitude?: number;
  altitudeM?: number;
  speedMs: number;
  /** The share of the heart-rate reserve in use, 0 to 1. */
  effort: number;
  cadence?: number;
  powerW?: number;
}

export type Recorded = Omit<GeneratedActivity, 'sport' | 'codes'>;

const RESTING = 52;
const HIGHEST = 188;

/** Records an activity as a watch does, with a sample every second. The heart rate follows the effort with a delay. */
export function startRecorder({ random, startMs }: Session, lapEveryM: number | null) {
  const samples: Sample[] = [];
  const pauses: TimeSpan[] = [];
  const laps: Lap[] = [];
  const lengths: PoolLength[] = [];
  const flutter = wandering(random, 2.2, 25);
  const weatherC = random.between(14, 24);
  let timeMs = startMs;
  let distanceM = 0;
  let heart = random.between(78, 95);
  let tired = 0;
  let lapFromMs = startMs;
  let lapFromM = 0;

  const lap = (trigger: Lap['trigger']) => {
    // Skips laps without duration, such as a second call at the same moment.
    if (timeMs === lapFromMs) return;
    laps.push({ fromMs: lapFromMs, toMs: timeMs, distanceM: distanceM - lapFromM, trigger });
    lapFromMs = timeMs;
    lapFromM = distanceM;
  };

  return {
    second(moment: Moment) {
      // An effort of 0.72 aims at about 150 beats before tiredness is added. The cap of 1 keeps
      // the target within `HIGHEST`.
      const wanted = RESTING + (HIGHEST - RESTING) * Math.min(1, moment.effort + tired);
      // Rises faster than it falls.
      heart += (wanted - heart) / (wanted > heart ? 28 : 45);
      tired += moment.effort * 5e-6;
      samples.push({
        timeMs,
        latitude: moment.latitude ?? null,
        longitude: moment.longitude ?? null,
        altitudeM: moment.altitudeM ?? null,
        speedMs: moment.speedMs,
        distanceM,
        heartRate: Math.round(Math.min(HIGHEST, heart + flutter())),
        cadence: moment.cadence ?? null,
        powerW: moment.powerW ?? null,
        temperatureC: Math.round(weatherC + 6 * Math.exp(-samples.length / 600)),
      });
      // Advances after the sample is stored, so each sample holds the time and distance at the
      // start of its second, and the first distance is 0.
      timeMs += 1000;
      distanceM += moment.speedMs;
      if (lapEveryM && distanceM - lapFromM >= lapEveryM) lap('distance');
    },
    pause(seconds: number) {
      // Adds no samples, which leaves a gap in their times.
      pauses.push({ fromMs: timeMs, toMs: timeMs + seconds * 1000 });
      timeMs += seconds * 1000;
      // Sinks or rises towards 87; a pause of 60 s closes about 63 percent of the gap.
      heart += (RESTING + 35 - heart) * (1 - Math.exp(-seconds / 60));
    },
    lap,
    poolLength(length: PoolLength) {
      lengths.push(length);
    },
    now: () => timeMs,
    finish(poolLengthM: number | null = null): Recorded {
      lap('end');
      return { startMs, endMs: timeMs, samples, pauses, laps, lengths, poolLengthM };
    },
  };
}
