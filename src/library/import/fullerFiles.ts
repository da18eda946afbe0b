import { phone } from '../../phone/phone.ts';
import { fitPathForGpx, readGpxFile, smlPathForGpx } from '../files/activityFiles.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import { countOf } from '../formats/gpxSensors.ts';
import { readTrack } from '../formats/readTracks.ts';
import type { Arrivals } from '../outings/arrivals.ts';
import { fullerFirst } from '../outings/fullerRecording.ts';
import {
  isSameOuting,
  LEAST_LONGER_MS,
  lengthOf,
  type Recording,
  recordingOf,
} from '../outings/sameOuting.ts';
import type { Fuller } from '../outings/sameTrack.ts';
import { recordingOfFile } from '../outings/wholeTime.ts';
import { kindOfSport } from '../sports/sportNames.ts';
import type { ActivityRow } from '../store/activityStore.ts';

/** Whether what is brought of a recording tells more than the files that the library has of it. */

export interface BroughtRecording {
  /** The text of the activity's track file. */
  gpx: string;
  /** What the device itself gave. */
  fit?: Uint8Array | null;
  sml?: Uint8Array | null;
  /** Where the device tells them better than the track. */
  sport?: string;
  ascentM?: number | null;
}

/** Whether the device gave more than the track. */
const hasOwnFile = async (gpxPath: string): Promise<boolean> => (await smlPathForGpx(gpxPath)) !== gpxPath;

/** Whether `meetRecording` may find more in a recording than the library has of it: if not, no file needs to be read. */
export async function mayTellMore(
  arrivals: Arrivals,
  recording: Recording,
  hasDeviceFile: boolean,
): Promise<boolean> {
  for (const row of arrivals.overlapping(recording)) {
    const isLonger = lengthOf(recording) > lengthOf(recordingOf(row)) + LEAST_LONGER_MS;
    if (isLonger && hasDeviceFile) return true;
    // Of what a device gave, a mere track never takes the place, nor does another file that is no longer.
    if ((isLonger || hasDeviceFile) && !(await hasOwnFile(row.gpx_path))) return true;
  }
  return false;
}

/** Which tells more: what the activity has, which comes first, or what is brought. */
export async function findFuller(
  row: ActivityRow,
  { gpx, fit, sml }: BroughtRecording,
  told: GpxMetadata,
): Promise<Fuller> {
  const { gpx_path } = row;
  const storedFitPath = await fitPathForGpx(gpx_path);
  if (storedFitPath && fit) {
    const storedFit = await phone().files.readBytes(storedFitPath);
    if (isBeginning(storedFit, fit)) return 'second';
    if (isBeginning(fit, storedFit)) return 'first';
  }
  const stored = await readGpxFile(gpx_path).catch(() => '');
  const fuller = stored ? await readTrack('fullerTrack', stored, gpx) : 'other';
  const isOne = fuller !== 'other' || isSameOuting(recordingOf(row), recordingOfFile(told));
  if (!stored || !isOne) return 'other';
  const known = await readTrack('extractGpxMetadata', stored);
  const here = { sport: known.activityType, hasDeviceFile: await hasOwnFile(gpx_path) };
  const there = { sport: told.activityType, hasDeviceFile: Boolean(fit ?? sml) };
  // Of two devices on one outing there is room for one. A mere track tells less, unless it has what the other one may lack.
  if (fuller === 'other') {
    const hasMore = (known.avgHr > 0 && !told.avgHr) || countOf(stored, 'power') > 0;
    if (here.hasDeviceFile || !there.hasDeviceFile || hasMore) return 'other';
    const track = { ...recordingOf(row), hasTrack: true, hasDeviceFile: false };
    const brought = { ...recordingOfFile(told), hasTrack: true, hasDeviceFile: true };
    return fullerFirst(brought, track) < 0 ? 'second' : 'other';
  }
  // The device's file alone tells power and much else.
  if (fuller === 'same') {
    const isAsLong = told.endMs > known.endMs - LEAST_LONGER_MS;
    return isAsLong && there.hasDeviceFile && !here.hasDeviceFile ? 'second' : 'same';
  }
  const [whole, part] = fuller === 'second' ? [there, here] : [here, there];
  const isLost = part.hasDeviceFile && !whole.hasDeviceFile;
  return isLost || (kindOfSport(whole.sport) === 'several') !== (kindOfSport(part.sport) === 'several')
    ? 'other'
    : fuller;
}

/** Its head tells its length, and its last bytes a checksum: both change while a device records. */
const [FIT_HEAD, FIT_END] = [14, 2];
/** The first messages only tell which device it is. */
const LEAST_FIT = 1000;

/** A file that broke off, or was read too early, is the beginning of the whole one. */
const isBeginning = (cut: Uint8Array, whole: Uint8Array): boolean =>
  cut.length >= LEAST_FIT &&
  cut.length < whole.length &&
  cut.subarray(FIT_HEAD, -FIT_END).every((byte, at) => byte === whole[FIT_HEAD + at]);
