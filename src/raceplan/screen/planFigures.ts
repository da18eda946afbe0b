import { weekdayOf } from '../../base/dates.ts';
import { written } from '../../base/figures.ts';
import { fmtDur } from '../engine/durationText.ts';
import { fields, parseIso, weekdayName } from '../engine/wallClock.ts';

/** "14:30" of an ISO text. */
export const clockOf = (isoText: string | null | undefined): string => isoText?.slice(11, 16) || '—';

/** "Sat 14:30" */
export const fmtClockDay = (isoText: string | null | undefined): string =>
  isoText ? `${weekdayOf(isoText.slice(0, 10))} ${clockOf(isoText)}` : '—';

/** "14:30", or "Sat 14:30" if that isn't the day of the other time. */
export const clockBeside = (isoText: string, other: string): string =>
  isoText.slice(0, 10) === other.slice(0, 10) ? clockOf(isoText) : fmtClockDay(isoText);

/** Saved plans keep "Sat 14:30" in English, because the reader's language may change later. */
const STORED_DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];

export const clockDayToStore = (isoText: string): string =>
  `${STORED_DAYS[fields(parseIso(isoText)).weekday]} ${clockOf(isoText)}`;

export const storedClockDay = (text: string | undefined): string =>
  text ? STORED_DAYS.reduce((shown, day, at) => shown.replace(day, weekdayName(at)), text) : '—';

/** "+45 min", "-1h 5m" */
export const signedDur = (seconds: number | null | undefined): string =>
  typeof seconds === 'number' && seconds >= 0 ? `+${fmtDur(seconds)}` : fmtDur(seconds);

export const kmText = (km: number): string => `km ${written(km)}`;
