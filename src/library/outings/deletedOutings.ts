import { haversineM, type Place } from '../../base/geodesy.ts';
import {
  hasSameTimes,
  lengthOf,
  type Recording,
  SWITCHED_APART_MS,
  sharedMs,
  type Time,
} from './recording.ts';
import { recordingsByDay } from './recordingsByDay.ts';
import { APART_M, lastPlaceAt } from './whereabouts.ts';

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

type Outing = Pick<Recording, 'startMs' | 'endMs' | 'isLogged' | 'track'> & { distanceM?: number };

interface DeletedOuting extends Outing {
  distanceM: number;
  /** Halfway through; missing in deletions from older versions, and without a track. */
  place?: Place;
  /** Another recording of the outing was kept. */
  isOneOfSeveral: boolean;
}

/** Null for any other text. */
export function readOutingText(text: string): DeletedOuting | null {
  const [start = '', end = '', metres, where] = text.replace(/^=?~?/, '').split('/');
  const [startMs, endMs] = [Date.parse(start), Date.parse(end)];
  if (Number.isNaN(startMs + endMs)) return null;
  const [lat = 0, lon] = where?.split(',').map(Number) ?? [];
  return {
    startMs,
    endMs,
    isLogged: /^=?~/.test(text),
    distanceM: Number(metres) || 0,
    place: lon === undefined ? undefined : { lat, lon },
    isOneOfSeveral: text.startsWith('='),
  };
}

const HALF_A_MINUTE_MS = 30_000;

/**
 * Reads a deletion from an older version on another phone, which gives only the minute of the start:
 * "|2024-05-01T07:30".
 */
export function readMinute(text: string): Outing | null {
  const minute = /^\|(\d{4}-\d\d-\d\dT\d\d:\d\d)$/.exec(text)?.[1];
  const startMs = minute ? Date.parse(`${minute}Z`) + HALF_A_MINUTE_MS : Number.NaN;
  return startMs ? { startMs, endMs: startMs, isLogged: false } : null;
}

export const readDeletion = (text: string): Outing | null => readOutingText(text) ?? readMinute(text);

const SAME_START_MS = 1000;
const SAME_END_MS = 10_000;

const startsWith = (deleted: Time, { startMs }: Time): boolean =>
  Math.abs(deleted.startMs - startMs) < SAME_START_MS;

/** Whether the whole recording was deleted, not only the first part, which may be all that the device had given so far. */
export const coversWhole = (deleted: Time, recording: Time): boolean =>
  startsWith(deleted, recording) && recording.endMs - deleted.endMs <= SAME_END_MS;

/** If only a part was deleted, the whole recording is longer, and still wanted. */
const isPartOf = (deleted: DeletedOuting, recording: Outing): boolean =>
  startsWith(deleted, recording) &&
  !coversWhole(deleted, recording) &&
  Math.round(recording.distanceM ?? 0) > deleted.distanceM;

/** A training log's copy may be cut, and may lack the pauses. */
const MOST_OF_COPY = 2 / 3;

function coversSameTime(deleted: DeletedOuting, recording: Outing): boolean {
  const bothMs = sharedMs(recording, deleted);
  const longerMs = Math.max(lengthOf(recording), lengthOf(deleted));
  if (recording.isLogged) return bothMs > lengthOf(recording) * MOST_OF_COPY;
  if (deleted.isLogged) return bothMs > longerMs * MOST_OF_COPY;
  const mostApartMs = Math.max(SWITCHED_APART_MS, longerMs / 10);
  return bothMs > 0 && longerMs - bothMs <= mostApartMs && !isPartOf(deleted, recording);
}

/**
 * Whether a deletion is about this recording: it covers the same time at the same place. If only a part was deleted,
 * the whole recording doesn't count as deleted. `isExact`: the library has another recording of the outing, so only
 * the very recording that was deleted counts.
 */
export function isDeletionOf(deletion: string, recording: Outing, isExact = false): boolean {
  const minute = readMinute(deletion);
  if (minute) return Math.abs(minute.startMs - recording.startMs) <= HALF_A_MINUTE_MS;
  const deleted = readOutingText(deletion);
  if (!deleted) return false;
  const { place, isOneOfSeveral } = deleted;
  const { track, distanceM = deleted.distanceM } = recording;
  // Two devices may have been switched on and off together, so the distance has to match too.
  if (isOneOfSeveral && Math.round(distanceM) !== deleted.distanceM) return false;
  const isSameTime = isExact || isOneOfSeveral ? hasSameTimes : coversSameTime;
  if (!isSameTime(deleted, recording)) return false;
  if (!place || !track) return true;
  const own = lastPlaceAt(track, (deleted.startMs + deleted.endMs) / 2);
  return haversineM(place.lat, place.lon, own.lat, own.lon) <= APART_M;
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
