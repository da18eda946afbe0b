import { deleteActivityFiles, readGpxFile, writeGpxFile } from '../../library/files/activityFiles.ts';
import { canonicalSportName, isJunkActivity } from '../../library/sports/sportNames.ts';
import {
  type ActivityRow,
  addTalvorTombstone,
  deleteActivitiesByUid,
  getActivity,
  getActivityByUid,
  getAllActivities,
  getTalvorTombstones,
  isActivityDeleted,
  markActivitySynced,
  rejectDuplicateImport,
  talvorUid,
  updateImportedActivity,
} from '../../library/store/activityStore.ts';
import { type Answer, firstText, numberOr0, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { flag, json, preference, wholeNumber } from '../../phone/preferences.ts';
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
const blobsPushed = preference<string[]>('talvor.sync.blobsPushed', json(isTextList), []);

function isTextList(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((entry) => typeof entry === 'string');
}

/** Exchanges the activities with the user's server: takes its changes, then sends everything. */
export async function runTalvorSync(): Promise<TalvorSyncResult> {
  const config = await getTalvorSyncCfg();
  if (!config) return nothingSynced();
  const tombstones = new Set(await getTalvorTombstones());
  const since = (await hasRepulled.get()) ? await lastPull.get() : 0;
  const answer = await talvorHttp(config, { c: 'activities', since: String(since) });
  if (!answer) return nothingSynced();

  await takeDeletions(answer.deleted, tombstones);
  let pulled = 0;
  for (const record of records(answer.records)) {
    if (await takeRecord(config, record, tombstones)) pulled++;
  }
  const serverNow = numberOr0(answer.now);
  if (serverNow) await lastPull.set(serverNow);
  if (!(await hasRepulled.get())) await hasRepulled.set(true);

  const shared = (await getAllActivities())
    .map((row) => ({ row, uid: talvorUid(row.device, row.date) }))
    .filter(({ uid }) => namesOneMinute(uid) && !tombstones.has(uid));
  const outgoing = await Promise.all(shared.map(({ row, uid }) => recordOf(row, uid)));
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
    tombstones.add(uid);
    await addTalvorTombstone(uid);
    const matches = rows.filter((row) => talvorUid(row.device, row.date) === uid);
    // Without a tombstone of its own the activity's file would bring it back.
    for (const row of matches) await rejectDuplicateImport(row.id);
    if (matches.length === 1 && matches[0]?.gpx_path) await deleteActivityFiles(matches[0].gpx_path);
    await deleteActivitiesByUid(uid);
  }
}

/** Writes one activity of the server into the library. True when its row was stored. */
async function takeRecord(
  config: TalvorSyncCfg,
  record: Answer,
  tombstones: ReadonlySet<string>,
): Promise<boolean> {
  const date = firstText(record.start_time);
  const device = firstText(record.device);
  if (!date) return false;
  const uid = firstText(record.uid) || talvorUid(device, date);
  if (!namesOneMinute(uid) || tombstones.has(uid)) return false;
  const duration_s = numberOr0(record.duration_s);
  const distance_m = numberOr0(record.distance_m);
  if (isJunkActivity(duration_s, distance_m)) return false;

  const sport = canonicalSportName(firstText(record.activity_type, record.name));
  const energy = Math.round(numberOr0(record.energy_kcal));
  const remoteTime = numberOr0(record.updated_at);
  const computedId = idFromDate(date, uid);
  // A watch's own row has no device name, and so another uid than the same activity of other phones.
  const local = (await getActivityByUid(uid)) ?? (await getActivity(computedId));
  if (!local && (await isActivityDeleted(computedId))) return false;
  const keepsOwn = local !== null && local.updated_at >= remoteTime;
  const track = !local?.gpx_path && record.has_track === true ? await fetchBlob(config, uid) : null;
  if (keepsOwn && !track) {
    await refresh(local, sport, energy);
    return false;
  }

  // The row may have been deleted or given a track while the answer was on its way.
  const id = local?.id ?? computedId;
  const current = await getActivity(id);
  if (local && !current) return false;
  const now = phone().clock.now();
  const gpx_path = current?.gpx_path || (track && (await writeGpxFile(id, track, true))) || '';
  const taken: ActivityRow = {
    id,
    synced_at: now,
    gpx_path,
    date,
    duration_s,
    distance_m,
    d_plus: numberOr0(record.ascent_m),
    activity_type: sport,
    device,
    energy_kcal: energy,
    updated_at: remoteTime || now,
  };
  await markActivitySynced(keepsOwn && current ? { ...current, gpx_path, synced_at: now } : taken);
  return true;
}

async function refresh(
  local: Pick<ActivityRow, 'id' | 'energy_kcal' | 'activity_type'>,
  sport: string,
  energy: number,
): Promise<void> {
  const patch: Parameters<typeof updateImportedActivity>[1] = {};
  if (energy > 0 && !local.energy_kcal) patch.energy_kcal = energy;
  const isOtherWriting = sport !== local.activity_type && sport === canonicalSportName(local.activity_type);
  if (sport && isOtherWriting) patch.activity_type = sport;
  if (Object.keys(patch).length) await updateImportedActivity(local.id, patch);
}

/** The id that a watch gives to an activity of that start. */
export const idFromDate = (startTime: string, uid: string): string =>
  startTime.replace(/[^0-9T]/g, '').slice(0, 15) || `talvor_${uid.replace(/[^A-Za-z0-9]/g, '_')}`;

async function recordOf(row: ActivityRow, uid: string) {
  const file = row.gpx_path
    ? await phone()
        .files.stat(row.gpx_path)
        .catch(() => null)
    : null;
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
    has_track: (file?.size ?? 0) > 0,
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
    if (gpx && (await pushBlob(config, uid, gpx))) pushed.add(uid);
  }
  await blobsPushed.set([...pushed]);
}
