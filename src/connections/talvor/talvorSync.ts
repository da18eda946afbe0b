import { activityFileSizes } from '../../library/files/activityFiles.ts';
import { readPresentOutings } from '../../library/outings/presentOutings.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { forgetTalvorTombstones, getTalvorTombstones } from '../../library/store/talvorUids.ts';
import { type Answer, numberOr0, records } from '../../phone/answers.ts';
import { preference, wholeNumber } from '../../phone/preferences.ts';
import { readRecord, recordOf } from './activityRecord.ts';
import { adoptEarlierNames } from './earlierNames.ts';
import { findLost } from './lostFiles.ts';
import { recordingsWithoutTrack } from './missingTracks.ts';
import { pushRecords } from './pushRecords.ts';
import { receiveRecordings } from './receiveRecordings.ts';
import { openSharedFiles, type SharedFiles } from './sharedFiles.ts';
import { isSameServer, pullChanges } from './talvorAccount.ts';
import { applyDeletions, isDeletion, otherThanDeleted } from './talvorDeletions.ts';
import { nothingSynced, type TalvorSyncResult } from './talvorProtocol.ts';
import { getTalvorSyncCfg, type TalvorSyncCfg } from './talvorServer.ts';
import { nameRecordings } from './trackNames.ts';

/** Advances only when everything that the server reported is here, so that an interrupted pull is repeated. */
const lastPull = preference('talvor.sync.lastPull', wholeNumber, 0);

/** Exchanges the activities with the user's server: takes its changes, then sends everything. */
export async function runTalvorSync(): Promise<TalvorSyncResult> {
  const config = await getTalvorSyncCfg();
  if (!config) return nothingSynced();
  await adoptEarlierNames();
  const answer = await pullChanges(config, 'activities', await lastPull.get(), {
    onFirst: forgetUndoneDeletions,
  });
  if (!answer) return nothingSynced();
  const isSame = await isSameServer(config);
  if (isSame === null) return nothingSynced();
  if (!isSame) return runTalvorSync();

  const files = await openSharedFiles(config);
  // Read only now, so that what was deleted while the server was answering stays deleted.
  const tombstones = new Set(await getTalvorTombstones());
  // Read before any are forgotten, because a forgotten name still belongs to its track.
  const taken = files.tracks.names();
  // What the deleted recordings had replaced may be wanted again.
  if (await applyDeletions(answer.deleted, tombstones)) await forgetAbsent(files);
  await nameRecordings(tombstones, taken);
  const reported = records(answer.records).flatMap((record) => readRecord(record) ?? []);
  const isOther = otherThanDeleted(tombstones);
  const received = await receiveRecordings(
    reported.filter(({ row }) => !tombstones.has(row.uid) || isOther(row)),
    files,
  );
  const serverNow = numberOr0(answer.now);
  if (serverNow && !received.awaited.size) await lastPull.set(serverNow);

  const sent = await share(config, files, received.awaited);
  const pulled = received.ids.size;
  if (!sent) return nothingSynced(pulled);
  return {
    ...sent,
    pulled,
    ok: true,
    ...((received.awaited.size > 0 || received.isAnyLost || sent.isUnfinished) && { isUnfinished: true }),
  };
}

type Named = ActivityRow & { uid: string };

/** Sends everything that is here, except recordings that still await a file. Null if the server doesn't accept it. */
async function share(
  config: TalvorSyncCfg,
  { tracks, fits }: SharedFiles,
  awaited: ReadonlySet<string>,
): Promise<Omit<TalvorSyncResult, 'pulled' | 'ok'> | null> {
  const tombstones = new Set(await getTalvorTombstones());
  // Recordings may have arrived or grown meanwhile.
  await nameRecordings(tombstones, tracks.names());
  const all = await getAllRecordings();
  const rows = all.filter(
    (row): row is Named => !!row.uid && !tombstones.has(row.uid) && !awaited.has(row.uid),
  );
  const here = await activityFileSizes();
  const recordsOf = (shared: readonly Named[]) =>
    shared.map((row) =>
      recordOf(row, {
        has_track: tracks.has(row.uid),
        has_fit: fits.has(row.uid),
        track_bytes: here.get(row.gpx_path),
      }),
    );
  // The server may forget the track with the name, so a name waits until its track is here.
  const waiting = new Set([...awaited, ...all.map(({ uid }) => uid)]);
  const deleted = [...tombstones].filter((text) => isDeletion(text) && !waiting.has(text));
  if (!(await pushRecords(config, 'activities', recordsOf(rows), deleted))) return null;

  const sentTracks = await tracks.send(rows.filter((row) => here.has(tracks.pathOf(row))));
  const sentFits = sentTracks.isSilent
    ? null
    : await fits.send(rows.filter((row) => here.has(fits.pathOf(row))));
  // Their records are sent again, because only now do the other phones find the files there.
  const newlySent = rows.filter(({ uid }) => sentTracks.uids.has(uid) || sentFits?.uids.has(uid));
  if (newlySent.length && !(await pushRecords(config, 'activities', recordsOf(newlySent), []))) return null;
  let isAnyLost = false;
  for (const kind of sentTracks.isSilent ? [] : [tracks, fits]) {
    const own = rows.filter((row) => here.has(kind.pathOf(row)));
    if (await findLost(kind, own)) isAnyLost = true;
  }
  if (isAnyLost) return share(config, { tracks, fits }, awaited);
  const tooLarge = sentTracks.tooLarge + (sentFits?.tooLarge ?? 0);
  const withoutTrack = recordingsWithoutTrack(all, here).filter(({ beside }) => !beside).length;
  return {
    pushed: rows.length,
    ...(sentFits?.isRefused && { isWithoutFits: true }),
    ...(tooLarge > 0 && { tooLarge }),
    ...(withoutTrack > 0 && { withoutTrack }),
    ...((sentTracks.isUnfinished || sentFits?.isUnfinished) && { isUnfinished: true }),
  };
}

/** Forgets the files of recordings that aren't in the library, so that they are fetched again if a phone has them. */
async function forgetAbsent({ tracks, fits }: SharedFiles): Promise<void> {
  const here = new Set((await getAllRecordings()).map(({ uid }) => uid));
  for (const kind of [tracks, fits]) {
    for (const uid of kind.names()) if (!here.has(uid)) await kind.drop(uid);
    await kind.keep();
  }
}

/**
 * Before the first exchange, forgets the deletions that the user has undone, so that these activities are shared like
 * any other. If the server knows of a deletion, as after a restore, it stays noted. Otherwise the server would delete
 * the activity again.
 */
async function forgetUndoneDeletions({ deleted }: Answer): Promise<void> {
  const isHere = await readPresentOutings();
  const reported = new Set(Array.isArray(deleted) ? deleted : []);
  await forgetTalvorTombstones(
    (await getTalvorTombstones()).filter((text) => isHere(text) && !reported.has(text)),
  );
}
