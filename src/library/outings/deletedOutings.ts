import { haversineM } from '../../base/geodesy.ts';
import { APART_M, placeBy } from './arrange.ts';
import { isVeryTime, lengthOf, type Recording, sharedMs } from './recording.ts';
import { recordingsByDay } from './recordingsByDay.ts';

/**
 * What the user deletes is remembered by the time that it covered and its metres, so that it stays away whoever tells of
 * it again, and told to their other phones in the same words:
 * "2024-05-01T07:30:10.000Z/2024-05-01T08:32:15.000Z/12040/47.37012,8.54201", with a "~" in front if a training log told it.
 * Last stands the place in the middle of the time, which older versions of the app pass over. With a "=" in front of all,
 * this very recording was deleted, while another one of its outing was kept.
 */
export function outingText({ startMs, endMs, isLogged, distanceM, track }: Recording): string | null {
  if (!Number.isFinite(startMs + endMs)) return null;
  const times = [startMs, endMs].map((ms) => new Date(ms).toISOString());
  const place = track && placeBy(track, (startMs + endMs) / 2);
  const where = place && `${place.lat.toFixed(5)},${place.lon.toFixed(5)}`;
  return `${isLogged ? '~' : ''}${[...times, Math.round(distanceM) || (where && '0'), where].filter(Boolean).join('/')}`;
}

type Deleted = Pick<Recording, 'startMs' | 'endMs' | 'isLogged' | 'track'> & { distanceM?: number };

/** None for any other text. */
export function readOutingText(text: string): Deleted | null {
  const [start = '', end = '', metres] = text.replace(/^=?~?/, '').split('/');
  const [startMs, endMs] = [Date.parse(start), Date.parse(end)];
  if (Number.isNaN(startMs + endMs)) return null;
  return { startMs, endMs, isLogged: /^=?~/.test(text), distanceM: Number(metres) || 0 };
}

const HALF_A_MINUTE_MS = 30_000;

/** Of what an older version of the app deleted elsewhere, only the minute of the start is told: "|2024-05-01T07:30". */
export function readMinute(text: string): Deleted | null {
  const minute = /^\|(\d{4}-\d\d-\d\dT\d\d:\d\d)$/.exec(text)?.[1];
  const startMs = minute ? Date.parse(`${minute}Z`) + HALF_A_MINUTE_MS : Number.NaN;
  return startMs ? { startMs, endMs: startMs, isLogged: false } : null;
}

export const readDeletion = (text: string): Deleted | null => readOutingText(text) ?? readMinute(text);

/** By so much, two devices that were out together may differ. */
const EDGE_MS = 300_000;
/** What a training log tells may be cut, and may lack the pauses. */
const MOST_OF_COPY = 2 / 3;

const SAME_START_MS = 1000;
const SAME_END_MS = 10_000;

/** Where a device had given only a part, and that was deleted, the whole is still wanted: it leads farther. */
const isPartOf = (deleted: Deleted, { startMs, endMs, distanceM = 0 }: Deleted): boolean =>
  Math.abs(deleted.startMs - startMs) < SAME_START_MS &&
  endMs - deleted.endMs > SAME_END_MS &&
  Math.round(distanceM) > (deleted.distanceM ?? 0);

/**
 * Whether a recording is of the outing that the text of a deletion tells: it covers the same time, at the same place. The
 * whole of a part that was deleted isn't. `isVeryOne`: while the library has something of its outing, only the recording
 * itself that was deleted stays away.
 */
export function tellsOf(deletion: string, recording: Deleted, isVeryOne = false): boolean {
  const { isLogged, track, distanceM } = recording;
  const minute = readMinute(deletion);
  if (minute) return Math.abs(minute.startMs - recording.startMs) <= HALF_A_MINUTE_MS;
  const deleted = readOutingText(deletion);
  const isOneAlone = deletion.startsWith('=');
  if (!deleted) return false;
  // Two devices may have been switched on and off together.
  if (isOneAlone && distanceM !== undefined && Math.round(distanceM) !== deleted.distanceM) return false;
  const bothMs = sharedMs(recording, deleted);
  const longerMs = Math.max(lengthOf(recording), lengthOf(deleted));
  const isSameTime =
    isVeryOne || isOneAlone
      ? isVeryTime(recording, deleted)
      : isLogged || deleted.isLogged
        ? bothMs > (isLogged ? lengthOf(recording) : longerMs) * MOST_OF_COPY
        : bothMs > 0 &&
          longerMs - bothMs <= Math.max(EDGE_MS, longerMs / 10) &&
          !isPartOf(deleted, recording);
  if (!isSameTime) return false;
  const [latitude, longitude] = (deletion.split('/')[3] ?? '').split(',').map(Number);
  const place = track && placeBy(track, (deleted.startMs + deleted.endMs) / 2);
  return (
    !place || longitude === undefined || haversineM(latitude!, longitude, place.lat, place.lon) <= APART_M
  );
}

/** Answers for many recordings, whose tracks aren't compared, whether the user has deleted their outing. */
export function deletionReader(deletions: Iterable<string>): (recording: Recording) => boolean {
  const outings = recordingsByDay(
    [...deletions].flatMap((text) => {
      const outing = readDeletion(text);
      return outing ? { ...outing, text } : [];
    }),
  );
  return (recording) => [...outings.near(recording)].some(({ text }) => tellsOf(text, recording));
}
