import { dropImportedTwins } from '../../library/import/importedTwins.ts';
import { deletedOutings } from '../../library/outings/deletedOutings.ts';
import { fullerFirst } from '../../library/outings/fullerRecording.ts';
import { recordingsByDay } from '../../library/outings/recordingsByDay.ts';
import { recordingOf } from '../../library/outings/sameOuting.ts';
import { canonicalSportName } from '../../library/sports/sportNames.ts';
import {
  type ActivityRow,
  getAllActivities,
  markActivitiesSynced,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import { hasZone } from '../../library/store/activityUid.ts';
import { getDeletedIds, getDeletedOutings, idOnServer } from '../../library/store/deletedActivities.ts';
import { type Answer, numberOr0 } from '../../phone/answers.ts';
import { fits, tracks } from './activityFileSync.ts';
import { readRecord, type ToldRecording } from './activityRecord.ts';
import { readClaims } from './claimedNames.ts';
import { named, takenNames } from './sharedNames.ts';

/** A recording that came from the server, under its name there. */
type Copy = Pick<ToldRecording, 'uid' | 'content'>;

async function readLibrary() {
  const [rows, ids, outings] = await Promise.all([getAllActivities(), getDeletedIds(), getDeletedOutings()]);
  const deletedIds = new Set(ids);
  const deleted = deletedOutings(outings);
  const shared = await named(rows);
  const taken = await takenNames.get();
  const [hasTrack, hasDeviceFile] = [await tracks.reader(), await fits.reader()];
  const byId = new Map(rows.map((row) => [row.id, row]));
  const byUid = new Map(shared.map(({ row, uid }) => [uid, row]));
  const recordings = recordingsByDay(rows.map(withRecording));
  /** By the activity's id. What isn't among them is this phone's own. */
  const copies = new Map<string, Copy>();
  for (const { row, uid } of shared) {
    if (!(row.id in taken)) continue;
    const files = { hasTrack: hasTrack(row), hasDeviceFile: hasDeviceFile(row) };
    copies.set(row.id, { uid, content: { ...recordingOf(row), ...files } });
  }
  return {
    byId,
    byUid,
    recordings,
    copies,
    add({ uid, row, content }: ToldRecording) {
      byId.set(row.id, row);
      byUid.set(uid, row);
      recordings.add(withRecording(row));
      copies.set(row.id, { uid, content });
    },
    isDeleted: (row: ActivityRow) =>
      deletedIds.has(row.id) ||
      deletedIds.has(idOnServer(row)) ||
      deleted.find(recordingOf(row)) !== undefined,
  };
}

type Library = Awaited<ReturnType<typeof readLibrary>>;

const withRecording = (row: ActivityRow) => ({ ...recordingOf(row), id: row.id });

/** A fuller recording, to take the place of a copy with all that belongs to it. */
export interface Replacement extends ToldRecording {
  local: ActivityRow;
}

interface Taken {
  /** Ids of the activities written. */
  ids: readonly string[];
  /** Uids, by the ids of their activities, of which the server has a track and this phone none. */
  wantedTracks: Readonly<Record<string, string>>;
  /** The same of the files that devices gave, whether this phone has them or not; "" where the server has none. */
  fits: Readonly<Record<string, string>>;
  replacements: readonly Replacement[];
}

/** Writes the server's activities into the library, still without their files. */
export async function takeRecords(
  incoming: readonly Answer[],
  tombstones: ReadonlySet<string>,
): Promise<Taken> {
  const taken = new Map<string, ActivityRow>();
  /** By the ids of the activities: what of the server's files goes with them. */
  const wanted = new Map<string, ToldRecording>();
  const replacements = new Map<string, Replacement>();
  if (!incoming.length) return { ids: [], wantedTracks: {}, fits: {}, replacements: [] };
  // What came from a training log by way of another phone goes when the watch has told of it here as well.
  await dropImportedTwins();
  const library = await readLibrary();
  const claims = await readClaims(library.byUid);
  const names: Record<string, string> = {};
  const older: Older[] = [];
  for (const record of incoming) {
    const remote = readRecord(record);
    if (!remote || tombstones.has(remote.uid)) continue;
    const { uid, row, content } = remote;
    claims.note(remote);
    // A watch's own row has no device name, and so another uid than the same activity of other phones.
    const namesake = namesakeOf(library, uid, row);
    const local = namesake ?? library.byId.get(library.recordings.find(recordingOf(row))?.id ?? '');
    if (!local) {
      if (library.isDeleted(row)) continue;
      // Wall clocks and UTC can name two activities alike.
      while (library.byId.has(row.id)) row.id += '_';
      library.add(remote);
      names[row.id] = uid;
      taken.set(row.id, row);
      wanted.set(row.id, remote);
      continue;
    }
    const copy = library.copies.get(local.id);
    const hasOwnTrack = !copy && local.gpx_path !== '';
    const isSame = hasOwnTrack
      ? claims.isOurs(remote)
      : namesake !== undefined && (!copy || copy.uid === uid);
    if (copy && !isSame && content.hasTrack && fullerFirst(content, copy.content) < 0) {
      keepFuller(replacements, local.id, { ...remote, local });
      continue;
    }
    if (isSame || (!copy && !hasOwnTrack)) keepFuller(wanted, local.id, remote);
    const isNewer = isSame && numberOr0(record.updated_at) > local.updated_at;
    if (isNewer && !hasOwnTrack) taken.set(local.id, updated(local, row));
    else older.push({ local, remote: row, isNewer });
  }
  await takenNames.change((before) => ({ ...before, ...names }));
  await claims.keep();
  // At once after the library was read: what the user changes from here on stays.
  await markActivitiesSynced([...taken.values()]);
  for (const one of older) if (!taken.has(one.local.id)) await refresh(one);
  const files = [...wanted].map(([id, told]) => ({ id, ...told }));
  const withoutTrack = files.filter(({ id, content }) => content.hasTrack && !library.byId.get(id)?.gpx_path);
  return {
    ids: [...taken.keys()],
    wantedTracks: Object.fromEntries(withoutTrack.map(({ id, uid }) => [id, uid])),
    fits: Object.fromEntries(files.map(({ id, uid, content }) => [id, content.hasDeviceFile ? uid : ''])),
    replacements: [...replacements.values()],
  };
}

/** Of several recordings of an outing, the one that tells most. */
function keepFuller<Told extends ToldRecording>(found: Map<string, Told>, id: string, told: Told): void {
  const before = found.get(id);
  if (!before || before.uid === told.uid || fullerFirst(told.content, before.content) < 0)
    found.set(id, told);
}

/** The activity that the library has under the record's name, unless it is another recording that began in that minute. */
function namesakeOf({ byUid, byId }: Library, uid: string, row: ActivityRow): ActivityRow | undefined {
  const namesake = byUid.get(uid) ?? byId.get(row.id);
  const apartMs =
    namesake && hasZone(row.date) ? recordingOf(namesake).startMs - recordingOf(row).startMs : 0;
  return Math.abs(apartMs) < 1000 ? namesake : undefined;
}

/** The same activity as another phone tells it now. */
const updated = (local: ActivityRow, remote: ActivityRow): ActivityRow => ({
  ...remote,
  id: local.id,
  gpx_path: local.gpx_path,
  // An older version of the app tells only the time on the wall, of whatever zone.
  start_ms: remote.date === local.date ? local.start_ms : remote.start_ms,
  end_ms: remote.end_ms ?? local.end_ms,
});

interface Older {
  local: ActivityRow;
  remote: ActivityRow;
  /** Of a recording whose own figures stay with its files. */
  isNewer: boolean;
}

/** What such a record still gives: an energy that was missing, the settled writing of the sport, or another sport. */
async function refresh({ local, remote, isNewer }: Older): Promise<void> {
  const { activity_type: sport, energy_kcal: energy = 0, updated_at } = remote;
  const patch: Parameters<typeof updateImportedActivity>[1] = {};
  if (energy > 0 && !local.energy_kcal) patch.energy_kcal = energy;
  const isOtherWriting = sport === canonicalSportName(local.activity_type);
  if (sport && sport !== local.activity_type && (isNewer || isOtherWriting)) patch.activity_type = sport;
  if (isNewer) patch.updated_at = updated_at;
  if (Object.keys(patch).length) await updateImportedActivity(local.id, patch);
}
