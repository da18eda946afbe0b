import { phone } from '../../phone/phone.ts';
import { deleteActivityFiles, writeRecordingFiles } from '../files/activityFiles.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import { readTrackFile } from '../formats/trackFile.ts';
import { isDeletionOf } from '../outings/deletedOutings.ts';
import { readTrack } from '../outings/readTracks.ts';
import {
  hasSameTimes,
  type Recording,
  recordingOf,
  recordingOfFile,
  type Time,
} from '../outings/recording.ts';
import { isSameOuting } from '../outings/sameOuting.ts';
import type { RecordingFiles } from '../outings/trackComparison.ts';
import { deleteOwnFiles, ownerOf } from '../outings/unusedFiles.ts';
import { canonicalSportName, isSpecified, UNSPECIFIED } from '../sports/sportNames.ts';
import { type ActivityRow, freeActivityId, getActivity, setActivityTrack } from '../store/activityStore.ts';
import { isJunkActivity } from '../store/junk.ts';
import { getDeletedOutings, isActivityDeleted } from './deletedActivities.ts';
import { readFiles } from './recordingFiles.ts';
import { getRecordingsAround, inTurn, lastChoice, readOutline, settleNow } from './settle.ts';

/**
 * Every recording enters the library here, whatever source it comes from. The library keeps every recording, lists each
 * outing once (`outings/arrange.ts`), and drops only what another recording contains completely.
 *
 * New files are written under a free name first. One transaction points the row at them, and the old files are deleted
 * last. If the app is closed in between, the list later passes tracks without a row through here again.
 */

export interface IncomingRecording {
  /** The source's id for the recording. The activity gets the same one if it is free. */
  id: string;
  /** The text of the activity's track file. */
  gpx: string;
  /** The track's summary, if it has been read already. */
  summary?: GpxMetadata;
  /** The device's own file. */
  fit?: Uint8Array | null;
  sml?: Uint8Array | null;
  /** Given if the device knows them better than the track. */
  sport?: string;
  ascentM?: number | null;
  /** The path of the track, if the files are already in the library's folder. */
  path?: string;
  /** What another phone has sent about this very recording. A row with its `uid` waits for this track. */
  reported?: ReportedRow;
}

export type ReportedRow = Omit<ActivityRow, 'id' | 'synced_at' | 'gpx_path'>;

/**
 * "more": completes one that the library had in part. "beside": another recording of its outing is listed. "known": the
 * library already has all of it.
 */
export type AddOutcome = 'new' | 'more' | 'beside' | 'known' | 'deleted' | 'junk';

export const isNewInList = (outcome?: AddOutcome): boolean => outcome === 'new' || outcome === 'more';

export interface AddedRecording {
  outcome: AddOutcome;
  /** The activity's id; "" if there is none. */
  id: string;
}

export async function addRecording(incoming: IncomingRecording): Promise<AddedRecording> {
  const summary = incoming.summary ?? (await readTrack('extractGpxMetadata', incoming.gpx));
  return inTurn()(async () => {
    const { path } = incoming;
    const owner = path && (await ownerOf(path));
    if (owner) return { outcome: 'known', id: owner };
    const result = await add(incoming, summary);
    // If the track is empty, the device's own file may still be good.
    const isRead = summary.date || summary.distanceM;
    if (path && isRead && !(await ownerOf(path))) await deleteActivityFiles(path);
    return result;
  });
}

async function add(incoming: IncomingRecording, summary: GpxMetadata): Promise<AddedRecording> {
  if (isJunkActivity(summary.durationS, summary.distanceM)) return { outcome: 'junk', id: '' };
  const time = recordingOfFile(summary);
  // Without a time, it is only known by its id.
  if (Number.isNaN(time.startMs)) {
    const namesake = await getActivity(incoming.id);
    if (namesake && !namesake.gpx_path)
      await setActivityTrack(
        namesake.id,
        incoming.path ?? (await writeRecordingFiles(namesake.id, incoming)),
      );
    if (namesake) return { outcome: 'known', id: namesake.id };
    if (await isActivityDeleted(incoming.id)) return { outcome: 'deleted', id: '' };
  }
  const around = await getRecordingsAround(time);
  const overlapping = around.filter((row) => overlaps(recordingOf(row), time));
  const { whole, parts, awaiting } = await compare(incoming, time, overlapping);
  const others = overlapping.filter((row) => !awaiting.includes(row));
  if (whole || (await isDeleted(incoming, time, others, parts.length > 0))) {
    if (awaiting.length) await settleNow(time, around, { gone: awaiting.map(({ id }) => id) });
    return whole ? { outcome: 'known', id: whole.id } : { outcome: 'deleted', id: '' };
  }

  const reported = fittingValues(time, incoming.reported);
  const [first, ...doubles] = [...parts, ...awaiting];
  const id = first?.id ?? (await freeActivityId(incoming.id));
  const row = {
    ...(first ? await grownRow(first, incoming, summary) : newRow(incoming, summary)),
    ...ifNewer(first, reported),
    id,
    gpx_path: incoming.path ?? (await writeRecordingFiles(id, incoming)),
    uid: reported?.uid ?? '',
    chosen_at: lastChoice([...parts, ...awaiting, reported ?? {}]),
  };
  const [stored] = await settleNow(time, around, { rows: [row], gone: doubles.map((one) => one.id) });
  for (const part of parts) await deleteOwnFiles(part).catch(() => {});
  return { outcome: stored?.beside ? 'beside' : first ? 'more' : 'new', id };
}

interface Compared {
  /** Contains all of the new recording. */
  whole?: ActivityRow;
  /** The recordings that the new one contains completely. */
  parts: ActivityRow[];
  /** The same recording, still without its track. */
  awaiting: ActivityRow[];
}

