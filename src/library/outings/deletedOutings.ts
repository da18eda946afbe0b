import { haversineM } from '../../base/geodesy.ts';
import { APART_M, lastPlaceAt } from './arrange.ts';
import { hasSameTimes, lengthOf, type Recording, sharedMs } from './recording.ts';
import { recordingsByDay } from './recordingsByDay.ts';

/**
 * The text that stands for a deleted outing, with its start, end and metres:
 * "2024-05-01T07:30:10.000Z/2024-05-01T08:32:15.000Z/12040/47.37012,8.54201". It keeps the outing from being added
 * again by any source, and is sent to the user's other phones. The last part is the position halfway through, which
 * older versions of the app ignore. A "~" in front means that the recording came from a training log. A "=" before
 * everything means that only this recording was deleted, and another one of the same outing was kept.
 */
export function outingText({ startMs, endMs, isLogged, distanceM, track }: Recording): string | null {
  if (!Number.isFinite(startMs + endMs)) return null;
  const times = [startMs, endMs].map((ms) => new Date(ms).toISOString());
  const place = track && lastPlaceAt(track, (startMs + endMs) / 2);
  const where = place && `${place.lat.toFixed(5)},${place.lon.toFixed(5)}`;
  return `${isLogged ? '~' : ''}${[...times, Math.round(distanceM) || (where && '0'), where].filter(Boolean).join('/')}`;
}

type Deleted = Pick<Recording, 'startMs' | 'endMs' | 'isLogged' | 'track'> & { distanceM?: number };

/** Null for any other text. */
export function readOutingText(text: string): Deleted | null {
  const [start = '', end = '', metres] = text.replace(/^=?~?/, '').split('/');
  const [startMs, endMs] = [Date.parse(start), Date.parse(end)];
  if (Number.isNaN(startMs + endMs)) return null;
  return { startMs, endMs, isLogged: /^=?~/.test(text), distanceM: Number(metres) || 0 };
}

const HALF_A_MINUTE_MS = 30_000;

/**
 * Reads a deletion from an older version on another phone, which gives only the minute of the start:
 * "|2024-05-01T07:30".
 */
export function readMinute(text: string): Deleted | null {
  const minute = /^\|(\d{4}-\d\d-\d\dT\d\d:\d\d)$/.exec(text)?.[1];
  const startMs = minute ? Date.parse(`${minute}Z`) + HALF_A_MINUTE_MS : Number.NaN;
  return startMs ? { startMs, endMs: startMs, isLogged: false } : null;
}

export const readDeletion = (text: string): Deleted | null => readOutingText(text) ?? readMinute(text);

/** Two devices on one outing may differ by this much. */
const EDGE_MS = 300_000;
/** A training log's copy may be cut, and may lack the pauses. */
const MOST_OF_COPY = 2 / 3;

const SAME_START_MS = 1000;
const SAME_END_MS = 10_000;

/**
 * Whether only the first part of a recording was deleted, because the device had given no more yet. The whole recording
 * is longer, and still wanted.
 */
const isPartOf = (deleted: Deleted, { startMs, endMs, distanceM = 0 }: Deleted): boolean =>
  Math.abs(deleted.startMs - startMs) < SAME_START_MS &&
  endMs - deleted.endMs > SAME_END_MS &&
  Math.round(distanceM) > (deleted.distanceM ?? 0);

/**
 * Whether a deletion is about this recording: it covers the same time at the same place. If only a part was deleted,
 * the whole recording doesn't count as deleted. `isExact`: the library has another recording of the outing, so only
 * the very recording that was deleted counts.
 */
export function isDeletionOf(deletion: string, recording: Deleted, isExact = false): boolean {
  const { isLogged, track, distanceM } = recording;
  const minute = readMinute(deletion);
  if (minute) return Math.abs(minute.startMs - recording.startMs) <= HALF_A_MINUTE_MS;
  const deleted = readOutingText(deletion);
  const isOnlyThisOne = deletion.startsWith('=');
  if (!deleted) return false;
  // Two devices may have been switched on and off together, so the distance has to match too.
  if (isOnlyThisOne && distanceM !== undefined && Math.round(distanceM) !== deleted.distanceM) return false;
  const bothMs = sharedMs(recording, deleted);
  const longerMs = Math.max(lengthOf(recording), lengthOf(deleted));
  const isSameTime =
    isExact || isOnlyThisOne
      ? hasSameTimes(recording, deleted)
      : isLogged || deleted.isLogged
        ? bothMs > (isLogged ? lengthOf(recording) : longerMs) * MOST_OF_COPY
        : bothMs > 0 &&
          longerMs - bothMs <= Math.max(EDGE_MS, longerMs / 10) &&
          !isPartOf(deleted, recording);
  if (!isSameTime) return false;
  const [latitude, longitude] = (deletion.split('/')[3] ?? '').split(',').map(Number);
  const place = track && lastPlaceAt(track, (deleted.startMs + deleted.endMs) / 2);
  return (
    !place || longitude === undefined || haversineM(latitude!, longitude, place.lat, place.lon) <= APART_M
  );
}

/**
 * Returns a function that says whether the user has deleted a recording's outing. It is quick for many recordings,
 * because it doesn't compare tracks.
 */
export function deletionReader(deletions: Iterable<string>): (recording: Recording) => boolean {
  const outings = recordingsByDay(
    [...deletions].flatMap((text) => {
      const outing = readDeletion(text);
      return outing ? { ...outing, text } : [];
    }),
  );
  return (recording) => [...outings.near(recording)].some(({ text }) => isDeletionOf(text, recording));
}
