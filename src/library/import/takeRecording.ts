import { phone } from '../../phone/phone.ts';
import { deleteActivityFiles, writeRecordingFiles } from '../files/activityFiles.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import { readTrackFile } from '../formats/trackFile.ts';
import { isSameOuting } from '../outings/arrange.ts';
import { tellsOf } from '../outings/deletedOutings.ts';
import { readTrack } from '../outings/readTracks.ts';
import { isVeryTime, type Recording, recordingOf, recordingOfFile, type Time } from '../outings/recording.ts';
import type { RecordingFiles } from '../outings/toldByTrack.ts';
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

export interface BroughtRecording {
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
  told?: ToldRow;
}

export type ToldRow = Omit<ActivityRow, 'id' | 'synced_at' | 'gpx_path'>;

/**
 * "more": completes one that the library had in part. "beside": another recording of its outing is listed. "known": the
 * library already has all of it.
 */
export type Taken = 'new' | 'more' | 'beside' | 'known' | 'deleted' | 'junk';

export const isNewInList = (taken?: Taken): boolean => taken === 'new' || taken === 'more';

export interface TakenRecording {
  taken: Taken;
  /** The activity's id; "" if there is none. */
  id: string;
}

export async function takeRecording(brought: BroughtRecording): Promise<TakenRecording> {
  const told = brought.summary ?? (await readTrack('extractGpxMetadata', brought.gpx));
  return inTurn()(async () => {
    const { path } = brought;
    const owner = path && (await ownerOf(path));
    if (owner) return { taken: 'known', id: owner };
    const result = await take(brought, told);
    // If the track is empty, the device's own file may still be good.
    const isRead = told.date || told.distanceM;
    if (path && isRead && !(await ownerOf(path))) await deleteActivityFiles(path);
    return result;
  });
}

async function take(brought: BroughtRecording, told: GpxMetadata): Promise<TakenRecording> {
  if (isJunkActivity(told.durationS, told.distanceM)) return { taken: 'junk', id: '' };
  const time = recordingOfFile(told);
  // Without a time, it is only known by its id.
  if (Number.isNaN(time.startMs)) {
    const namesake = await getActivity(brought.id);
    if (namesake && !namesake.gpx_path)
      await setActivityTrack(namesake.id, brought.path ?? (await writeRecordingFiles(namesake.id, brought)));
    if (namesake) return { taken: 'known', id: namesake.id };
    if (await isActivityDeleted(brought.id)) return { taken: 'deleted', id: '' };
  }
  const around = await getRecordingsAround(time);
  const meanwhile = around.filter((row) => isMeanwhile(recordingOf(row), time));
  const { whole, parts, awaiting } = await compare(brought, time, meanwhile);
  const others = meanwhile.filter((row) => !awaiting.includes(row));
  if (whole || (await isDeleted(brought, time, others, parts.length > 0))) {
    if (awaiting.length) await settleNow(time, around, { gone: awaiting.map(({ id }) => id) });
    return whole ? { taken: 'known', id: whole.id } : { taken: 'deleted', id: '' };
  }

  const word = wordOn(time, brought.told);
  const [first, ...doubles] = [...parts, ...awaiting];
  const id = first?.id ?? (await freeActivityId(brought.id));
  const row = {
    ...(first ? await grown(first, brought, told) : newRow(brought, told)),
    ...since(first, word),
    id,
    gpx_path: brought.path ?? (await writeRecordingFiles(id, brought)),
    uid: word?.uid ?? '',
    chosen_at: lastChoice([...parts, ...awaiting, word ?? {}]),
  };
  const [stored] = await settleNow(time, around, { rows: [row], gone: doubles.map((one) => one.id) });
  for (const part of parts) await deleteOwnFiles(part).catch(() => {});
  return { taken: stored?.beside ? 'beside' : first ? 'more' : 'new', id };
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
  brought: BroughtRecording,
  time: Recording,
  meanwhile: readonly ActivityRow[],
): Promise<Compared> {
  const found: Compared = { parts: [], awaiting: [] };
  for (const row of meanwhile) {
    const other = recordingOf(row);
    // Files that can't be read right now may contain anything.
    const files = await readFiles(row.gpx_path).catch(() => undefined);
    if (files === null) {
      const isAwaited = row.uid && row.uid === brought.told?.uid;
      if (isAwaited || (!other.isLogged && isVeryTime(other, time))) found.awaiting.push(row);
    } else if (files && !other.isLogged && !found.whole) {
      const held = await readTrack('wholeOf', files, await filesOf(brought));
      if (held === 'first') found.whole = row;
      if (held === 'second') found.parts.push(row);
    }
  }
  found.parts.sort((one, other) => one.synced_at - other.synced_at);
  return found;
}

