import { DAY_MS } from '../../base/calendarDays.ts';
import { readPresentOutings } from '../../library/outings/presentOutings.ts';
import { recordingOf } from '../../library/outings/sameOuting.ts';
import { type ActivityRow, getAllActivities } from '../../library/store/activityStore.ts';
import { talvorUid, uidWithSecond, withZone } from '../../library/store/activityUid.ts';
import { forgetTalvorTombstones, getTalvorTombstones } from '../../library/store/talvorUids.ts';
import { numberOr0, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { flag, preference, wholeNumber } from '../../phone/preferences.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { fits, refusesFits, tracks } from './activityFileSync.ts';
import { pushRecords } from './pushRecords.ts';
import type { Shared } from './sharedFiles.ts';
import { hasExchanged, pullChanges } from './talvorAccount.ts';
import { namesStart, takeDeletions, tellsDeletion } from './talvorDeletions.ts';
import { nothingSynced, type TalvorSyncResult } from './talvorProtocol.ts';
import { takeRecords } from './talvorPull.ts';
import { getTalvorSyncCfg, type TalvorSyncCfg } from './talvorServer.ts';

const lastPull = preference('talvor.sync.lastPull', wholeNumber, 0);
/** Set once the whole history has been pulled again for the energies that it lacked. */
const hasRepulled = preference('talvor.sync.repull.kcal1', flag, false);
const lastLook = preference('talvor.sync.lastLook', wholeNumber, 0);

/** Exchanges the activities with the user's server: takes its changes, then sends everything. */
export async function runTalvorSync(): Promise<TalvorSyncResult> {
  const config = await getTalvorSyncCfg();
  if (!config) return nothingSynced();
  if (!(await hasExchanged())) await shareWhatCameBack();
  const since = (await hasRepulled.get()) ? await lastPull.get() : 0;
  const answer = await pullChanges(config, 'activities', since);
  if (!answer) return nothingSynced();

  // Read only now: what was deleted while the answer was on its way stays deleted.
  const tombstones = new Set(await getTalvorTombstones());
  await takeDeletions(answer.deleted, tombstones);
  const taken = await takeRecords(records(answer.records), tombstones);
  await tracks.expect(taken.wantedTracks);
  await fits.expect(taken.fits);
  const serverNow = numberOr0(answer.now);
  if (serverNow) await lastPull.set(serverNow);
  if (!(await hasRepulled.get())) await hasRepulled.set(true);
  const pulled = new Set([...taken.ids, ...(await tracks.fetch(config))]).size;
  await fits.fetch(config);

  const shared = named(await getAllActivities()).filter(({ uid }) => namesStart(uid) && !tombstones.has(uid));
  await lookForTracks(config, shared);
  const [ownTracks, ownFits] = [await tracks.ownOf(shared), await fits.ownOf(shared)];
  const [withTrack, withFit] = [await tracks.known(ownTracks), await fits.known(ownFits)];
  const outgoing = shared.map(({ row, uid }) => ({
    ...recordOf(row, uid),
    has_track: withTrack.has(uid),
    has_fit: withFit.has(uid),
  }));
  const deleted = [...tombstones].filter(tellsDeletion);
  if (!(await pushRecords(config, 'activities', outgoing, deleted))) return nothingSynced(pulled);
  const tooLarge = (await tracks.push(config, ownTracks)) + (await fits.push(config, ownFits));
  const isWithoutFits = await refusesFits.get();
  return {
    pulled,
    pushed: outgoing.length,
    ok: true,
    ...(isWithoutFits && { isWithoutFits }),
    ...(tooLarge > 0 && { tooLarge }),
  };
}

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
async function lookForTracks(config: TalvorSyncCfg, shared: Shared): Promise<void> {
  const now = phone().clock.now();
  if (now - (await lastLook.get()) < DAY_MS) return;
  await lastLook.set(now);
  if (!(await tracks.areLost(config, shared))) return;
  for (const { onServer } of [tracks, fits]) await onServer.clear();
}

/** Before the first exchange: what the user had deleted and took back is an activity like any other. */
async function shareWhatCameBack(): Promise<void> {
  const isHere = await readPresentOutings();
  await forgetTalvorTombstones((await getTalvorTombstones()).filter(isHere));
}

function recordOf(row: ActivityRow, uid: string) {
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
    source: isImported(row) ? 'intervals' : 'watch',
    track_fmt: 'gpx',
    updated_at: row.updated_at || row.synced_at,
  };
}
