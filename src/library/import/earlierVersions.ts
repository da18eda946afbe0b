import { preference, wholeNumber } from '../../phone/preferences.ts';
import { smlPathForGpx } from '../files/activityFiles.ts';
import { readTrackFile } from '../formats/trackFile.ts';
import { crediting, getGearCredits, SAID_BY_LOG } from '../gear/activityGear.ts';
import { wasMounted } from '../gear/gearParts.ts';
import { getAllGear } from '../gear/gearStore.ts';
import { madeAt } from '../gear/gearUsage.ts';
import { readTrack } from '../outings/readTracks.ts';
import { lengthOf, recordingOf, recordingOfFile } from '../outings/recording.ts';
import { canonicalSportName, isSpecified } from '../sports/sportNames.ts';
import { type ActivityRow, forgetActivityMetrics, getAllRecordings } from '../store/activityStore.ts';
import { startMsOf } from '../store/activityUid.ts';
import { runTogether } from '../store/libraryDatabase.ts';
import { settle } from './settle.ts';

/** The start of the last activity that `correctEarlier` has checked. */
const corrected = preference('library.corrected', wholeNumber, 0);
const ALL = Number.MAX_SAFE_INTEGER;
const NOTED_EVERY = 50;

/**
 * Corrects, once, what earlier versions of the app got wrong about gear and tracks. This takes a while. If the app is
 * closed, the next start continues from there.
 */
export async function correctEarlier(): Promise<void> {
  const last = await corrected.get();
  if (last === ALL) return;
  if (!last) await removeNewerParts();
  for (const [at, row] of (await getAllRecordings()).reverse().entries()) {
    const { startMs, isLogged } = recordingOf(row);
    if (isLogged || !row.gpx_path || !(startMs >= last)) continue;
    if (at % NOTED_EVERY === 0) await corrected.set(startMs);
    // What can't be read stays as it is.
    const figures = await readCorrections(row).catch(() => null);
    if (!figures) continue;
    await settle(recordingOf(row), (around) => ({
      rows: around.flatMap((one) => (one.id === row.id ? { ...one, ...figures } : [])),
    }));
    await forgetActivityMetrics(row.id);
  }
  await corrected.set(ALL);
}

/** Has the next start correct everything again. Call this when an earlier version's data has been restored. */
export const correctAgain = (): Promise<void> => corrected.set(0);

/**
 * Removes parts from rides before they were mounted, which earlier versions had given them. What a person chose is
 * kept.
 */
async function removeNewerParts(): Promise<void> {
  const gear = new Map((await getAllGear(true)).map((one) => [one.id, one]));
  const credits = await getGearCredits();
  await runTogether(
    credits.flatMap((credit) => {
      const part = gear.get(credit.gear_id);
      const owner = gear.get(part?.parentId ?? '');
      const startMs = credit.start_ms || startMsOf(credit.date);
      const isSaid = credit.removed || (credit.said_at ?? 0) > SAID_BY_LOG;
      if (!part || !owner || !startMs || isSaid || !madeAt(part.id) || wasMounted(part, owner, startMs))
        return [];
      return crediting({ ...credit, removed: 1, assigned_at: credit.assigned_at + 1 });
    }),
  );
}

/** A track that was in its file twice had counted as twice as long. */
const FAR_TOO_LONG = 1.5;

/** What this version reads differently from the activity's track; null if the stored values are right. */
async function readCorrections(row: ActivityRow): Promise<Partial<ActivityRow> | null> {
  // A device's own summary was right.
  const hasDeviceFile = (await smlPathForGpx(row.gpx_path)) !== row.gpx_path;
  if (hasDeviceFile && isSpecified(row.activity_type)) return null;
  const summary = await readTrack('extractGpxMetadata', await readTrackFile(row.gpx_path));
  const sport = canonicalSportName(summary.activityType);
  const isNamed = !isSpecified(row.activity_type) && isSpecified(sport);
  const isShorter =
    summary.endMs > 0 && lengthOf(recordingOf(row)) > lengthOf(recordingOfFile(summary)) * FAR_TOO_LONG;
  if (!isNamed && !isShorter) return null;
  return {
    ...(isNamed && { activity_type: sport }),
    ...(isShorter && {
      date: summary.date,
      start_ms: startMsOf(summary.date),
      duration_s: summary.durationS,
      distance_m: summary.distanceM,
      d_plus: summary.dPlus,
      end_ms: summary.endMs,
    }),
  };
}
