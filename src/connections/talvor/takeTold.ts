import { sameBytes } from '../../base/bytes.ts';
import { severalAtOnce } from '../../base/runs.ts';
import { activityFileSizes } from '../../library/files/activityFiles.ts';
import { decodeXml } from '../../library/formats/xmlText.ts';
import { readDeletions } from '../../library/import/deletedActivities.ts';
import { lastChoice, settle } from '../../library/import/settle.ts';
import { takeRecording } from '../../library/import/takeRecording.ts';
import { readTrack } from '../../library/outings/readTracks.ts';
import { recordingOf, timeOfAll } from '../../library/outings/recording.ts';
import { type ActivityRow, getActivity, getAllRecordings } from '../../library/store/activityStore.ts';
import { hasZone } from '../../library/store/activityUid.ts';
import { phone } from '../../phone/phone.ts';
import { isImported } from '../../services/intervalsIds.ts';
import type { ToldRecording } from './activityRecord.ts';
import { goingOn, noteEnd } from './brokenOff.ts';
import type { SharedFiles } from './sharedFiles.ts';
import { rename } from './trackNames.ts';

interface Taken {
  /** Ids of the activities that are new, or tell something else now. */
  ids: Set<string>;
  /** Names of which the server has something that didn't come. */
  awaited: Set<string>;
  /** Whether it has lost a file that another phone told of. */
  isAnyLost: boolean;
}

/** Takes what other phones tell into the library: first all rows, then their files, each through the library's door. */
export async function takeTold(told: readonly ToldRecording[], files: SharedFiles): Promise<Taken> {
  const ids = new Set(told.length ? await takeRows(told, files) : []);
  const wanted = await compareFiles(told, files);
  const awaited = new Set(wanted.map(({ uid }) => uid));
  let isAnyLost = false;
  let silentAt: string | undefined;
  await severalAtOnce(await goingOn('told', wanted), async (one) => {
    if (silentAt) return;
    // A phone without room must still send what it has.
    const { state, id } = await takeFiles(one, files).catch((): TakenFiles => ({ state: 'failed' }));
    if (state === 'silent') silentAt ??= one.uid;
    // What is lost isn't awaited: we tell that it is missing, and whoever has it sends it again.
    if (state === 'whole' || state === 'lost') awaited.delete(one.uid);
    isAnyLost ||= state === 'lost';
    if (id) ids.add(id);
  });
  for (const { keep } of [files.tracks, files.fits]) await keep();
  await noteEnd('told', silentAt);
  return { ids, awaited, isAnyLost };
}

/** Writes what is told of recordings into the library, still without their files. The ids of those that changed. */
async function takeRows(told: readonly ToldRecording[], files: SharedFiles): Promise<string[]> {
  const isDeleted = await readDeletions();
  const isOther = strangerFinder(files, await activityFileSizes());
  const news = new Map<string, ActivityRow>();
  await settle(timeOfAll(told.map(({ row }) => recordingOf(row))), (around) => {
    const byName = new Map(around.map((row) => [row.uid, row]));
    const byId = new Map(around.map((row) => [row.id, row]));
    for (const one of told) {
      const { uid } = one.row;
      const local = byName.get(uid) ?? (isImported(one.row) ? byId.get(one.row.id) : undefined);
      if (local) {
        const row = isOther(one, local) ? local : merged(local, one.row);
        if (row !== local) news.set(row.id, row);
      } else if (!files.tracks.has(uid) && !isDeleted(one.row)) {
        let { id } = one.row;
        while (byId.has(id)) id += '_';
        byId.set(id, one.row);
        news.set(id, { ...one.row, id });
      }
    }
    return { rows: [...news.values()] };
  });
  return [...news.keys()];
}

/** Tells whether the server may have another track than ours under a name. */
function strangerFinder({ tracks }: SharedFiles, here: ReadonlyMap<string, number>) {
  return ({ hasTrack, trackBytes, row: told }: ToldRecording, own: ActivityRow): boolean => {
    const bytes = here.get(own.gpx_path);
    // A training log's track has no times by which it could be told from another one.
    if (!hasTrack || !bytes || !hasZone(own.date)) return false;
    const apartMs = Math.abs(recordingOf(told).startMs - recordingOf(own).startMs);
    return apartMs > 1000 || (trackBytes ? trackBytes !== bytes : !tracks.has(own.uid ?? ''));
  };
}

/** Of one track, the later word holds, and the later choice. What a device recorded has its figures from its files. */
export function merged(local: ActivityRow, told: ActivityRow): ActivityRow {
  const { updated_at, activity_type } = told;
  const isLater = updated_at > local.updated_at;
  const energy_kcal = (isLater && told.energy_kcal) || local.energy_kcal || told.energy_kcal;
  const chosen_at = lastChoice([local, told]);
  if (!isLater) {
    const isSame = energy_kcal === local.energy_kcal && chosen_at === local.chosen_at;
    return isSame ? local : { ...local, energy_kcal, chosen_at };
  }
  if (!local.gpx_path || !hasZone(local.date))
    return { ...local, ...wordOf(told), uid: local.uid, chosen_at };
  return {
    ...local,
    updated_at,
    chosen_at,
    activity_type: activity_type || local.activity_type,
    energy_kcal,
  };
}

