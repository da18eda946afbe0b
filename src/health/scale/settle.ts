import type { ScaleReading } from './scaleAdvert.ts';

/** Locked readings that differ by less than this count as the same weight. */
const SAME_KG = 0.005;

/** Picks one weigh-in for each time that somebody stands on the scale. */
export class Settle {
  readonly silenceSec: number;
  readonly nearZeroKg: number;
  readonly confirm: number;
  /** The time of the last reading, in seconds. */
  lastT: number | null = null;
  /** Whether the next settled weight counts. */
  armed = true;
  /** How many equal locked readings came in a row. `runKg` is the weight of the first one. */
  run = 0;
  runKg = 0;

  constructor(silenceSec = 15, nearZeroKg = 5, confirm = 3) {
    this.silenceSec = silenceSec;
    this.nearZeroKg = nearZeroKg;
    this.confirm = confirm;
  }

  /** Returns the reading when it completes a weigh-in. */
  feed(reading: ScaleReading | null, tSec: number): ScaleReading | null {
    if (!reading) return null;
    if (this.lastT !== null && tSec - this.lastT >= this.silenceSec) {
      this.armed = true;
      this.run = 0;
    }
    this.lastT = tSec;
    if (!reading.final) {
      this.run = 0;
      if (reading.weightKg < this.nearZeroKg) this.armed = true;
      return null;
    }
    if (this.run > 0 && Math.abs(reading.weightKg - this.runKg) < SAME_KG) this.run++;
    else {
      this.run = 1;
      this.runKg = reading.weightKg;
    }
    if (!this.armed || this.run < this.confirm) return null;
    this.armed = false;
    return reading;
  }
}
