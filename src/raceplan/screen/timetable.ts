import { either } from '../../base/language.ts';
import { fmtDur } from '../engine/durationText.ts';
import { secondsBetween } from '../engine/rideClock.ts';
import type { RideTimeline, TimelineControl, TimelineStop } from '../engine/timeline.ts';
import { clockOf } from './planFigures.ts';

/** A stop or a rest between two controls. */
export interface Pause {
  label: string;
  km: number;
  start: string;
  end: string;
  isRest: boolean;
  /** The control where the pause is. */
  place?: string | null;
}

/** One line of the timetable. */
export type TimetableRow =
  | { time: string; pause: Pause; control?: undefined }
  | { time: string; control: TimelineControl; pause?: undefined };

/** Controls, planned stops and rests in the order in which the rider reaches them. */
export const timetable = ({ controls }: RideTimeline): TimetableRow[] =>
  controls.flatMap((control) => [
    ...pausesOnTheWay(control).map((pause) => ({ time: pause.start, pause })),
    { time: control.arrival_dt, control },
  ]);

export const unnamedStop = () => either('Stop', 'Pause');

const asPause = (stop: TimelineStop): Pause => ({
  ...stop,
  label: stop.label || unnamedStop(),
  isRest: false,
});

/** Also for rests in the no-ride hours, which count as sleep. */
const sleepLabel = () => either('Sleep', 'Sommeil');

function pausesOnTheWay({ arrival_dt, rests, stops = [] }: TimelineControl): Pause[] {
  const all = [
    ...rests.map((rest) => ({ ...rest, label: sleepLabel(), isRest: true })),
    ...stops.map(asPause),
  ];
  return all
    .filter(({ start }) => secondsBetween(start, arrival_dt) > 0)
    .sort((a, b) => secondsBetween(b.start, a.start));
}

/** Sleep and rest at the control itself, after the stop there. */
export function restsAt(control: TimelineControl): Pause[] {
  const { label: place, arrival_dt, depart_dt, distance_km: km, sleep_start_dt, rests } = control;
  const waits = rests
    .filter(({ start }) => secondsBetween(start, arrival_dt) <= 0)
    .map((rest) => ({ ...rest, km, label: sleepLabel(), isRest: true, place }));
  if (!sleep_start_dt) return waits;
  const end = waits[0]?.start ?? depart_dt;
  return [{ label: sleepLabel(), km, start: sleep_start_dt, end, isRest: true, place }, ...waits];
}

/** All sleeps and rests, in order. */
export const restsOf = ({ controls }: RideTimeline): Pause[] =>
  controls.flatMap((control) => [
    ...pausesOnTheWay(control).filter(({ isRest }) => isRest),
    ...restsAt(control),
  ]);

/** The stops that the rider planned at the control. */
export const stopsAt = ({ arrival_dt, stops = [] }: TimelineControl): Pause[] =>
  stops.filter(({ start }) => secondsBetween(start, arrival_dt) <= 0).map(asPause);

/**
 * What the rider does at the control, in this order: "stop 1h 10m (Lunch)", "⏳ wait
 * 20 min", "🌙 sleep 3h (23:34–02:34)".
 */
export function pausesAt(control: TimelineControl): string[] {
  const names = stopsAt(control).map(({ label }) => label);
  const stopNames = names.length ? ` (${names.join(', ')})` : '';
  const { stop_s, wait_s = 0 } = control;
  const ownS = stop_s - wait_s;
  return [
    ...(ownS >= 60 ? [`${either('stop', 'pause')} ${fmtDur(ownS)}${stopNames}`] : []),
    ...(wait_s >= 60 ? [`⏳ ${either('wait', 'attente')} ${fmtDur(wait_s)}`] : []),
    ...restsAt(control).map(restText),
  ];
}

const restText = (rest: Pause): string =>
  `🌙 ${rest.label.toLowerCase()} ${fmtDur(lengthS(rest))} (${clockOf(rest.start)}–${clockOf(rest.end)})`;

export const lengthS = ({ start, end }: Pause): number => secondsBetween(start, end);
