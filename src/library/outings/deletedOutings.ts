import { recordingsByDay } from './recordingsByDay.ts';
import type { Recording } from './sameOuting.ts';

/**
 * What the user deletes is remembered by the time that it covered and its metres, so that it stays away whoever tells of
 * it again, and told to their other phones in the same words: "2024-05-01T07:30:10.000Z/2024-05-01T08:32:15.000Z/12040",
 * with a "~" in front if a training log told it.
 */
export function outingText({ startMs, endMs, isLogged, distanceM }: Recording): string | null {
  if (!Number.isFinite(startMs + endMs)) return null;
  const times = [startMs, endMs].map((ms) => new Date(ms).toISOString());
  return `${isLogged ? '~' : ''}${[...times, Math.round(distanceM)].filter(Boolean).join('/')}`;
}

const unknown = { day: '', sport: '', distanceM: Number.NaN, isGuessed: false };

/** None for any other text. */
export function readOutingText(text: string): Recording | null {
  const [start = '', end, metres] = text.replace(/^~/, '').split('/');
  if (!end) return null;
  const [startMs, endMs] = [Date.parse(start), Date.parse(end)];
  return Number.isNaN(startMs + endMs)
    ? null
    : { ...unknown, startMs, endMs, isLogged: text.startsWith('~'), distanceM: Number(metres) };
}

const HALF_A_MINUTE_MS = 30_000;

/** Of what an older version of the app deleted elsewhere, only the minute of the start is told: "|2024-05-01T07:30". */
export function readMinute(text: string): Recording | null {
  const minute = /^\|(\d{4}-\d\d-\d\dT\d\d:\d\d)$/.exec(text)?.[1];
  const startMs = minute ? Date.parse(`${minute}Z`) + HALF_A_MINUTE_MS : Number.NaN;
  return startMs ? { ...unknown, startMs, endMs: startMs, isLogged: false } : null;
}

export const deletedOutings = (texts: Iterable<string>) =>
  recordingsByDay([...texts].flatMap((text) => readOutingText(text) ?? readMinute(text) ?? []));
