import { messageOf } from '../../app/errors.ts';
import {
  adoptSmlFile,
  readGpxFile,
  readSmlModeName,
  writeFitFile,
  writeGpxFile,
} from '../../library/files/activityFiles.ts';
import { extractGpxMetadata, type GpxMetadata } from '../../library/formats/activityGpx.ts';
import { base64ToBytes, fitAscent } from '../../library/formats/fitActivity.ts';
import { attributeMoveToGear } from '../../library/gear/gearAttribution.ts';
import type { BroughtRecording } from '../../library/import/fullerFiles.ts';
import { meetRecording } from '../../library/import/grownRecording.ts';
import type { Arrivals } from '../../library/outings/arrivals.ts';
import { LEAST_LONGER_MS, type Recording, recordingOf } from '../../library/outings/sameOuting.ts';
import { isOfOuting, recordingOfFile } from '../../library/outings/wholeTime.ts';
import { canonicalSportName } from '../../library/sports/sportNames.ts';
import {
  type ActivityRow,
  freeActivityId,
  getActivity,
  markActivitySynced,
} from '../../library/store/activityStore.ts';
import { activityIdAt, textHash } from '../../library/store/activityUid.ts';
import { isActivityDeleted, keepAway, rejectJunkActivity } from '../../library/store/deletedActivities.ts';
import { phone } from '../../phone/phone.ts';

/** What a watch gave, by log. */
export interface ReadLogs {
  gpx: string[];
  /** Base64. */
  fits: (string | null)[];
  /** Paths. */
  sml: string[];
}

export interface StoredLog {
  hasSml: boolean;
  smlError?: string;
}

export interface StoreOptions {
  /** Which activities that the library has are written again. */
  rewrite: 'none' | 'changed' | 'all';
  arrivals: Arrivals;
  /** Gets the ids of the logs that could be read. */
  given: Set<string>;
}

/** Makes the log an activity with its files, or gives it the place of a part of it; none when it was skipped. */
export async function storeLog(
  logs: ReadLogs,
  index: number,
  { rewrite, arrivals, given }: StoreOptions,
): Promise<StoredLog | null> {
  const gpx = logs.gpx[index]!;
  const summary = readSummary(gpx);
  if (!summary) return null;
  const { date, durationS, distanceM, energyKcal, recording } = summary;
  const logId = activityIdAt(date) || `log_${textHash(gpx)}`;
  given.add(logId);

  if (await isActivityDeleted(logId)) return null;
  const brought = await readBrought(logs, index, summary);
  const met = await meetRecording(arrivals, brought);
  if (met && !met.isSame) return met.isReplaced ? { hasSml: brought.sml !== null } : null;
  const namesake = await getActivity(logId);
  // Another device may have begun in the same second, or tell of the outing in another way: both stay.
  const isOther =
    Boolean(recording.startMs && namesake?.gpx_path) && !(await isOfOuting(namesake!, recording));
  const known = isOther ? null : namesake;
  if (known && !(await isDue(known, gpx, recording, rewrite))) return null;
  const id = isOther ? await freeActivityId(logId) : logId;
  if (await rejectJunkActivity(id, durationS, distanceM)) return null;
  if (!known && (await arrivals.find(recording))) {
    await keepAway([id]);
    return null;
  }

  // A file without a row is left from a sync that broke off.
  const overwrite = !known || rewrite !== 'none';
  await storeFit(id, brought.fit, overwrite);
  const stored = await storeSml(id, logs.sml[index], overwrite);
  // Before the activity is there: what breaks off after this line is credited already, and is so only once.
  if (!known) await attributeMoveToGear(id, brought.sport, distanceM, durationS, date);
  // The last file, since a GPX counts as an activity: when the app is closed before, the log comes again.
  const gpxPath = await writeGpxFile(id, gpx, overwrite);
  if (!gpxPath) return null;

  await markActivitySynced({
    id,
    synced_at: phone().clock.now(),
    gpx_path: gpxPath,
    date,
    duration_s: durationS,
    distance_m: distanceM,
    d_plus: brought.ascentM ?? summary.dPlus,
    activity_type: brought.sport,
    // Only other sources tell it, or tell it better.
    device: known?.device,
    energy_kcal: known?.energy_kcal || energyKcal,
    end_ms: recording.endMs,
  });
  return stored;
}

async function readBrought(
  { gpx, fits, sml }: ReadLogs,
  index: number,
  { activityType }: GpxMetadata,
): Promise<BroughtRecording & { sport: string }> {
  const fit = fits[index] ? base64ToBytes(fits[index]) : null;
  const smlPath = sml[index];
  const modeName = smlPath && (await readSmlModeName(smlPath));
  return {
    gpx: gpx[index]!,
    fit,
    sml: smlPath ? await readBytes(smlPath) : null,
    sport: canonicalSportName(modeName || activityType),
    // The watch reckons it with its barometer; the activity's own screen shows that one too.
    ascentM: fit && fitAscent(fit),
  };
}

/** Without it, the whole recording still is more than a part. */
const readBytes = (path: string): Promise<Uint8Array | null> =>
  phone()
    .files.readBytes(path)
    .catch(() => null);

/**
 * Whether a stored activity is to be written again. By cable a Dedozev gives less of a track than over Bluetooth, and
 * still less once newer outings have taken its place: that never replaces what the library has.
 */
async function isDue(
  known: ActivityRow,
  gpx: string,
  { endMs }: Recording,
  rewrite: StoreOptions['rewrite'],
) {
  // Nor does a log that breaks off earlier.
  if (rewrite === 'none' || endMs < recordingOf(known).endMs - LEAST_LONGER_MS) return false;
  if (rewrite === 'all') return true;
  const stored = await readGpxFile(known.gpx_path).catch(() => '');
  return stored !== gpx && pointCount(gpx) >= pointCount(stored);
}

const pointCount = (gpx: string): number => gpx.split('<trkpt').length;

/** One log that can't be read must not stand in the way of those behind it. */
function readSummary(gpx: string) {
  try {
    const summary = extractGpxMetadata(gpx);
    return { ...summary, recording: recordingOfFile(summary) };
  } catch (error) {
    console.log('[sync] a log was skipped, its summary does not read:', messageOf(error));
    return null;
  }
}

async function storeFit(id: string, fit: BroughtRecording['fit'], overwrite: boolean): Promise<void> {
  try {
    await writeFitFile(id, fit, overwrite);
  } catch (error) {
    console.log(`[sync] .fit write failed for ${id}, GPX still saved:`, messageOf(error));
  }
}

async function storeSml(id: string, path: string | undefined, overwrite: boolean): Promise<StoredLog> {
  try {
    return { hasSml: Boolean(await adoptSmlFile(id, path, overwrite)) };
  } catch (error) {
    console.log(`[sync] .sml write failed for ${id}, GPX still saved:`, messageOf(error));
    return { hasSml: false, smlError: `${id}: ${messageOf(error)}` };
  }
}
