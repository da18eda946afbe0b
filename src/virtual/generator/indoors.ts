/*
 * Generates the two indoor activities, a trainer ride and a pool swim, by feeding a recorder one
 * second at a time. The recorder owns the clock, so the swim reads `now()` before and after each
 * length to learn its span. Neither passes a position or altitude, and `finish` closes the last
 * lap.
 */
import type { Stroke } from './activities.ts';
import { wandering } from './random.ts';
import { type Recorded, type Session, startRecorder } from './recorder.ts';

/** Generates a ride on an indoor trainer, with power intervals and without position or altitude. */
export function generateIndoorRide(session: Session): Recorded {
  const { random } = session;
  const seconds = Math.round((session.minutes ?? random.whole(40, 70)) * 60);
  const recorder = startRecorder(session, null);
  const wobble = wandering(random, 6, 12);
  // Takes a quarter of the ride, at most 600 s: 330 s for 22 minutes. The cool-down lasts half as
  // long.
  const warmUp = Math.min(600, seconds / 4);
  let power = 80;
  for (let second = 0; second < seconds; second++) {
    // Each cycle has 300 s hard and 180 s easy. The exact comparisons below need a whole `warmUp`,
    // which whole minutes give. During the warm-up the value is negative, but `steady` hides it.
    const into = (second - warmUp) % 480;
    const steady = second < warmUp || second > seconds - warmUp / 2;
    if (!steady && (into === 0 || into === 300)) recorder.lap('manual');
    const wanted = steady ? 130 : into < 300 ? 235 : 120;
    // Closes a fifth of the gap each second: from 80 towards 130 it goes to 90, then 98.
    power += (wanted - power) / 5;
    const powerW = Math.max(0, Math.round(power + wobble()));
    // Speed grows with the cube root of power, so 240 W give 10 m/s.
    recorder.second({
      speedMs: Math.cbrt(powerW / 0.24),
      powerW,
      cadence: Math.round(84 + power / 40 + random.between(-2, 2)),
      effort: 0.22 + (0.48 * powerW) / 200,
    });
  }
  return recorder.finish();
}

interface SwimSet {
  repeats: number;
  lengths: number;
  restS: number;
  stroke: Stroke;
}

const POOL_M = 25;
const strokePace: Record<Stroke, { secondsPerLength: number; strokes: number }> = {
  freestyle: { secondsPerLength: 27, strokes: 17 },
  backstroke: { secondsPerLength: 32, strokes: 19 },
  breaststroke: { secondsPerLength: 35, strokes: 13 },
  butterfly: { secondsPerLength: 30, strokes: 14 },
  drill: { secondsPerLength: 38, strokes: 12 },
};

/** Generates a club's training session: warm-up, drills, a main set and an easy end. */
export function generatePoolSwim(session: Session): Recorded {
  const { random } = session;
  const recorder = startRecorder(session, null);
  const other = random.pick(['backstroke', 'breaststroke'] as const);
  const sets: SwimSet[] = [
    { repeats: 1, lengths: 12, restS: 40, stroke: 'freestyle' },
    { repeats: 4, lengths: 2, restS: 20, stroke: 'drill' },
    { repeats: random.whole(6, 10), lengths: 4, restS: 15, stroke: 'freestyle' },
    { repeats: 4, lengths: 2, restS: 25, stroke: random.next() < 0.3 ? 'butterfly' : other },
    { repeats: 1, lengths: 8, restS: 0, stroke: other },
  ];
  // The limit is tested before each repeat, so a repeat under way is finished and the swim can run
  // over.
  const endMs = session.minutes ? session.startMs + session.minutes * 60000 : Number.POSITIVE_INFINITY;

  for (const set of sets) {
    for (let repeat = 0; repeat < set.repeats && recorder.now() < endMs; repeat++) {
      for (let length = 0; length < set.lengths; length++) {
        const usual = strokePace[set.stroke];
        const seconds = Math.round(usual.secondsPerLength * random.between(0.95, 1.06));
        const strokes = usual.strokes + random.whole(-1, 1);
        const fromMs = recorder.now();
        for (let second = 0; second < seconds; second++) {
          // Spreads the 25 m evenly over the length. With 17 strokes in 27 s the cadence is 38.
          recorder.second({
            speedMs: POOL_M / seconds,
            cadence: Math.round((strokes * 60) / seconds),
            effort: set.stroke === 'drill' ? 0.5 : 0.68,
          });
        }
        recorder.poolLength({ fromMs, toMs: recorder.now(), stroke: set.stroke, strokes });
      }
      if (set.restS) {
        const fromMs = recorder.now();
        const restS = set.restS + random.whole(-3, 4);
        for (let second = 0; second < restS; second++)
          recorder.second({ speedMs: 0, cadence: 0, effort: 0.3 });
        // A rest is stored as a length with a null stroke.
        recorder.poolLength({ fromMs, toMs: recorder.now(), stroke: null, strokes: 0 });
      }
    }
    // For a set skipped by the time limit no time has passed, and the recorder ignores the lap.
    recorder.lap('manual');
  }
  return recorder.finish(POOL_M);
}
