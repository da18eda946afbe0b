import { type Clocks, rideClock } from './rideClock.ts';
import type { TimelineControl } from './timeline.ts';
import { addSeconds, type NaiveDateTime } from './wallClock.ts';

export interface Sleep {
  km: number;
  start: NaiveDateTime;
  end: NaiveDateTime;
  /** The control where the rider planned to sleep. Missing for sleeps on the way and for the no-ride hours. */
  control?: string | null;
}

export type SleptControl = Pick<TimelineControl, 'label' | 'distance_km' | 'arrival_dt'> &
  Partial<Pick<TimelineControl, 'sleep_s' | 'sleep_start_dt' | 'rests'>>;

interface SleptRide extends Clocks {
  controls: readonly SleptControl[];
}

/** All sleeps on a ride. */
export function sleepsOf({ controls, ...clocks }: SleptRide): Sleep[] {
  const { time } = rideClock(clocks);
  return controls.flatMap(({ label, distance_km: km, sleep_s = 0, sleep_start_dt, rests = [] }) => {
    const sleeps: Sleep[] = rests.map(({ km, start, end }) => ({ km, start: time(start), end: time(end) }));
    if (sleep_start_dt) {
      const start = time(sleep_start_dt);
      sleeps.push({ km, start, end: addSeconds(start, sleep_s), control: label });
    }
    return sleeps;
  });
}
