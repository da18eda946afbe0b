import { sameBytes } from '../../base/bytes.ts';
import { severalAtOnce } from '../../base/runs.ts';
import { activityFileSizes } from '../../library/files/activityFiles.ts';
import { decodeXml } from '../../library/formats/xmlText.ts';
import { addRecording } from '../../library/import/addRecording.ts';
import { readDeletions } from '../../library/import/deletedActivities.ts';
import { lastChoice, settle } from '../../library/import/settle.ts';
import { readTrack } from '../../library/outings/readTracks.ts';
import { recordingOf, timeOfAll } from '../../library/outings/recording.ts';
import { type ActivityRow, getActivity, getAllRecordings } from '../../library/store/activityStore.ts';
import { hasZone } from '../../library/store/activityUid.ts';
import { phone } from '../../phone/phone.ts';
import { isImported } from '../../services/intervalsIds.ts';
import type { ReportedRecording } from './activityRecord.ts';
import { fetchMissing, recordingsWithoutTrack } from './missingTracks.ts';
import { noteStop, resumeOrder } from './resumeOrder.ts';
import type { SharedFiles } from './sharedFiles.ts';
import { rename } from './trackNames.ts';

/** The point where this exchange stopped is stored under this name. */
const EXCHANGE = 'told';

interface Received {
  /** Ids of the activities that are new or changed. */
  ids: Set<string>;
  /** Names for which the server has a file that didn't arrive. */
  awaited: Set<string>;
  /** Whether the server has lost a file that another phone reported. */
  isAnyLost: boolean;
}

/** Adds what other phones report to the library: first all rows, then their files, each through `addRecording`. */
export async function receiveRecordings(
  reported: readonly ReportedRecording[],
  files: SharedFiles,
): Promise<Received> {
  const ids = new Set(reported.length ? await storeRows(reported, files) : []);
  const wanted = reported.length ? await compareFiles(reported, files) : [];
  const awaited = new Set(wanted.map(({ uid }) => uid));
  let isAnyLost = false;
  let silentAt: string | undefined;
  const fetchOne = async (one: Wanted): Promise<FetchedFiles> => {
    if (silentAt) return { state: 'silent' };
    // Errors are caught here, because a phone without room must still send what it has.
    const fetched = await fetchFiles(one, files).catch((): FetchedFiles => ({ state: 'failed' }));
    if (fetched.state === 'silent') silentAt ??= one.uid;
    if (fetched.id) ids.add(fetched.id);
    return fetched;
  };
  await severalAtOnce(await resumeOrder(EXCHANGE, wanted), async (one) => {
    const { state } = await fetchOne(one);
    // A lost file isn't awaited. We report it as missing, and a phone that has it sends it again.
    if (state === 'whole' || state === 'lost') awaited.delete(one.uid);
    isAnyLost ||= state === 'lost';
  });
  await noteStop(EXCHANGE, silentAt);
  if (!silentAt) {
    const asked = new Set(wanted.map(({ uid }) => uid));
    const missing = recordingsWithoutTrack(await getAllRecordings(), await activityFileSizes());
    await fetchMissing(
      missing.filter(({ uid }) => !asked.has(uid)),
      async (row) => {
        const one = { uid: row.uid, reported: unreported(row), isTrackWanted: true, isFitWanted: true };
        return !!(await fetchOne(one)).id;
      },
    );
  }
  for (const { keep } of [files.tracks, files.fits]) await keep();
  return { ids, awaited, isAnyLost };
}

/** Stores the reported recordings, still without their files. Returns the ids of those that changed. */
async function storeRows(reported: readonly ReportedRecording[], files: SharedFiles): Promise<string[]> {
  const isDeleted = await readDeletions();
  const isOtherTrack = trackComparer(files, await activityFileSizes());
  const changed = new Map<string, ActivityRow>();
  await settle(timeOfAll(reported.map(({ row }) => recordingOf(row))), (around) => {
    const byName = new Map(around.map((row) => [row.uid, row]));
    const byId = new Map(around.map((row) => [row.id, row]));
    for (const one of reported) {
      const { uid } = one.row;
      const local = byName.get(uid) ?? (isImported(one.row) ? byId.get(one.row.id) : undefined);
      if (local) {
        const row = isOtherTrack(one, local) ? local : merged(local, one.row);
        if (row !== local) changed.set(row.id, row);
      } else if (!files.tracks.has(uid) && !isDeleted(one.row)) {
        let { id } = one.row;
        while (byId.has(id)) id += '_';
        byId.set(id, one.row);
        changed.set(id, { ...one.row, id });
      }
    }
    return { rows: [...changed.values()] };
  });
  return [...changed.keys()];
}

/** Returns a function that says whether the server may have a different track than ours under the same name. */
function trackComparer({ tracks }: SharedFiles, here: ReadonlyMap<string, number>) {
  return ({ hasTrack, trackBytes, row: reported }: ReportedRecording, own: ActivityRow): boolean => {
    const bytes = here.get(own.gpx_path);
    // A training log's track has no times that could distinguish it from another one.
    if (!bytes || !hasZone(own.date)) return false;
    const isApart = Math.abs(recordingOf(reported).startMs - recordingOf(own).startMs) > 1000;
    // The other phone may have sent its track without hearing that it arrived.
    if (!hasTrack) return isApart && hasZone(reported.date);
    return isApart || (trackBytes ? trackBytes !== bytes : !tracks.has(own.uid ?? ''));
  };
}

/**
 * Merges two rows of one track. The later edit and the later choice win, but a device's recording keeps the figures
 * from its own files.
 */
