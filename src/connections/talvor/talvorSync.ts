import { DAY_MS, HOUR_MS } from '../../base/calendarDays.ts';
import { activityFileSizes } from '../../library/files/activityFiles.ts';
import { readPresentOutings } from '../../library/outings/presentOutings.ts';
import { getAllRecordings } from '../../library/store/activityStore.ts';
import { forgetTalvorTombstones, getTalvorTombstones } from '../../library/store/talvorUids.ts';
import { type Answer, numberOr0, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { flag, preference, wholeNumber } from '../../phone/preferences.ts';
import { fits, refusesFits, tracks } from './activityFileSync.ts';
import { recordOf } from './activityRecord.ts';
import { settleClaims } from './claimedNames.ts';
import { fullerRecords, takeFuller } from './fullerCopies.ts';
import { pushRecords } from './pushRecords.ts';
import { isOtherName, named } from './sharedNames.ts';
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

  await lookForTracks(config, records(answer.records));
  // Read only now: what was deleted while the answer was on its way stays deleted.
  const tombstones = new Set(await getTalvorTombstones());
  await takeDeletions(answer.deleted, tombstones);
  const told = [...(await fullerRecords.get()), ...records(answer.records)];
  const taken = await takeRecords(told, tombstones);
  await fullerRecords.set(taken.replacements.map(({ record }) => record));
  await tracks.expect(taken.wantedTracks);
  await fits.expect(taken.fits);
  const serverNow = numberOr0(answer.now);
  if (serverNow) await lastPull.set(serverNow);
  if (!(await hasRepulled.get())) await hasRepulled.set(true);

  const fuller = await takeFuller(config, taken.replacements);
  const fetched = fuller.isSilent ? fuller : await tracks.fetch(config);
  const isSilent = fetched.isSilent || (await fits.fetch(config)).isSilent;
  const pulled = new Set([...taken.ids, ...fuller.ids, ...fetched.ids]).size;
  const sent = await share(config, tombstones);
  if (!sent) return nothingSynced(pulled);
  return { ...sent, pulled, ok: true, ...((isSilent || sent.isUnfinished) && { isUnfinished: true }) };
}

/** Sends all that is here. Null when the server doesn't take it. */
async function share(
  config: TalvorSyncCfg,
  tombstones: ReadonlySet<string>,
): Promise<Omit<TalvorSyncResult, 'pulled' | 'ok'> | null> {
  const inDoubt = await settleClaims(config, await named(await getAllRecordings()));
  const shared = (await named(await getAllRecordings())).filter(
    ({ uid }) => (namesStart(uid) || isOtherName(uid)) && !tombstones.has(uid) && !inDoubt.has(uid),
  );
  const here = await activityFileSizes();
  const [ownTracks, ownFits] = [tracks.ownOf(shared, here), fits.ownOf(shared, here)];
  const [withTrack, withFit] = [await tracks.known(ownTracks), await fits.known(ownFits)];
  const lost = new Set(await tracks.notThere.get());
  const outgoing = shared.map((one) =>
    recordOf(one, {
      has_track: withTrack.has(one.uid),
      has_fit: withFit.has(one.uid),
      track_bytes: here.get(one.row.gpx_path),
      is_track_lost: lost.has(one.row.id),
    }),
  );
  const deleted = [...tombstones].filter(tellsDeletion);
  if (!(await pushRecords(config, 'activities', outgoing, deleted))) return null;
  const tracksSent = await tracks.push(config, ownTracks);
  const fitsSent = tracksSent.isSilent ? { tooLarge: 0, isSilent: true } : await fits.push(config, ownFits);
  const isWithoutFits = await refusesFits.get();
  const tooLarge = tracksSent.tooLarge + fitsSent.tooLarge;
  return {
    pushed: outgoing.length,
    ...(isWithoutFits && { isWithoutFits }),
    ...(tooLarge > 0 && { tooLarge }),
    ...(fitsSent.isSilent && { isUnfinished: true }),
  };
}

/**
 * A server that was set up anew under its old address has lost all. It then doesn't tell what this phone has sent last time,
 * or another phone misses the track: that one is asked for, or once a day any.
 */
async function lookForTracks(config: TalvorSyncCfg, told: readonly Answer[]): Promise<void> {
  const sinceMs = phone().clock.now() - (await lastLook.get());
  if (sinceMs < HOUR_MS) return;
  const sent = new Set(await tracks.onServer.get());
  const own = (await named(await getAllRecordings())).filter(({ uid }) => sent.has(uid));
  const safe = new Set(told.filter(({ is_track_lost }) => !is_track_lost).map(({ uid }) => uid));
  const one = own.find(({ uid }) => !safe.has(uid)) ?? (sinceMs < DAY_MS ? undefined : own.at(-1));
  if (one && (await tracks.hasLost(config, one.uid))) {
    for (const { onServer } of [tracks, fits]) await onServer.clear();
  }
  if (one || sinceMs >= DAY_MS) await lastLook.set(phone().clock.now());
}

/** Before the first exchange: what the user had deleted and took back is an activity like any other. */
async function shareWhatCameBack(): Promise<void> {
  const isHere = await readPresentOutings();
  await forgetTalvorTombstones((await getTalvorTombstones()).filter(isHere));
}