const wordOf = ({ id: _, synced_at: __, gpx_path: ___, ...word }: ActivityRow) => word;

interface Wanted {
  uid: string;
  told: ToldRecording;
  /** The recording of that name here, if it has a track. */
  own?: ActivityRow;
  isTrackWanted: boolean;
  isFitWanted: boolean;
}

/** Finds what isn't on both sides yet. */
async function compareFiles(told: readonly ToldRecording[], files: SharedFiles): Promise<Wanted[]> {
  const { tracks, fits } = files;
  const here = await activityFileSizes();
  const isOther = strangerFinder(files, here);
  const rows = new Map((await getAllRecordings()).map((row) => [row.uid, row]));
  const wanted: Wanted[] = [];
  for (const one of told) {
    const { uid } = one.row;
    const row = rows.get(uid);
    const own = row && here.has(row.gpx_path) ? row : undefined;
    const isStrange = own !== undefined && isOther(one, own);
    if (own && !isStrange) {
      if (one.hasTrack === !tracks.has(uid)) await tracks.hear(uid);
      const isFitHere = here.has(fits.pathOf(own));
      if (isFitHere && one.hasFit === !fits.has(uid)) await fits.hear(uid);
    }
    const isTrackWanted = one.hasTrack && (isStrange || !tracks.has(uid));
    const isFitWanted = one.hasFit === true && !fits.has(uid);
    if (isTrackWanted || isFitWanted) wanted.push({ uid, told: one, own, isTrackWanted, isFitWanted });
  }
  return wanted;
}

interface TakenFiles {
  state: 'whole' | 'lost' | 'failed' | 'silent';
  /** The activity that got them. */
  id?: string;
}

async function takeFiles(wanted: Wanted, { tracks, fits }: SharedFiles): Promise<TakenFiles> {
  const { uid, told, own, isTrackWanted, isFitWanted } = wanted;
  const ownTrack = own && (await phone().files.readBytes(own.gpx_path));
  /** Where two recordings have one name, ours gets another. */
  const giveWay = async () => {
    if (!own) return;
    // In this order, since the app may be closed at any time.
    for (const kind of [tracks, fits]) await kind.forget(uid);
    await rename(own);
  };
  const track = isTrackWanted || !ownTrack ? await tracks.ask(uid) : ownTrack;
  if (track === 'missing') {
    // The name still stands for that track, wherever else it is.
    await giveWay();
    return { state: 'lost' };
  }
  if (typeof track === 'string') return { state: track };
  if (track.length < told.trackBytes && !isWhole(track)) return { state: 'failed' };
  const isOurs = ownTrack !== undefined && sameBytes(track, ownTrack);
  if (!isOurs) await giveWay();
  const answer = isFitWanted ? await fits.ask(uid) : null;
  if (answer === 'silent') return { state: answer };
  const fit = typeof answer === 'string' ? null : answer;
  const id = isOurs && !fit ? undefined : await take(told.row, track, fit);
  await tracks.add(uid);
  if (fit) await fits.add(uid);
  return { state: fit === answer ? 'whole' : answer === 'missing' ? 'lost' : 'failed', id };
}

/** A server that fails in the middle may end its answer as if that were all. */
const isWhole = (track: Uint8Array): boolean => /gpx>\s*$/.test(decodeXml(track.subarray(-100)));

/** The id of the activity that has it now; "" for one that was deleted. */
async function take(row: ActivityRow, track: Uint8Array, fit: Uint8Array | null): Promise<string> {
  const gpx = decodeXml(track);
  // Older versions of the app sent to a name whatever they had, also the files of two recordings.
  const other = fit && (await readTrack('strangeTrack', fit, gpx));
  const { taken, id } = await takeRecording({ id: row.id, gpx, fit: other ? null : fit, told: wordOf(row) });
  if (taken === 'known') await joinNames(id, row, track);
  if (other) await takeRecording({ id: row.id, gpx: other, fit });
  return id;
}

/** Two phones may have read the very same off one device, and named it each: all hold on to the first of the names. */
async function joinNames(id: string, told: ActivityRow, track: Uint8Array): Promise<void> {
  const own = await getActivity(id);
  if (!own?.uid || !sameBytes(await phone().files.readBytes(own.gpx_path), track)) return;
  const uid = [own.uid, told.uid ?? ''].sort()[0];
  await settle(recordingOf(own), (around) => ({
    rows: around.flatMap((row) => (row.id === id ? { ...merged(row, told), uid } : [])),
  }));
}
