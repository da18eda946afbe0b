import { localDate } from '../../base/calendarDays.ts';
import { typedNumber } from '../../base/figures.ts';
import type { RacePlanUi } from '../racePlanUi.ts';

/** What a rider has answered before the first question: today's date, and usual hours. */
export const freshAnswers = (nowMs: number): RacePlanUi => ({
  gpx: '',
  gpxName: '',
  startDate: localDate(nowMs),
  startTime: '06:00',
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
  controlOverrides: {},
});

/** Stored answers, with what an older version didn't ask. */
export function storedAnswers(stored: Partial<RacePlanUi>, nowMs: number): RacePlanUi {
  const given = Object.entries(stored).filter(([, value]) => value !== null && value !== '');
  const answers: RacePlanUi = { ...freshAnswers(nowMs), ...Object.fromEntries(given) };
  return {
    ...answers,
    fatigueOn: answers.fatigueOn === true,
    noRideOn: answers.noRideOn === true,
    controls: answers.controls.map((row) => ({ ...emptyControl, ...row })),
  };
}

export const emptyControl: RacePlanUi['controls'][number] = { label: '', km: '', hours: '', opens: '' };

/** The number that a text begins with; none for any other text. */
export function numberIn(text: string): number | null {
  const value = typedNumber(text);
  return Number.isFinite(value) ? value : null;
}

/** Minutes into the day of "7:30" or "07:30". */
export function minuteOfDay(text: string): number | null {
  const [, hour, minute] = /^(\d{1,2}):(\d\d)$/.exec(text.trim()) ?? [];
  return Number(hour) < 24 && Number(minute) < 60 ? Number(hour) * 60 + Number(minute) : null;
}

/** 3.5 for "03:30", 7 for "7". */
export function hhmmToHours(text: string, otherwise: number): number {
  const clock = /^\d{1,2}$/.test(text.trim()) ? `${text.trim()}:00` : text;
  const minutes = minuteOfDay(clock);
  return minutes === null ? otherwise : minutes / 60;
}

/** Minutes of the planned stops that have a length. */
export const plannedMinutes = ({ plannedStops }: RacePlanUi): number =>
  plannedStops.reduce((sum, { min }) => sum + (numberIn(min) ?? 0), 0);

/** Whether the speed is the rider's own; without one, a cautious speed stands in. */
export const hasOwnSpeed = ({ baseSpeed, calibratedProfile }: RacePlanUi): boolean =>
  calibratedProfile !== null || (numberIn(baseSpeed) ?? 0) > 0;

export const titleOf = ({ eventName, gpxName }: RacePlanUi, otherwise: string): string =>
  eventName || gpxName || otherwise;

/** The name with the first number behind it that makes it a new one: "Brevet 600 (2)". */
export function freeName(name: string, taken: readonly string[]): string {
  for (let number = 2, free = name; ; number++) {
    if (!taken.includes(free)) return free;
    free = `${name} (${number})`;
  }
}
