import type { Alertness } from './alertness.ts';
import { byStartClock, type ClockChange, onTheWall } from './clockChange.ts';
import { roundHalfEven } from './rounding.ts';
import type { PauseAtKm } from './timelineOptions.ts';
import {
  addSeconds,
  clockHour,
  diffSeconds,
  hourOf,
  type NaiveDateTime,
  replaceHM,
  wholeMinute,
} from './wallClock.ts';

/** Hours of the day in which the rider rests, from 0 to 24; the start may be later than the end. */
export interface NoRideHours {
  start_h: number;
  end_h: number;
}

/** None when an hour is missing or both are the same. */
export function noRideWindow(hours: Partial<NoRideHours> | null | undefined): NoRideHours | null {
  if (typeof hours?.start_h !== 'number' || typeof hours.end_h !== 'number') return null;
  const window = { start_h: clockHour(hours.start_h), end_h: clockHour(hours.end_h) };
  return window.start_h === window.end_h ? null : window;
}

export function inNoRide(
  time: NaiveDateTime,
  { start_h, end_h }: NoRideHours,
  change?: ClockChange | null,
): boolean {
  const hour = hourOf(onTheWall(time, change));
  return start_h < end_h ? start_h <= hour && hour < end_h : start_h <= hour || hour < end_h;
}

/** The first time after `time` at which the clock on the wall shows that hour, to the minute. */
export function atHour(time: NaiveDateTime, hour: number, change?: ClockChange | null): NaiveDateTime {
  const clock = clockHour(hour);
  const now = onTheWall(time, change);
  const next = replaceHM(now, Math.floor(clock), roundHalfEven((clock % 1) * 60));
  return byStartClock(next > now ? next : addSeconds(next, 86_400), change, time);
}

/** A stop on the way, after so many seconds of riding at full speed. */
export interface StopOnTheWay {
  afterS: number;
  lengthS: number;
  /** The rider sleeps; any other stop only takes its time. */
  isSleep?: boolean;
  /** A stop that the rider planned is told, the others aren't. */
  planned?: PauseAtKm;
}

export interface Rest {
  start: NaiveDateTime;
  end: NaiveDateTime;
  /** Seconds of riding at full speed until here. */
  afterS: number;
}

export interface PlannedPause extends PauseAtKm {
  start: NaiveDateTime;
}

/** A tired rider's speed is looked at anew this often. */
const STEP_S = 600;
const NEARLY_S = 1e-6;

/**
 * Rides one leg through the hours of the day: `ridingS` seconds at full speed, more for a sleepy rider, with rests in
 * the no-ride hours. Who starts the whole ride in them rides all the same. `riddenS` is without stops and rests.
 */
export function walkRiding(
  start: NaiveDateTime,
  ridingS: number,
  {
    window,
    change,
    isFirstLeg,
    stops = [],
    model,
    isWhole,
  }: {
    window?: NoRideHours | null;
    change?: ClockChange | null;
    isFirstLeg?: boolean;
    /** In order. */
    stops?: readonly StopOnTheWay[];
    model?: Alertness | null;
    /** Stops, rests and the arrival are at whole minutes. */
    isWhole?: boolean;
  } = {},
): { arrival: NaiveDateTime; rests: Rest[]; planned: PlannedPause[]; riddenS: number } {
  const told = isWhole ? wholeMinute : (time: NaiveDateTime) => time;
  const rests: Rest[] = [];
  const planned: PlannedPause[] = [];
  const left = [...stops];
  let now = start;
  let doneS = 0;
  let riddenS = 0;
  let isStart = isFirstLeg;
  for (;;) {
    if (window && !isStart && inNoRide(now, window, change)) {
      const end = atHour(now, window.end_h, change);
      rests.push({ start: told(now), end, afterS: doneS });
      model?.sleep(diffSeconds(end, now));
      now = end;
    }
    isStart = false;
    const isOver = ridingS - doneS <= NEARLY_S;
    const [stop] = left;
    if (stop && (isOver || stop.afterS <= doneS + NEARLY_S)) {
      left.shift();
      const start = told(now);
      now = addSeconds(now, stop.lengthS);
      if (stop.isSleep) {
        rests.push({ start, end: told(now), afterS: doneS });
        model?.sleep(stop.lengthS);
      } else model?.awake(stop.lengthS);
      if (stop.planned) planned.push({ ...stop.planned, start });
      continue;
    }
    if (isOver) return { arrival: told(now), rests, planned, riddenS };

    const speed = model?.speedFactor(now) ?? 1;
    const stepS = Math.min(
      (Math.min(ridingS, stop?.afterS ?? ridingS) - doneS) / speed,
      window ? diffSeconds(atHour(now, window.start_h, change), now) : Number.POSITIVE_INFINITY,
      model ? STEP_S : Number.POSITIVE_INFINITY,
    );
    model?.record(now);
    model?.awake(stepS);
    now = addSeconds(now, stepS);
    doneS += stepS * speed;
    riddenS += stepS;
    if (ridingS - doneS <= NEARLY_S && !left.length) return { arrival: told(now), rests, planned, riddenS };
  }
}
