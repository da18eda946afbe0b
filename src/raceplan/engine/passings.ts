import type { TimelineRest } from './timeline.ts';

/** Where the rider is when. */
export interface EtaPoint {
  km: number | string;
  /** ISO text of the clock on the wall. */
  dt?: string | null;
}

/** What the requests about weather and sleep need of a timeline's control. */
export interface PassedControl {
  label?: string | null;
  distance_km: number | string;
  arrival_dt: string | null;
  depart_dt?: string;
  /** On the way there and before riding on. */
  rests?: readonly TimelineRest[];
  margin_s?: number | null;
}

/** Before and after each stop and rest: what lies behind a bed is passed in the morning. */
export const passingsOf = ({
  start_dt,
  controls,
}: {
  start_dt: string | null;
  controls: readonly PassedControl[];
}): EtaPoint[] => [
  { km: 0, dt: start_dt },
  ...controls.flatMap(({ distance_km, arrival_dt, depart_dt, rests = [] }) => [
    // Those at the control itself end with the departure.
    ...rests
      .filter(({ start }) => start < (arrival_dt ?? ''))
      .flatMap(({ km, start, end }) => [
        { km, dt: start },
        { km, dt: end },
      ]),
    { km: distance_km, dt: arrival_dt },
    { km: distance_km, dt: depart_dt },
  ]),
];
