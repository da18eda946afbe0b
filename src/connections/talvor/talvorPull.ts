import { addTo } from '../../base/lists.ts';
import { deleteActivityFiles } from '../../library/files/activityFiles.ts';
import { attachTrack } from '../../library/import/attachTrack.ts';
import { rejectTwin } from '../../library/import/importedTwins.ts';
import { canonicalSportName, isJunkActivity } from '../../library/sports/sportNames.ts';
import {
  type ActivityRow,
  getActivity,
  getAllActivities,
  getDeletedIds,
  keepAway,
  markActivitiesSynced,
  rejectDuplicateImport,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import { activityIdAt, hasZone, talvorUid, watchUids } from '../../library/store/activityUid.ts';
import { addTalvorTombstone } from '../../library/store/talvorUids.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { fetchBlob, type TalvorSyncCfg } from './talvorServer.ts';
import { twinFinder } from './twins.ts';

/** Activities without a full start minute all share one uid: exchanging it would mix them up. */
export const namesOneMinute = (uid: string): boolean => uid.slice(uid.indexOf('|') + 1).length === 16;

/** Deletes here what was deleted on another phone. */
export async function takeDeletions(deleted: unknown, tombstones: Set<string>): Promise<void> {
  const uids = Array.isArray(deleted) ? deleted.map((uid) => firstText(uid)) : [];
  const news = new Set(uids.filter((uid) => namesOneMinute(uid) && !tombstones.has(uid)));
  if (!news.size) return;
  const matches = new Map<string, ActivityRow[]>();
  for (const row of await getAllActivities()) {
    const uid = [talvorUid(row.device, row.date), ...watchUids(row)].find((name) => news.has(name));
    if (uid) addTo(matches, uid, row);
  }
  for (const rows of matches.values()) {
    const [only, another] = rows;
    if (only?.gpx_path && !another) await deleteActivityFiles(only.gpx_path).catch(() => {});
    // Without a tombstone of its own the activity's file would bring it back.
    for (const row of rows) await rejectDuplicateImport(row);
  }
  // Last: a sync that breaks off before takes the deletions again.
  await addTalvorTombstone(...news);
  for (const uid of news) tombstones.add(uid);
}

async function readLibrary() {
  const [rows, deletedIds] = await Promise.all([getAllActivities(), getDeletedIds()]);
  return {
    byId: new Map(rows.map((row) => [row.id, row])),
    byUid: new Map(rows.map((row) => [talvorUid(row.device, row.date), row])),
    twins: twinFinder(rows),
    deletedIds: new Set(deletedIds),
  };
}

type Library = Awaited<ReturnType<typeof readLibrary>>;

const twinOf = ({ twins, byId }: Library, row: ActivityRow): ActivityRow | undefined =>
  byId.get(twins.find(row) ?? '');

/** What came from a training log by way of another phone goes when the watch has told of it here as well. */
async function dropDoubles(library: Library): Promise<boolean> {
  let hasDropped = false;
  for (const row of library.byId.values()) {
    const twin = hasZone(row.date) ? undefined : twinOf(library, row);
    if (!twin) continue;
    await rejectTwin(row, twin.id);
    hasDropped = true;
  }
  return hasDropped;
}

interface Taken {
  /** Ids of the activities written. */
  ids: readonly string[];
  /** Uids, by the ids of their activities, of which the server has a track and this phone none. */
  wantedTracks: Readonly<Record<string, string>>;
}

/** Writes the server's activities into the library, still without their tracks. */
export async function takeRecords(
  incoming: readonly Answer[],
  tombstones: ReadonlySet<string>,
): Promise<Taken> {
  if (!incoming.length) return { ids: [], wantedTracks: {} };
  let library = await readLibrary();
  if (await dropDoubles(library)) library = await readLibrary();
  const taken = new Map<string, ActivityRow>();
  const older: { local: ActivityRow; remote: ActivityRow }[] = [];
  const wantedTracks: Record<string, string> = {};
  const copies = new Set<string>();
  for (const record of incoming) {
    const remote = readRecord(record);
    if (!remote) continue;
    const { uid, row } = remote;
    if ([uid, ...watchUids(row)].some((name) => tombstones.has(name))) continue;
    // A watch's own row has no device name, and so another uid than the same activity of other phones.
    const own = library.byUid.get(uid) ?? library.byId.get(row.id);
    const local = own ?? twinOf(library, row);
    if (!local && library.deletedIds.has(row.id)) continue;
    // In another time zone it would no longer be known as the same.
    if (!own && local && hasZone(local.date)) copies.add(row.id);
    if (local) {
      row.id = local.id;
      row.gpx_path = local.gpx_path;
      // The record may tell only the time on the wall, of whatever zone.
      if (row.date === local.date) row.start_ms = local.start_ms;
    }
    if (!row.gpx_path && record.has_track === true) wantedTracks[row.id] = uid;
    if (local && (!own || local.updated_at >= numberOr0(record.updated_at))) {
      older.push({ local, remote: row });
      continue;
    }
    if (!local) library.twins.add(row);
    library.byId.set(row.id, row);
    library.byUid.set(uid, row);
    taken.set(row.id, row);
  }
  // At once after the library was read: what the user changes from here on stays.
  await markActivitiesSynced([...taken.values()]);
  await keepAway([...copies].filter((id) => !library.deletedIds.has(id)));
  for (const { local, remote } of older) if (!taken.has(local.id)) await refresh(local, remote);
  return { ids: [...taken.keys()], wantedTracks };
}

/** The activity that a record tells of; none when it names no minute or is only a false start. */
function readRecord(record: Answer): { uid: string; row: ActivityRow } | null {
  const date = firstText(record.start_time);
  const device = firstText(record.device);
  const uid = firstText(record.uid) || talvorUid(device, date);
  const duration_s = numberOr0(record.duration_s);
  const distance_m = numberOr0(record.distance_m);
  if (!date || !namesOneMinute(uid) || isJunkActivity(duration_s, distance_m)) return null;
  const now = phone().clock.now();
  const row = {
    id: idFromDate(date, uid),
    synced_at: now,
    gpx_path: '',
    date,
    duration_s,
    distance_m,
    d_plus: numberOr0(record.ascent_m),
    activity_type: canonicalSportName(firstText(record.activity_type, record.name)),
    device,
    energy_kcal: Math.round(numberOr0(record.energy_kcal)),
    updated_at: numberOr0(record.updated_at) || now,
  };
  return { uid, row };
}

/** Fetches tracks by the ids and uids of their activities, some at a time. */
export async function fetchTracks(config: TalvorSyncCfg, wantedTracks: Taken['wantedTracks']) {
  /** Ids of the activities that got their track. */
  const filled: string[] = [];
  /** Uids whose track the server gave. */
  const fetched: string[] = [];
  /** What it didn't give: the other phone may still be sending its tracks. */
  const missing: Record<string, string> = {};
  const queue = Object.entries(wantedTracks).values();
  const fetchInTurn = async () => {
    for (const [id, uid] of queue) {
      const activity = await getActivity(id);
      if (!activity || activity.gpx_path) continue;
      const track = await fetchBlob(config, uid);
      if (track) fetched.push(uid);
      else missing[id] = uid;
      if (track && (await attachTrack(id, track))) filled.push(id);
    }
  };
  await Promise.all(Array.from({ length: 4 }, fetchInTurn));
  return { filled, fetched, missing };
}

/** What an older record still gives: an energy that was missing, and the settled writing of the sport. */
async function refresh(local: ActivityRow, remote: ActivityRow): Promise<void> {
  const { activity_type: sport, energy_kcal: energy = 0 } = remote;
  const patch: Parameters<typeof updateImportedActivity>[1] = {};
  if (energy > 0 && !local.energy_kcal) patch.energy_kcal = energy;
  const isOtherWriting = sport !== local.activity_type && sport === canonicalSportName(local.activity_type);
  if (sport && isOtherWriting) patch.activity_type = sport;
  if (Object.keys(patch).length) await updateImportedActivity(local.id, patch);
}

/** The id that a watch gives to an activity of that start. */
const idFromDate = (startTime: string, uid: string): string =>
  activityIdAt(startTime) || `talvor_${uid.replace(/[^A-Za-z0-9]/g, '_')}`;
