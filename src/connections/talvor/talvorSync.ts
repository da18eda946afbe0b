import { deleteActivityFiles, readGpxFile } from '../../library/files/activityFiles.ts';
import { attachTrack } from '../../library/import/attachTrack.ts';
import { canonicalSportName, isJunkActivity } from '../../library/sports/sportNames.ts';
import {
  type ActivityRow,
  addTalvorTombstone,
  deleteActivitiesByUid,
  getAllActivities,
  getDeletedIds,
  getTalvorTombstones,
  markActivitiesSynced,
  rejectDuplicateImport,
  talvorUid,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import { type Answer, firstText, numberOr0, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { flag, preference, textList, wholeNumber } from '../../phone/preferences.ts';
import {
  fetchBlob,
  getTalvorSyncCfg,
  nothingSynced,
  pushBlob,
  type TalvorSyncCfg,
  type TalvorSyncResult,
  talvorHttp,
} from './talvorServer.ts';

const lastPull = preference('talvor.sync.lastPull', wholeNumber, 0);
/** Set once the whole history has been pulled again for the energies that it lacked. */
const hasRepulled = preference('talvor.sync.repull.kcal1', flag, false);
const blobsPushed = preference('talvor.sync.blobsPushed', textList, []);

/** Exchanges the activities with the user's server: takes its changes, then sends everything. */
export async function runTalvorSync(): Promise<TalvorSyncResult> {
  const config = await getTalvorSyncCfg();
  if (!config) return nothingSynced();
  const since = (await hasRepulled.get()) ? await lastPull.get() : 0;
  const answer = await talvorHttp(config, { c: 'activities', since: String(since) });
  if (!answer) return nothingSynced();

  // Read only now: what was deleted while the answer was on its way stays deleted.
  const tombstones = new Set(await getTalvorTombstones());
  await takeDeletions(answer.deleted, tombstones);
  const { pulled, trackless } = await takeRecords(config, records(answer.records), tombstones);
  const serverNow = numberOr0(answer.now);
  // Otherwise the next sync asks for the same again: the other phone may still be sending its tracks.
  if (serverNow && !trackless.size) await lastPull.set(serverNow);
  if (!(await hasRepulled.get())) await hasRepulled.set(true);

  const shared = (await getAllActivities())
    .map((row) => ({ row, uid: talvorUid(row.device, row.date) }))
    .filter(({ uid }) => namesOneMinute(uid) && !tombstones.has(uid));
  const outgoing = await Promise.all(shared.map(({ row, uid }) => recordOf(row, uid, trackless.has(uid))));
  const deleted = [...tombstones].filter(namesOneMinute);
  if (!(await talvorHttp(config, { c: 'activities' }, { records: outgoing, deleted }))) {
    return nothingSynced(pulled);
  }
  await pushTracks(config, shared);
  return { pulled, pushed: outgoing.length, ok: true };
}

/** Activities without a full start minute all share one uid: exchanging it would mix them up. */
const namesOneMinute = (uid: string): boolean => uid.slice(uid.indexOf('|') + 1).length === 16;

async function takeDeletions(deleted: unknown, tombstones: Set<string>): Promise<void> {
  const uids = Array.isArray(deleted) ? deleted.map((uid) => firstText(uid)) : [];
  const news = uids.filter((uid) => namesOneMinute(uid) && !tombstones.has(uid));
  if (!news.length) return;
  const rows = await getAllActivities();
  for (const uid of new Set(news)) {
    const matches = rows.filter((row) => talvorUid(row.device, row.date) === uid);
    // Without a tombstone of its own the activity's file would bring it back.
    for (const row of matches) await rejectDuplicateImport(row.id);
    if (matches.length === 1 && matches[0]?.gpx_path) {
      await deleteActivityFiles(matches[0].gpx_path).catch(() => {});
    }
    await deleteActivitiesByUid(uid);
    // Last: a sync that breaks off before takes the deletion again.
    await addTalvorTombstone(uid);
    tombstones.add(uid);
  }
}

interface Library {
  byId: Map<string, ActivityRow>;
  byUid: Map<string, ActivityRow>;
  deletedIds: ReadonlySet<string>;
}

async function readLibrary(): Promise<Library> {
  const [rows, deletedIds] = await Promise.all([getAllActivities(), getDeletedIds()]);
  return {
    byId: new Map(rows.map((row) => [row.id, row])),
    byUid: new Map(rows.map((row) => [talvorUid(row.device, row.date), row])),
    deletedIds: new Set(deletedIds),
  };
}

interface Taken {
  /** Activities written. */
  pulled: number;
  /** Uids whose track the server told of but didn't give. */
  trackless: ReadonlySet<string>;
}

/** Writes the server's activities into the library, then their tracks. */
async function takeRecords(
  config: TalvorSyncCfg,
  incoming: readonly Answer[],
  tombstones: ReadonlySet<string>,
): Promise<Taken> {
  if (!incoming.length) return { pulled: 0, trackless: new Set() };
  const library = await readLibrary();
  const taken = new Map<string, ActivityRow>();
  const older: { local: ActivityRow; remote: ActivityRow }[] = [];
  const wanted = new Map<string, string>();
  for (const record of incoming) {
    const remote = readRecord(record);
    if (!remote || tombstones.has(remote.uid)) continue;
    const { uid, row } = remote;
    // A watch's own row has no device name, and so another uid than the same activity of other phones.
    const local = library.byUid.get(uid) ?? library.byId.get(row.id);
    if (!local && library.deletedIds.has(row.id)) continue;
    if (local) {
      row.id = local.id;
      row.gpx_path = local.gpx_path;
    }
    if (!row.gpx_path && record.has_track === true) wanted.set(row.id, uid);
    if (local && local.updated_at >= numberOr0(record.updated_at)) {
      older.push({ local, remote: row });
      continue;
    }
    library.byId.set(row.id, row);
    library.byUid.set(uid, row);
    taken.set(row.id, row);
  }
  // At once after the library was read: what the user changes from here on stays.
  await markActivitiesSynced([...taken.values()]);
  for (const { local, remote } of older) if (!taken.has(local.id)) await refresh(local, remote);
  const { filled, trackless } = await fetchTracks(config, wanted);
  return { pulled: new Set([...taken.keys(), ...filled]).size, trackless };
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

/** Fetches tracks by the ids and uids of their activities, some at a time. `filled`: the ids that got theirs. */
async function fetchTracks(config: TalvorSyncCfg, uids: ReadonlyMap<string, string>) {
  const filled: string[] = [];
  const trackless = new Set<string>();
  const queue = uids.entries();
  const fetchInTurn = async () => {
    for (const [id, uid] of queue) {
      const track = await fetchBlob(config, uid);
      if (!track) trackless.add(uid);
      else if (await attachTrack(id, track)) filled.push(id);
    }
  };
  await Promise.all(Array.from({ length: 4 }, fetchInTurn));
  return { filled, trackless };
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
export const idFromDate = (startTime: string, uid: string): string =>
  startTime.replace(/[^0-9T]/g, '').slice(0, 15) || `talvor_${uid.replace(/[^A-Za-z0-9]/g, '_')}`;

async function hasTrack({ gpx_path }: ActivityRow): Promise<boolean> {
  if (!gpx_path) return false;
  const file = await phone()
    .files.stat(gpx_path)
    .catch(() => null);
  return file !== null && file.size > 0;
}

/** `isTrackThere`: the server told of a track, so this phone must not say that there is none. */
async function recordOf(row: ActivityRow, uid: string, isTrackThere: boolean) {
  return {
    uid,
    device: row.device ?? '',
    name: row.activity_type,
    activity_type: row.activity_type,
    start_time: row.date,
    duration_s: row.duration_s,
    distance_m: row.distance_m,
    ascent_m: row.d_plus,
    energy_kcal: row.energy_kcal ?? 0,
    source: row.id.startsWith('icu:') ? 'intervals' : 'watch',
    has_track: isTrackThere || (await hasTrack(row)),
    track_fmt: 'gpx',
    updated_at: row.updated_at || row.synced_at,
  };
}

/** Sends each track that the server hasn't taken yet. */
async function pushTracks(
  config: TalvorSyncCfg,
  shared: readonly { row: ActivityRow; uid: string }[],
): Promise<void> {
  const pushed = new Set(await blobsPushed.get());
  for (const { row, uid } of shared) {
    if (!row.gpx_path || pushed.has(uid)) continue;
    const gpx = await readGpxFile(row.gpx_path).catch(() => '');
    if (!gpx || !(await pushBlob(config, uid, gpx))) continue;
    pushed.add(uid);
    // A long first exchange that is broken off goes on from here next time.
    if (pushed.size % 25 === 0) await blobsPushed.set([...pushed]);
  }
  await blobsPushed.set([...pushed]);
}
