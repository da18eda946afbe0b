import type { Alertness } from './alertness.ts';
import type { NoRideWindow } from './noRideHours.ts';
import type { PauseAtKm } from './timelineOptions.ts';
import { addSeconds, diffSeconds, type NaiveDateTime, wholeMinute } from './wallClock.ts';

/** A stop on the way, after `afterS` seconds of riding at full speed. */
export interface StopOnTheWay {
  afterS: number;
  lengthS: number;
  /** The rider sleeps. Any other stop only takes time. */
  isSleep?: boolean;
  /** Set for a stop that the rider planned. Only these are reported. */
  planned?: PauseAtKm;
}

export interface Rest {
  start: NaiveDateTime;
  end: NaiveDateTime;
  /** Seconds of riding at full speed until here. */
  afterS: number;
}

/** How many seconds of riding at full speed the rider has done at a certain time. */
export interface Progress {
  time: NaiveDateTime;
  afterS: number;
}

export interface PlannedPause extends PauseAtKm {
  start: NaiveDateTime;
}

/** A tired rider's speed is updated this often. */
const STEP_S = 600;
const NEARLY_S = 1e-6;

/**
 * Rides one leg through the hours of the day: `ridingS` seconds at full speed, more for a sleepy rider, with rests in
 * the no-ride hours. A ride that starts in those hours starts all the same. `riddenS` excludes stops and rests.
 */
export function walkRiding(
  start: NaiveDateTime,
  ridingS: number,
  {
    window,
    isFirstLeg,
    stops = [],
    model,
    isWhole,
  }: {
    window?: NoRideWindow | null;
    isFirstLeg?: boolean;
    /** In order. */
    stops?: readonly StopOnTheWay[];
    model?: Alertness | null;
    /** Stops, rests and the arrival are at whole minutes. */
    isWhole?: boolean;
  } = {},
): {
  arrival: NaiveDateTime;
  rests: Rest[];
  planned: PlannedPause[];
  /** At the start, before and after each stop and rest, and at the arrival. The speed is steady in between. */
  progress: Progress[];
  riddenS: number;
} {
  const rounded = isWhole ? wholeMinute : (time: NaiveDateTime) => time;
  const rests: Rest[] = [];
  const planned: PlannedPause[] = [];
  const progress: Progress[] = [];
  const left = [...stops];
  let now = start;
  let doneS = 0;
  let riddenS = 0;
  let isStart = isFirstLeg;
  const note = () => progress.push({ time: rounded(now), afterS: doneS });
  for (;;) {
    note();
    const end = isStart ? null : window?.restUntil(now);
    if (end) {
      rests.push({ start: rounded(now), end, afterS: doneS });
      model?.sleep(diffSeconds(end, now));
      now = end;
      note();
    }
    isStart = false;
    const isOver = ridingS - doneS <= NEARLY_S;
    const [stop] = left;
    if (stop && (isOver || stop.afterS <= doneS + NEARLY_S)) {
      left.shift();
      const start = rounded(now);
      now = addSeconds(now, stop.lengthS);
      if (stop.isSleep) {
        rests.push({ start, end: rounded(now), afterS: doneS });
        model?.sleep(stop.lengthS);
      } else model?.awake(stop.lengthS);
      if (stop.planned) planned.push({ ...stop.planned, start });
      continue;
    }
    if (isOver) return { arrival: rounded(now), rests, planned, progress, riddenS };

    const speed = model?.speedFactor(now) ?? 1;
    const stepS = Math.min(
      (Math.min(ridingS, stop?.afterS ?? ridingS) - doneS) / speed,
      window ? diffSeconds(window.startAfter(now), now) : Number.POSITIVE_INFINITY,
      model ? STEP_S : Number.POSITIVE_INFINITY,
    );
    model?.record(now);
    model?.awake(stepS);
    now = addSeconds(now, stepS);
    doneS += stepS * speed;
    riddenS += stepS;
    if (ridingS - doneS <= NEARLY_S && !left.length) {
      note();
      return { arrival: rounded(now), rests, planned, progress, riddenS };
    }
  }
}
