import { DAY_MS } from '../../base/calendarDays.ts';
import { readGpxFile } from '../../library/files/activityFiles.ts';
import { readPresentOutings } from '../../library/outings/presentOutings.ts';
import { recordingOf } from '../../library/outings/sameOuting.ts';
import { type ActivityRow, getAllActivities } from '../../library/store/activityStore.ts';
import { talvorUid, uidWithSecond, withZone } from '../../library/store/activityUid.ts';
import { forgetTalvorTombstones, getTalvorTombstones } from '../../library/store/talvorUids.ts';
import { numberOr0, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { flag, preference, text, textList, textsByKey, wholeNumber } from '../../phone/preferences.ts';
import { fetchFits, fitStates, pushFits, uidsWithFit } from './fitSync.ts';
import { namesStart, takeDeletions, tellsDeletion } from './talvorDeletions.ts';
import { fetchTracks, takeRecords } from './talvorPull.ts';
import {
  beginWith,
  exchangeBlob,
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
/** Uids whose tracks the server has. */
const blobsPushed = preference('talvor.sync.blobsPushed', textList, []);
/** Uids, by the ids of their activities, whose tracks the server has told of but not given yet. */
const missingTracks = preference('talvor.sync.missingTracks', textsByKey, {});

const lastLook = preference('talvor.sync.lastLook', wholeNumber, 0);

const server = preference('talvor.sync.server', text, '');

/** Exchanges the activities with the user's server: takes its changes, then sends everything. */
export async function runTalvorSync(): Promise<TalvorSyncResult> {
  const config = await getTalvorSyncCfg();
  if (!config) return nothingSynced();
  if (!(await server.get()) && !(await lastPull.get())) await shareWhatCameBack();
  await beginWith(config, server, [lastPull, blobsPushed, missingTracks, ...fitStates]);
  const since = (await hasRepulled.get()) ? await lastPull.get() : 0;
  const answer = await talvorHttp(config, { c: 'activities', since: String(since) });
  if (!answer) return nothingSynced();

  // Read only now: what was deleted while the answer was on its way stays deleted.
  const tombstones = new Set(await getTalvorTombstones());
  await takeDeletions(answer.deleted, tombstones);
  const { ids, wantedTracks, fits } = await takeRecords(records(answer.records), tombstones);
  const wanted = { ...(await missingTracks.get()), ...wantedTracks };
  await missingTracks.set(wanted);
  const serverNow = numberOr0(answer.now);
  if (serverNow) await lastPull.set(serverNow);
  if (!(await hasRepulled.get())) await hasRepulled.set(true);
  const { filled, fetched, missing } = await fetchTracks(config, wanted);
  await missingTracks.set(missing);
  await fetchFits(config, fits);
  const pulled = new Set([...ids, ...filled]).size;

  const shared = named(await getAllActivities()).filter(({ uid }) => namesStart(uid) && !tombstones.has(uid));
  if (await hasLostTracks(config, shared)) {
    for (const state of [blobsPushed, ...fitStates]) await state.clear();
  }
  const onServer = new Set([...(await blobsPushed.get()), ...fetched]);
  const tracks = new Set([...onServer, ...Object.values(missing)]);
  const withFit = await uidsWithFit(shared);
  const outgoing = await Promise.all(
    shared.map(async ({ row, uid }) => ({
      ...(await recordOf(row, uid, tracks)),
      has_fit: withFit.has(uid),
    })),
  );
  const deleted = [...tombstones].filter(tellsDeletion);
  if (!(await talvorHttp(config, { c: 'activities' }, { records: outgoing, deleted }))) {
    return nothingSynced(pulled);
  }
  await pushTracks(config, shared, onServer);
  const isWithoutFits = !(await pushFits(config, shared));
  return { pulled, pushed: outgoing.length, ok: true, ...(isWithoutFits && { isWithoutFits }) };
}

type Shared = readonly { row: ActivityRow; uid: string }[];

/** Of those that one device began in the same minute, the longest has the usual name; the others tell the second too. */
function named(rows: readonly ActivityRow[]): Shared {
  const taken = new Set<string>();
  return [...rows]
    .sort((one, other) => other.duration_s - one.duration_s)
    .map((row) => {
      const usual = talvorUid(row.device, row.date);
      const uid = taken.has(usual) ? uidWithSecond(row) : usual;
      taken.add(uid);
      return { row, uid };
    });
}

/** Once a day, one track is asked for: a server that was set up anew under its old address has lost all. */
async function hasLostTracks(config: TalvorSyncCfg, shared: Shared): Promise<boolean> {
  const now = phone().clock.now();
  if (now - (await lastLook.get()) < DAY_MS) return false;
  const onServer = new Set(await blobsPushed.get());
  const known = shared.find(({ uid }) => onServer.has(uid));
  const answer = known && (await exchangeBlob(config, known.uid, 'gpx'));
  if (answer !== null) await lastLook.set(now);
  return answer?.status === 404;
}

/** Before the first exchange: what the user had deleted and took back is an activity like any other. */
async function shareWhatCameBack(): Promise<void> {
  const isHere = await readPresentOutings();
  await forgetTalvorTombstones((await getTalvorTombstones()).filter(isHere));
}

async function hasTrack({ gpx_path }: ActivityRow): Promise<boolean> {
  if (!gpx_path) return false;
  const file = await phone()
    .files.stat(gpx_path)
    .catch(() => null);
  return file !== null && file.size > 0;
}

/** `tracks`: the uids of those that the server knows of. This phone may lack them, but must not deny them. */
async function recordOf(row: ActivityRow, uid: string, tracks: ReadonlySet<string>) {
  const { startMs, endMs, isLogged, isGuessed } = recordingOf(row);
  return {
    uid,
    device: row.device ?? '',
    name: row.activity_type,
    activity_type: row.activity_type,
    // A training log's date alone would be another instant on a phone in another zone.
    start_time: isLogged && !isGuessed ? withZone(row.date, startMs) : row.date,
    end_ms: isGuessed ? 0 : endMs,
    duration_s: row.duration_s,
    distance_m: row.distance_m,
    ascent_m: row.d_plus,
    energy_kcal: row.energy_kcal ?? 0,
    source: row.id.startsWith('icu:') ? 'intervals' : 'watch',
    has_track: tracks.has(uid) || (await hasTrack(row)),
    track_fmt: 'gpx',
    updated_at: row.updated_at || row.synced_at,
  };
}

/** Sends each track that the server hasn't taken yet. */
async function pushTracks(config: TalvorSyncCfg, shared: Shared, onServer: Set<string>): Promise<void> {
  for (const { row, uid } of shared) {
    if (!row.gpx_path || onServer.has(uid)) continue;
    const gpx = await readGpxFile(row.gpx_path).catch(() => '');
    if (!gpx || !(await pushBlob(config, uid, gpx))) continue;
    onServer.add(uid);
    // A long first exchange that is broken off goes on from here next time.
    if (onServer.size % 25 === 0) await blobsPushed.set([...onServer]);
  }
  await blobsPushed.set([...onServer]);
}
