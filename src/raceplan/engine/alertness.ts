import { clamp } from '../../base/figures.ts';
import { clockHour, hourOf, type NaiveDateTime } from './wallClock.ts';

const TAU_RISE_H = 18.2;
const TAU_FALL_H = 4.2;
/** The sleep pressure after a normal night. */
export const RESTED = 0.15;
const W_S = 0.7;
const W_C = 0.3;
const MAX_LOSS = 0.2;
const Z_WORST = 0.97;
export const DANGER_ALERTNESS = 35;
export const TIRED_ALERTNESS = 45;

export type AlertnessBand = 'fine' | 'tired' | 'dangerous';

export const band = (alertness: number): AlertnessBand =>
  alertness >= TIRED_ALERTNESS ? 'fine' : alertness >= DANGER_ALERTNESS ? 'tired' : 'dangerous';

export const pressureAfterAwake = (pressure: number, hours: number): number =>
  1 - (1 - pressure) * Math.exp(-hours / TAU_RISE_H);

export const pressureAfterSleep = (pressure: number, hours: number): number =>
  pressure * Math.exp(-hours / TAU_FALL_H);

/** From the sleep pressure and the body clock. */
export const sleepiness = (pressure: number, clock: number): number => W_S * pressure - W_C * clock;

/**
 * How awake a rider is: sleep pressure that builds while awake and drains while asleep, and a body clock that follows
 * the usual bedtime. Call its methods in the order in which things happen.
 */
export class Alertness {
  private readonly peakH: number;
  /** Sleepiness at the usual bedtime after a normal day. Above it, the rider slows down. */
  private readonly usualZ: number;
  private pressure: number;
  /** The lowest so far, and when it was. */
  minAlertness = 100;
  minAt: NaiveDateTime | null = null;

  /** Riders are rested at the start by default. Those who start in the evening have slept in the afternoon. */
  constructor(bedH = 22, wakeH = 6, awakeAtStartH?: number | null) {
    const bed = clockHour(bedH);
    const wake = clockHour(wakeH);
    const usualDayH = clockHour(bed - wake);
    this.peakH = clockHour(wake + 10);
    this.usualZ = sleepiness(pressureAfterAwake(RESTED, usualDayH), this.cAtHour(bed));
    this.pressure = pressureAfterAwake(RESTED, awakeAtStartH ?? 0);
  }

  /** The body clock: 1 at its best hour, -1 twelve hours later. */
  cAtHour(hour: number): number {
    return Math.cos((2 * Math.PI * clockHour(hour - this.peakH)) / 24);
  }

  /** Sleepiness. */
  z(time: NaiveDateTime): number {
    return sleepiness(this.pressure, this.cAtHour(hourOf(time)));
  }

  /** 0 to 100. */
  alertness(time: NaiveDateTime): number {
    return clamp(100 * (1 - this.z(time)), 0, 100);
  }

  /** 1 for a rider at full speed, down to 0.8. */
  speedFactor(time: NaiveDateTime): number {
    const worst = Math.max(0.000001, Z_WORST - this.usualZ);
    return 1 - MAX_LOSS * clamp((this.z(time) - this.usualZ) / worst, 0, 1);
  }

  awake(seconds: number): void {
    this.pressure = pressureAfterAwake(this.pressure, seconds / 3600);
  }

  sleep(seconds: number): void {
    this.pressure = pressureAfterSleep(this.pressure, seconds / 3600);
  }

  record(time: NaiveDateTime): void {
    const now = this.alertness(time);
    if (now >= this.minAlertness) return;
    this.minAlertness = now;
    this.minAt = time;
  }
}
