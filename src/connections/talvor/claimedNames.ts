import { sameBytes } from '../../base/bytes.ts';
import { severalAtOnce } from '../../base/runs.ts';
import type { RecordingContent } from '../../library/outings/fullerRecording.ts';
import { type Recording, recordingOf } from '../../library/outings/sameOuting.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import { hasZone } from '../../library/store/activityUid.ts';
import { phone } from '../../phone/phone.ts';
import { preference, textsByKey } from '../../phone/preferences.ts';
import { fits, tracks } from './activityFileSync.ts';
import type { ToldRecording } from './activityRecord.ts';
import { otherNameOf, otherNames, type SharedActivity, takenNames } from './sharedNames.ts';
import { fetchBlob } from './talvorProtocol.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/**
 * Two phones may have recordings of their own that would go by one name. Whose track the server has under it can only be
 * seen from the track itself: the other recording then gets another name, and both keep what is theirs.
 */

/** By name: what another phone told of a recording that may not be ours. */
const claims = preference('talvor.sync.claims', textsByKey, {});
/** Those that were of ours all the same: an older version of the app may read another length of it. */
const settledClaims = preference('talvor.sync.settledClaims', textsByKey, {});

const claimOf = ({ startMs, endMs, hasDeviceFile }: RecordingContent): string =>
  `${startMs}/${endMs}/${hasDeviceFile ? 'fit' : ''}`;

function isLonger({ startMs, endMs }: Recording, claim: string): boolean {
  const [toldStart = 0, toldEnd = 0] = claim.split('/').map(Number);
  return endMs - startMs > toldEnd - toldStart;
}

/** A version that reads a file otherwise finds another end. */
const EDGE_MS = 60_000;

const isSameTime = (one: Recording, other: RecordingContent): boolean =>
  isSameStart(one, other) && Math.abs(one.endMs - other.endMs) < EDGE_MS;

const isSameStart = (one: Recording, other: RecordingContent): boolean =>
  Math.abs(one.startMs - other.startMs) < 1000;

/** `byUid`: the activities here by their names there. */
export async function readClaims(byUid: ReadonlyMap<string, ActivityRow>) {
  const onServer = new Set(await tracks.onServer.get());
  const [settled, taken] = [await settledClaims.get(), await takenNames.get()];
  const news: Record<string, string> = {};
  const renamed: Record<string, string> = {};
  const isOurs = ({ uid, content }: ToldRecording): boolean => {
    const row = byUid.get(uid);
    const isKnown = row !== undefined && row.gpx_path !== '' && onServer.has(uid);
    return isKnown && (isSameTime(recordingOf(row), content) || settled[uid] === claimOf(content));
  };
  return {
    /** Whether the server has our track under that name. */
    isOurs,
    note(told: ToldRecording): void {
      const { uid, content } = told;
      const row = byUid.get(uid);
      if (!row || !content.hasTrack || isOurs(told)) return;
      if (row.gpx_path) news[uid] = claimOf(content);
      else if (!(row.id in taken) && hasZone(row.date) && !isSameStart(recordingOf(row), content))
        renamed[row.id] = otherNameOf(row);
    },
    async keep(): Promise<void> {
      if (Object.keys(renamed).length) await otherNames.change((names) => ({ ...names, ...renamed }));
      if (Object.keys(news).length) await claims.change((before) => ({ ...before, ...news }));
    },
  };
}

/** Settles what can be settled, and tells the names that are still in doubt: nothing may be sent under them. */
export async function settleClaims(
  config: TalvorSyncCfg,
  shared: readonly SharedActivity[],
): Promise<ReadonlySet<string>> {
  const open = await claims.get();
  if (!Object.keys(open).length) return new Set();
  const inDoubt: Record<string, string> = {};
  const ours: Record<string, string> = {};
  const renamed: Record<string, string> = {};
  const grown = new Set<string>();
  const fitsThere: Record<string, string> = {};
  let isSilent = false;
  await severalAtOnce(shared, async ({ row, uid }) => {
    const claim = open[uid];
    if (claim === undefined) return;
    const own = await phone()
      .files.readBytes(row.gpx_path)
      .catch(() => null);
    const answer = own && !isSilent ? await fetchBlob(config, uid, 'gpx') : null;
    isSilent ||= own !== null && answer === null;
    if (!own || !answer || answer.status >= 500) {
      inDoubt[uid] = claim;
      return;
    }
    if (!answer.ok) return;
    if (sameBytes(await answer.bytes(), own)) {
      ours[uid] = claim;
      if (claim.endsWith('fit')) fitsThere[row.id] = uid;
      return;
    }
    renamed[row.id] = otherNameOf(row, own);
    if (isLonger(recordingOf(row), claim)) grown.add(row.id);
  });
  await otherNames.change((names) => ({ ...names, ...renamed }));
  // A copy that tells more than the server has got it from a device here: it is this phone's own now.
  await takenNames.change((names) =>
    Object.fromEntries(Object.entries(names).filter(([id]) => !grown.has(id))),
  );
  await tracks.onServer.change((uids) => [...new Set([...uids, ...Object.keys(ours)])]);
  await fits.expect(fitsThere);
  await settledClaims.change((before) => ({ ...before, ...ours }));
  await claims.set(inDoubt);
  return new Set(Object.keys(inDoubt));
}