export function merged(local: ActivityRow, reported: ActivityRow): ActivityRow {
  const { updated_at, activity_type } = reported;
  const isLater = updated_at > local.updated_at;
  const energy_kcal = (isLater && reported.energy_kcal) || local.energy_kcal || reported.energy_kcal;
  const chosen_at = lastChoice([local, reported]);
  if (!isLater) {
    const isSame = energy_kcal === local.energy_kcal && chosen_at === local.chosen_at;
    return isSame ? local : { ...local, energy_kcal, chosen_at };
  }
  if (!local.gpx_path || !hasZone(local.date))
    return { ...local, ...reportedFields(reported), uid: local.uid, chosen_at };
  return {
    ...local,
    updated_at,
    chosen_at,
    activity_type: activity_type || local.activity_type,
    energy_kcal,
  };
}

const reportedFields = ({ id: _, synced_at: __, gpx_path: ___, ...fields }: ActivityRow) => fields;

interface Wanted {
  uid: string;
  reported: ReportedRecording;
  /** Our recording with that name, if it has a track. */
  own?: ActivityRow;
  isTrackWanted: boolean;
  isFitWanted: boolean;
}

/** Finds the files to fetch from the server. */
async function compareFiles(reported: readonly ReportedRecording[], files: SharedFiles): Promise<Wanted[]> {
  const { tracks, fits } = files;
  const here = await activityFileSizes();
  const isOtherTrack = trackComparer(files, here);
  const rows = new Map((await getAllRecordings()).map((row) => [row.uid, row]));
  const wanted: Wanted[] = [];
  for (const one of reported) {
    const { uid } = one.row;
    const row = rows.get(uid);
    const own = row && here.has(row.gpx_path) ? row : undefined;
    const isDifferent = own !== undefined && isOtherTrack(one, own);
    if (own && !isDifferent) {
      if (one.hasTrack === !tracks.has(uid)) await tracks.dispute(uid);
      const isFitHere = here.has(fits.pathOf(own));
      if (isFitHere && one.hasFit === !fits.has(uid)) await fits.dispute(uid);
    }
    const isTrackWanted = isDifferent || (one.hasTrack && !tracks.has(uid));
    const isFitWanted = one.hasFit === true && !fits.has(uid);
    if (isTrackWanted || isFitWanted) wanted.push({ uid, reported: one, own, isTrackWanted, isFitWanted });
  }
  return wanted;
}

/** A recording that is only known from its row here. Its track counts as whole only if it has its end. */
const unreported = (row: ReportedRecording['row']): ReportedRecording => ({
  row,
  hasTrack: true,
  trackBytes: Number.POSITIVE_INFINITY,
});

interface FetchedFiles {
  state: 'whole' | 'lost' | 'failed' | 'silent';
  /** The activity that now has the files. */
  id?: string;
}

async function fetchFiles(wanted: Wanted, { tracks, fits }: SharedFiles): Promise<FetchedFiles> {
  const { uid, reported, own, isTrackWanted, isFitWanted } = wanted;
  const ownTrack = own && (await phone().files.readBytes(own.gpx_path));
  /** If two recordings have the same name, ours gets another one. */
  const renameOurs = async () => {
    if (!own) return;
    // In this order, because the app may be closed at any time.
    for (const kind of [tracks, fits]) await kind.forget(uid);
    await rename(own);
  };
  const isTrackAsked = isTrackWanted || !ownTrack;
  const track = isTrackAsked ? await tracks.ask(uid) : ownTrack;
  if (track === 'missing') {
    // The name still belongs to that track, which another phone may have.
    await renameOurs();
    return { state: 'lost' };
  }
  if (typeof track === 'string') return { state: track };
  if (track.length < reported.trackBytes && !isWhole(track)) return { state: 'failed' };
  const isOurs = ownTrack !== undefined && sameBytes(track, ownTrack);
  if (!isOurs) await renameOurs();
  const answer = isFitWanted ? await fits.ask(uid) : null;
  if (answer === 'silent') return { state: answer };
  const fit = typeof answer === 'string' ? null : answer;
  const id = isOurs && !fit ? undefined : await addToLibrary(reported.row, track, fit);
  if (isTrackAsked) await tracks.add(uid);
  if (fit) await fits.add(uid);
  return { state: fit === answer ? 'whole' : answer === 'missing' ? 'lost' : 'failed', id };
}

/** A server that fails midway may end its answer as if it were complete. */
const isWhole = (track: Uint8Array): boolean => /gpx>\s*$/.test(decodeXml(track.subarray(-100)));

/** Returns the id of the activity that now has the track, or "" if the activity was deleted. */
async function addToLibrary(row: ActivityRow, track: Uint8Array, fit: Uint8Array | null): Promise<string> {
  const gpx = decodeXml(track);
  // Older versions of the app may have sent the files of two different recordings under one name.
  const other = fit && (await readTrack('mismatchedTrack', fit, gpx));
  const { outcome, id } = await addRecording({
    id: row.id,
    gpx,
    fit: other ? null : fit,
    reported: reportedFields(row),
  });
  if (outcome === 'known') await agreeOnName(id, row, track);
  if (other) await addRecording({ id: row.id, gpx: other, fit });
  return id;
}

/**
 * Two phones may have read the same recording off one device and each given it a name. All phones then keep the name
 * that sorts first.
 */
async function agreeOnName(id: string, reported: ActivityRow, track: Uint8Array): Promise<void> {
  const own = await getActivity(id);
  if (!own?.uid || !sameBytes(await phone().files.readBytes(own.gpx_path), track)) return;
  const uid = [own.uid, reported.uid ?? ''].sort()[0];
  await settle(recordingOf(own), (around) => ({
    rows: around.flatMap((row) => (row.id === id ? { ...merged(row, reported), uid } : [])),
  }));
}