async function compare(
  incoming: IncomingRecording,
  time: Recording,
  overlapping: readonly ActivityRow[],
): Promise<Compared> {
  const found: Compared = { parts: [], awaiting: [] };
  for (const row of overlapping) {
    const other = recordingOf(row);
    // Files that can't be read right now may contain anything.
    const files = await readFiles(row.gpx_path).catch(() => undefined);
    if (files === null) {
      const isAwaited = row.uid && row.uid === incoming.reported?.uid;
      if (isAwaited || (!other.isLogged && hasSameTimes(other, time))) found.awaiting.push(row);
    } else if (files && !other.isLogged && !found.whole) {
      const held = await readTrack('findWhole', files, await filesOf(incoming));
      if (held === 'first') found.whole = row;
      if (held === 'second') found.parts.push(row);
    }
  }
  found.parts.sort((one, other) => one.synced_at - other.synced_at);
  return found;
}

async function filesOf({ gpx, fit, sml, path = '' }: IncomingRecording): Promise<RecordingFiles> {
  return (await readFiles(path)) ?? { gpx, fit, hasSml: Boolean(sml) };
}

/**
 * Whether the user has deleted this recording. If they deleted one of several recordings of an outing, others may still
 * come.
 */
async function isDeleted(
  incoming: IncomingRecording,
  time: Recording,
  overlapping: readonly ActivityRow[],
  isPartHere: boolean,
): Promise<boolean> {
  const texts = (await getDeletedOutings()).filter((text) => isDeletionOf(text, time));
  if (!texts.length) return false;
  const own = { ...time, track: await readTrack('trackByMinute', await filesOf(incoming)) };
  const others = await Promise.all(overlapping.map((row) => readOutline(row)));
  const isHere = isPartHere || others.some((other) => isSameOuting(other, own));
  return texts.some((text) => isDeletionOf(text, own, isHere));
}

/** Whether the library has lost everything from that time, though nobody deleted it. The device is then read again. */
export async function isLost({ startMs, endMs, distanceM }: Time & { distanceM: number }): Promise<boolean> {
  if (isJunkActivity((endMs - startMs) / 1000, distanceM)) return false;
  const time = { startMs, endMs, isLogged: false };
  const isThere = (await getRecordingsAround(time)).some((row) => overlaps(recordingOf(row), time));
  return !isThere && !(await getDeletedOutings()).some((text) => isDeletionOf(text, time));
}

const overlaps = (one: Time, other: Time): boolean =>
  one.startMs <= other.endMs && one.endMs >= other.startMs;

const newRow = ({ id, sport, ascentM }: IncomingRecording, summary: GpxMetadata): ActivityRow => ({
  id,
  synced_at: phone().clock.now(),
  gpx_path: '',
  date: summary.date || startNamedBy(id),
  duration_s: summary.durationS,
  distance_m: summary.distanceM,
  d_plus: ascentM ?? summary.dPlus,
  activity_type: canonicalSportName(sport || summary.activityType) || UNSPECIFIED,
  device: '',
  // If the date is unknown, any other source knows more.
  updated_at: summary.date ? phone().clock.now() : 0,
  energy_kcal: Math.round(summary.energyKcal),
  end_ms: summary.endMs,
});

/** The local start time in an id. Only tracks from a training log lack their times, and its ids give the local time. */
const startNamedBy = (id: string): string =>
  /^\d{8}T\d{6}/.test(id) ? id.replace(/^(....)(..)(..)T(..)(..)(..).*$/, '$1-$2-$3T$4:$5:$6') : '';

/**
 * The row of a recording that now has more data. Values that differ from the old file came from the user or a better
 * source, and are kept.
 */
async function grownRow(
  part: ActivityRow,
  incoming: IncomingRecording,
  summary: GpxMetadata,
): Promise<ActivityRow> {
  const row = newRow(incoming, summary);
  const before = part.gpx_path && (await readTrackFile(part.gpx_path).catch(() => ''));
  const own = before ? await readTrack('extractGpxMetadata', before) : null;
  const isOwnSport =
    isSpecified(part.activity_type) && part.activity_type !== canonicalSportName(own?.activityType);
  const isOwnEnergy = part.energy_kcal > 0 && part.energy_kcal !== Math.round(own?.energyKcal ?? 0);
  return {
    ...row,
    // This is the version of everything that is read from its files.
    synced_at: Math.max(row.synced_at, part.synced_at + 1),
    updated_at: Math.max(row.updated_at, part.updated_at + 1),
    device: part.device,
    activity_type: isOwnSport || !isSpecified(row.activity_type) ? part.activity_type : row.activity_type,
    energy_kcal: isOwnEnergy ? part.energy_kcal : row.energy_kcal || part.energy_kcal,
  };
}

/**
 * Which of another phone's values fit this recording. Older versions of the app may have described one recording, and
 * sent the track of another one under its name.
 */
function fittingValues(time: Recording, reported?: ReportedRow): Partial<ReportedRow> | undefined {
  if (!reported || hasSameTimes(recordingOf(reported), time)) return reported;
  const { uid, updated_at, activity_type, chosen_at } = reported;
  return { uid, updated_at, activity_type, chosen_at };
}

/** Another phone's values, if they are newer than those here. An older version of the app may not know the sport. */
function ifNewer(row: ActivityRow | undefined, reported?: Partial<ReportedRow>): Partial<ReportedRow> {
  if (!reported || (reported.updated_at ?? 0) < (row?.updated_at ?? 0)) return {};
  const { activity_type = '', ...others } = reported;
  return isSpecified(activity_type) ? reported : others;
}