async function filesOf({ gpx, fit, sml, path = '' }: BroughtRecording): Promise<RecordingFiles> {
  return (await readFiles(path)) ?? { gpx, fit, hasSml: Boolean(sml) };
}

/**
 * Whether the user has deleted this recording. If they deleted one of several recordings of an outing, others may still
 * come.
 */
async function isDeleted(
  brought: BroughtRecording,
  time: Recording,
  meanwhile: readonly ActivityRow[],
  isPartHere: boolean,
): Promise<boolean> {
  const texts = (await getDeletedOutings()).filter((text) => tellsOf(text, time));
  if (!texts.length) return false;
  const own = { ...time, track: await readTrack('toldByTrack', await filesOf(brought)) };
  const others = await Promise.all(meanwhile.map((row) => readOutline(row)));
  const isHere = isPartHere || others.some((other) => isSameOuting(other, own));
  return texts.some((text) => tellsOf(text, own, isHere));
}

/** Whether the library has lost everything from that time, though nobody deleted it. The device is then read again. */
export async function isLost({ startMs, endMs, distanceM }: Time & { distanceM: number }): Promise<boolean> {
  if (isJunkActivity((endMs - startMs) / 1000, distanceM)) return false;
  const time = { startMs, endMs, isLogged: false };
  const isThere = (await getRecordingsAround(time)).some((row) => isMeanwhile(recordingOf(row), time));
  return !isThere && !(await getDeletedOutings()).some((text) => tellsOf(text, time));
}

const isMeanwhile = (one: Time, other: Time): boolean =>
  one.startMs <= other.endMs && one.endMs >= other.startMs;

const newRow = ({ id, sport, ascentM }: BroughtRecording, told: GpxMetadata): ActivityRow => ({
  id,
  synced_at: phone().clock.now(),
  gpx_path: '',
  date: told.date || startNamedBy(id),
  duration_s: told.durationS,
  distance_m: told.distanceM,
  d_plus: ascentM ?? told.dPlus,
  activity_type: canonicalSportName(sport || told.activityType) || UNSPECIFIED,
  device: '',
  // If the date is unknown, any other source knows more.
  updated_at: told.date ? phone().clock.now() : 0,
  energy_kcal: Math.round(told.energyKcal),
  end_ms: told.endMs,
});

/** The local start time in an id. Only tracks from a training log lack their times, and its ids give the local time. */
const startNamedBy = (id: string): string =>
  /^\d{8}T\d{6}/.test(id) ? id.replace(/^(....)(..)(..)T(..)(..)(..).*$/, '$1-$2-$3T$4:$5:$6') : '';

/**
 * The row of a recording that now has more data. Values that differ from the old file came from the user or a better
 * source, and are kept.
 */
async function grown(part: ActivityRow, brought: BroughtRecording, told: GpxMetadata): Promise<ActivityRow> {
  const row = newRow(brought, told);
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
function wordOn(time: Recording, told?: ToldRow): Partial<ToldRow> | undefined {
  if (!told || isVeryTime(recordingOf(told), time)) return told;
  const { uid, updated_at, activity_type, chosen_at } = told;
  return { uid, updated_at, activity_type, chosen_at };
}

/** Another phone's values, if they are newer than those here. */
const since = (row: ActivityRow | undefined, word?: Partial<ToldRow>): Partial<ToldRow> =>
  word && (word.updated_at ?? 0) >= (row?.updated_at ?? 0) ? word : {};
