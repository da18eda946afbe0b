import { twoDigits, wholeNumber } from '../../base/figures.ts';

/** How the planner writes times and durations; the roadbook writes them in English. */
export type Language = (english: string, french: string) => string;
export const english: Language = (text) => text;

/** "1h05"; what is left of a minute is dropped. */
export function fmtDur(seconds: number | null | undefined): string {
  if (typeof seconds !== 'number') return '—';
  const minutes = Math.floor(Math.abs(seconds) / 60);
  return `${seconds < 0 ? '-' : ''}${Math.floor(minutes / 60)}h${twoDigits(minutes % 60)}`;
}

/** "14:30" of an ISO text. */
export const clockOf = (isoText: string | null | undefined): string => isoText?.slice(11, 16) || '—';

const WEEKDAYS = [
  ['Sun', 'dim.'],
  ['Mon', 'lun.'],
  ['Tue', 'mar.'],
  ['Wed', 'mer.'],
  ['Thu', 'jeu.'],
  ['Fri', 'ven.'],
  ['Sat', 'sam.'],
] as const;

export function weekdayOf(isoText: string, say: Language): string {
  const day = new Date(`${isoText.slice(0, 10)}T00:00:00Z`).getUTCDay();
  const [name, nom] = WEEKDAYS[day] ?? ['', ''];
  return say(name, nom);
}

/** "Sat 14:30" */
export const fmtClockDay = (isoText: string | null | undefined, say: Language): string =>
  isoText ? `${weekdayOf(isoText, say)} ${clockOf(isoText)}` : '—';

/** A stored "Sat 14:30" in the reader's language. */
export const storedClockDay = (text: string | undefined, say: Language): string =>
  text ? WEEKDAYS.reduce((shown, [day, jour]) => shown.replace(day, say(day, jour)), text) : '—';

/** "+0h45", "-1h05" */
export const signedDur = (seconds: number | null | undefined): string =>
  typeof seconds === 'number' && seconds >= 0 ? `+${fmtDur(seconds)}` : fmtDur(seconds);

export const kmText = (km: number): string => `km ${wholeNumber(km)}`;
