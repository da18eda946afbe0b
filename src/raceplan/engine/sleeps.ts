import type { TimelineControl } from './timeline.ts';
import { addSeconds, type NaiveDateTime, parseIso19 } from './wallClock.ts';

export interface Sleep {
  km: number;
  start: NaiveDateTime;
  end: NaiveDateTime;
  /** The one where the rider planned to sleep; none for a place on the way and for the no-ride hours. */
  control?: string | null;
}

export type SleptControl = Pick<TimelineControl, 'label' | 'distance_km' | 'arrival_dt'> &
  Partial<Pick<TimelineControl, 'stop_s' | 'sleep_s' | 'rests'>>;

/** All of a ride. Who sleeps at the finish does so after it. */
export const sleepsOf = (controls: readonly SleptControl[]): Sleep[] =>
  controls.flatMap(({ label, distance_km: km, arrival_dt, stop_s = 0, sleep_s = 0, rests = [] }, i) => {
    const sleeps: Sleep[] = rests.map((rest) => ({
      km: rest.km,
      start: parseIso19(rest.start),
      end: parseIso19(rest.end),
    }));
    if (sleep_s > 0 && i < controls.length - 1) {
      const start = addSeconds(parseIso19(arrival_dt), stop_s);
      sleeps.push({ km, start, end: addSeconds(start, sleep_s), control: label });
    }
    return sleeps;
  });
