import { severalAtOnce } from '../../base/runs.ts';
import { listFitFiles, siblingOf, writeFitFile } from '../../library/files/activityFiles.ts';
import { isFit } from '../../library/formats/fitRecords.ts';
import { type ActivityRow, getAllActivities, setActivityTrack } from '../../library/store/activityStore.ts';
import { phone } from '../../phone/phone.ts';
import { flag, preference, textList, textsByKey } from '../../phone/preferences.ts';
import { exchangeBlob, type TalvorSyncCfg } from './talvorServer.ts';

/** The files that devices gave lie beside the tracks, and alone tell power and much else. */

/** Uids whose files the server has. */
const onServer = preference('talvor.sync.fitsPushed', textList, []);
/** Uids, by the ids of their activities, whose files the server has told of but not given yet. */
const missing = preference('talvor.sync.missingFits', textsByKey, {});
const isRefused = preference('talvor.sync.refusesFits', flag, false);

/** What holds for one server only. */
export const fitStates = [onServer, missing, isRefused];

/** `told`: uids of activities whose files the server has, by their ids here; "" where it has none. */
export async function fetchFits(
  config: TalvorSyncCfg,
  told: Readonly<Record<string, string>>,
): Promise<void> {
  const wanted = { ...(await missing.get()), ...told };
  if (!Object.values(wanted).some(Boolean)) return missing.set({});
  const here = new Set(await listFitFiles());
  const still: Record<string, string> = {};
  const fetched: string[] = [];
  await severalAtOnce(await getAllActivities(), async ({ id, gpx_path }) => {
    const uid = wanted[id];
    const path = siblingOf(gpx_path, '.fit');
    if (!uid || here.has(path)) return;
    // Without a track, there is nothing yet that it could lie beside.
    const bytes = gpx_path ? await fetchFit(config, uid) : null;
    // A phone without room must still send what it has.
    const stored = bytes && (await writeFitFile(id, bytes, true).catch(() => null));
    if (!stored) {
      still[id] = uid;
      return;
    }
    fetched.push(uid);
    // For its figures to be read anew.
    await setActivityTrack(id, gpx_path);
  });
  await missing.set(still);
  if (fetched.length) await onServer.change((uids) => [...uids, ...fetched]);
}

async function fetchFit(config: TalvorSyncCfg, uid: string): Promise<Uint8Array | null> {
  const answer = await exchangeBlob(config, uid, 'fit');
  const bytes = answer?.ok ? await answer.bytes().catch(() => null) : null;
  return bytes && isFit(bytes) ? bytes : null;
}

type Shared = readonly { row: ActivityRow; uid: string }[];

async function withFit(shared: Shared): Promise<Shared> {
  const paths = new Set(await listFitFiles());
  return shared.filter(({ row }) => row.gpx_path && paths.has(siblingOf(row.gpx_path, '.fit')));
}

/** The uids of the activities whose files the server has, or is about to get. */
export async function uidsWithFit(shared: Shared): Promise<Set<string>> {
  const known = await onServer.get();
  const coming = (await isRefused.get()) ? [] : await withFit(shared);
  return new Set([...known, ...coming.map(({ uid }) => uid)]);
}

/** By these, a server says that it takes nothing of that kind. */
const REFUSALS = [400, 403, 404, 405, 406, 415, 422, 501];

/** Sends the files that the server lacks. False when it takes none of that kind. */
export async function pushFits(config: TalvorSyncCfg, shared: Shared): Promise<boolean> {
  const sent = new Set(await onServer.get());
  const waiting = (await withFit(shared)).filter(({ uid }) => !sent.has(uid));
  let isTaken = !waiting[0] || (await takesFits(config, waiting[0].uid));
  for (const { row, uid } of waiting) {
    if (!isTaken) break;
    const bytes = await phone()
      .files.readBytes(siblingOf(row.gpx_path, '.fit'))
      .catch(() => null);
    const answer = bytes && (await exchangeBlob(config, uid, 'fit', bytes));
    isTaken = !answer || !REFUSALS.includes(answer.status);
    if (!answer?.ok) continue;
    sent.add(uid);
    // A long first exchange that is broken off goes on from here next time.
    if (sent.size % 25 === 0) await onServer.set([...sent]);
  }
  await onServer.set([...sent]);
  if (waiting.length) await isRefused.set(!isTaken);
  return isTaken;
}

/** A server that knows only tracks would give one, and would take the file in its place. */
async function takesFits(config: TalvorSyncCfg, uid: string): Promise<boolean> {
  const answer = await exchangeBlob(config, uid, 'fit');
  const bytes = answer?.ok ? await answer.bytes().catch(() => null) : null;
  return !bytes || isFit(bytes);
}
