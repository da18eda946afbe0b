import { either } from '../../base/language.ts';
import { fmtDur } from '../engine/durationText.ts';
import type { RideTimeline, TimelineControl, TimelineStop } from '../engine/timeline.ts';
import { addSeconds, diffSeconds, iso, parseIso } from '../engine/wallClock.ts';
import { clockOf } from './planFigures.ts';

/** A stop or a rest between two controls. */
export interface Pause {
  label: string;
  km: number;
  start: string;
  end: string;
  length_s?: number;
  isRest: boolean;
  /** The control where it is. */
  place?: string | null;
}

/** One line of the timetable. */
export type TimetableRow =
  | { time: string; pause: Pause; control?: undefined }
  | { time: string; control: TimelineControl; pause?: undefined };

/** Controls, planned stops and rests in the order in which the rider comes to them. */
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

/** Rests in the no-ride hours are sleep, too. */
const sleepLabel = () => either('Sleep', 'Sommeil');

function pausesOnTheWay({ arrival_dt, rests, stops = [] }: TimelineControl): Pause[] {
  const all = [
    ...rests.map((rest) => ({ ...rest, label: sleepLabel(), isRest: true })),
    ...stops.map(asPause),
  ];
  return all
    .filter(({ start }) => start < arrival_dt)
    .sort((a, b) => (a.start < b.start ? -1 : a.start > b.start ? 1 : 0));
}

export const sleepStart = ({ arrival_dt, stop_s, sleep_start_dt }: TimelineControl): string =>
  sleep_start_dt ?? iso(addSeconds(parseIso(arrival_dt), stop_s));

/** Sleep and rest at the control itself, after the stop there. */
export function restsAt(control: TimelineControl): Pause[] {
  const { label: place, arrival_dt, depart_dt, distance_km: km, sleep_s, rests } = control;
  const waits = rests
    .filter(({ start }) => start >= arrival_dt)
    .map((rest) => ({ ...rest, km, label: sleepLabel(), isRest: true, place }));
  const sleep: Pause = {
    label: sleepLabel(),
    km,
    start: sleepStart(control),
    end: waits[0]?.start ?? depart_dt,
    length_s: sleep_s,
    isRest: true,
    place,
  };
  return sleep_s > 0 ? [sleep, ...waits] : waits;
}

/** All sleeps and rests, in order. */
export const restsOf = ({ controls }: RideTimeline): Pause[] =>
  controls.flatMap((control) => [
    ...pausesOnTheWay(control).filter(({ isRest }) => isRest),
    ...restsAt(control),
  ]);

/** Those that the rider planned for the control. */
export const stopsAt = ({ arrival_dt, stops = [] }: TimelineControl): Pause[] =>
  stops.filter(({ start }) => start >= arrival_dt).map(asPause);

/** What the rider does at the control, in this order: "stop 1h10 (Lunch)", "⏳ wait 0h20", "🌙 sleep 3h00 (23:34–02:34)". */
export function pausesAt(control: TimelineControl): string[] {
  const names = stopsAt(control).map(({ label }) => label);
  const told = names.length ? ` (${names.join(', ')})` : '';
  const { stop_s, wait_s = 0 } = control;
  const ownS = stop_s - wait_s;
  return [
    ...(ownS >= 60 ? [`${either('stop', 'pause')} ${fmtDur(ownS)}${told}`] : []),
    ...(wait_s >= 60 ? [`⏳ ${either('wait', 'attente')} ${fmtDur(wait_s)}`] : []),
    ...restsAt(control).map(restText),
  ];
}

const restText = (rest: Pause): string =>
  `🌙 ${rest.label.toLowerCase()} ${fmtDur(lengthS(rest))} (${clockOf(rest.start)}–${clockOf(rest.end)})`;

export const lengthS = ({ start, end, length_s }: Pause): number =>
  length_s ?? diffSeconds(parseIso(end), parseIso(start));
