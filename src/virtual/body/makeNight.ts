import type { PpgRecording } from '../../phone/modules/polarSleep.ts';
import { type Random, seeded } from '../generator/random.ts';
import { type NextBeat, restingBeats } from './restingBeats.ts';

export interface NightPlan {
  seed: string;
  startMs: number;
  minutes: number;
  /** In the calmest part of the night. */
  heartRate: number;
  /** How much the time between beats varies, in milliseconds. */
  variationMs: number;
}

const PPG_HZ = 55;
const ACC_HZ = 52;
/** The brightness of each reflected light, and the strength of the pulse in it. The last one is ambient light. */
const LIGHTS = [
  { level: 412_000, pulse: 2600 },
  { level: 398_000, pulse: 2100 },
  { level: 405_000, pulse: 2350 },
  { level: 61_000, pulse: 0 },
];

/** Generates a night as an armband records it: a pulse with each beat, and a sleeper who turns over now and then. */
export function makeNight({ seed, startMs, minutes, heartRate, variationMs }: NightPlan): PpgRecording {
  const random = seeded(seed);
  const seconds = Math.floor(minutes * 60);
  const turns = turnsOf(random, seconds);
  const nextBeat = restingBeats(random, heartRate, variationMs);
  return {
    ppg: { values: pulses(random, seconds, turns, nextBeat, heartRate), width: LIGHTS.length },
    ppg_hz: PPG_HZ,
    acc: { values: movements(random, seconds, turns), width: 3 },
    acc_hz: ACC_HZ,
    start_time: new Date(startMs).toISOString(),
  };
}

/** Whether the sleeper moves, for each second. */
function turnsOf(random: Random, seconds: number): Uint8Array {
  const turns = new Uint8Array(seconds + 2);
  for (let at = random.whole(60, 400); at < seconds; at += random.whole(400, 1700)) {
    turns.fill(1, at, at + random.whole(3, 9));
  }
  return turns;
}

const DAY_S = 86_400;
const MOST_SLEEP_S = 9 * 3600;

/**
 * The heart rate falls until early morning, in waves of an hour and a half. After nine hours at most the sleeper is up,
 * even if still wearing the band.
 */
function rateAt(timeS: number, seconds: number, calmest: number): number {
  const ofDayS = timeS % DAY_S;
  if (ofDayS > MOST_SLEEP_S) return calmest * (1.5 + 0.1 * Math.sin(timeS / 500));
  const part = ofDayS / Math.min(seconds, MOST_SLEEP_S);
  return calmest * (1.02 + 0.16 * (part - 0.7) ** 2 + 0.02 * Math.sin(timeS / 860));
}

function pulses(
  random: Random,
  seconds: number,
  turns: Uint8Array,
  nextBeat: NextBeat,
  calmest: number,
): Int32Array {
  const count = seconds * PPG_HZ;
  const values = new Int32Array(count * LIGHTS.length);
  let beatAt = 0;
  let beatLength = 1;
  for (let i = 0; i < count; i++) {
    while (i >= beatAt + beatLength) {
      beatAt += beatLength;
      const timeS = beatAt / PPG_HZ;
      beatLength = (nextBeat(timeS, rateAt(timeS, seconds, calmest)) * PPG_HZ) / 1000;
    }
    const shape = PULSE[Math.floor(((i - beatAt) / beatLength) * PULSE.length)]!;
    const shaken = turns[Math.floor(i / PPG_HZ)] ? random.between(-9000, 9000) : 0;
    const breath = 700 * Math.sin(i / 37);
    for (let light = 0; light < LIGHTS.length; light++) {
      const { level, pulse } = LIGHTS[light]!;
      values[i * LIGHTS.length + light] =
        level + breath + pulse * shape + shaken + (random.next() - 0.5) * 160;
    }
  }
  return values;
}

/** The shape of one beat: a steep rise, and the echo of the closing valve. */
const PULSE = Float64Array.from({ length: 256 }, (_, i) => {
  const hill = (at: number, width: number) => Math.exp(-(((i / 256 - at) / width) ** 2));
  return hill(0.22, 0.1) + 0.32 * hill(0.55, 0.12);
});

function movements(random: Random, seconds: number, turns: Uint8Array): Int32Array {
  const count = seconds * ACC_HZ;
  const values = new Int32Array(count * 3);
  let down = [0.2, -0.5, 0.84];
  for (let i = 0; i < count; i++) {
    const isTurning = turns[Math.floor(i / ACC_HZ)];
    if (isTurning && i % ACC_HZ === 0) down = lying(random);
    const shake = isTurning ? 700 : 8;
    for (let axis = 0; axis < 3; axis++) {
      values[i * 3 + axis] = 1000 * down[axis]! + (random.next() - 0.5) * shake;
    }
  }
  return values;
}

/** A random position of the arm, as the direction of gravity. */
function lying(random: Random): number[] {
  const axes = [random.between(-1, 1), random.between(-1, 1), random.between(0.2, 1)];
  const length = Math.hypot(...axes);
  return axes.map((axis) => axis / length);
}
