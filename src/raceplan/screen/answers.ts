import { typedDay } from '../../base/dates.ts';
import { typedHours, typedMinutes, typedNumber, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { PauseAtKm } from '../engine/timelineOptions.ts';
import { minuteOfDay } from '../engine/wallClock.ts';
import { nextStart, startOn } from '../nextStart.ts';
import type { RacePlanUi } from '../racePlanUi.ts';

const USUAL_START_H = 6;

/** When a ride on that day starts, unless the rider says otherwise. */
export const usualStart = (startDate: string, nowMs: number): string =>
  startOn(typedDay(startDate), nowMs, USUAL_START_H);

/** The answers before the first question: the next possible start, and usual hours. */
export const freshAnswers = (nowMs: number, startDate = nextStart(nowMs, USUAL_START_H).day): RacePlanUi => ({
  gpx: '',
  gpxName: '',
  startDate,
  startTime: usualStart(startDate, nowMs),
  eventName: '',
  baseSpeed: '',
  calibratedProfile: null,
  stopTotal: '',
  stopTotalSuggested: false,
  sleep: '',
  fatigueOn: false,
  usualBed: '22:00',
  usualWake: '06:00',
  noRideOn: false,
  noRideFrom: '23:00',
  noRideTo: '03:30',
  controls: [],
  plannedStops: [],
  isWindIn: false,
  controlOverrides: {},
});

/** Stored answers, completed with those that an older version didn't ask for. */
export function storedAnswers(stored: Partial<RacePlanUi>, nowMs: number): RacePlanUi {
  const given = Object.entries(stored).filter(([, value]) => value !== null && value !== '');
  const fresh = freshAnswers(nowMs, stored.startDate || undefined);
  const answers: RacePlanUi = { ...fresh, ...Object.fromEntries(given) };
  return {
    ...answers,
    fatigueOn: answers.fatigueOn === true,
    noRideOn: answers.noRideOn === true,
    isWindIn: answers.isWindIn === true,
    controls: answers.controls.map((row) => ({ ...emptyControl, ...row })),
  };
}

export const emptyControl: RacePlanUi['controls'][number] = { label: '', km: '', hours: '', opens: '' };

/** The name of a control, or "Control 1" if it has none. `at` counts from 0. */
export const controlName = ({ label }: { label: string }, at: number): string =>
  label || either(`Control ${at + 1}`, `Contrôle ${at + 1}`);

const orNone = (value: number): number | null => (Number.isFinite(value) ? value : null);

/** The number that a text begins with; null for any other text. */
export const numberIn = (text: string): number | null => orNone(typedNumber(text));

/** 7.5 for "7.5", "7:30" and "7h30"; null for any other text. */
export const hoursIn = (text: string): number | null => orNone(typedHours(text));

/** 3.5 for "03:30", 7 for "7". */
export function hhmmToHours(text: string, otherwise: number): number {
  const minutes = minuteOfDay(text);
  return minutes === null ? otherwise : minutes / 60;
}

/** A planned stop as the engine needs it. Null while its place or its duration is missing. */
export function plannedStop({ label, km, min }: RacePlanUi['plannedStops'][number]): PauseAtKm | null {
  const [at, minutes] = [numberIn(km), wholeNumber(orNone(typedMinutes(min)) ?? 0)];
  return at !== null && minutes > 0 ? { km: at, duration_s: minutes * 60, label } : null;
}

export const plannedStops = (stops: readonly RacePlanUi['plannedStops'][number][]): PauseAtKm[] =>
  stops.map(plannedStop).filter((stop) => stop !== null);

/** Whether the rider has entered a speed. Without one, the plan uses a cautious speed. */
export const hasOwnSpeed = ({ baseSpeed, calibratedProfile }: RacePlanUi): boolean =>
  calibratedProfile !== null || (numberIn(baseSpeed) ?? 0) > 0;

/** The rider's name for this ride, or else the name of its file. */
export const titleOf = ({ eventName, gpxName }: RacePlanUi, otherwise: string): string =>
  eventName || gpxName.replace(/\.gpx$/i, '') || otherwise;

/** The name, with a number after it if it is taken: "Brevet 600 (2)". */
export function freeName(name: string, taken: readonly string[]): string {
  for (let number = 2, free = name; ; number++) {
    if (!taken.includes(free)) return free;
    free = `${name} (${number})`;
  }
}
