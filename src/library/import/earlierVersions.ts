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

/** The start of the last activity that `correctEarlier` has gone through. */
const corrected = preference('library.corrected', wholeNumber, 0);
const ALL = Number.MAX_SAFE_INTEGER;
const NOTED_EVERY = 50;

/**
 * Puts right, once, what earlier versions of the app made of gear and of tracks. It takes a while: the next start goes on
 * where the app was closed.
 */
export async function correctEarlier(): Promise<void> {
  const last = await corrected.get();
  if (last === ALL) return;
  if (!last) await takeNewerPartsOff();
  for (const [at, row] of (await getAllRecordings()).reverse().entries()) {
    const { startMs, isLogged } = recordingOf(row);
    if (isLogged || !row.gpx_path || !(startMs >= last)) continue;
    if (at % NOTED_EVERY === 0) await corrected.set(startMs);
    // What can't be read stays as it is.
    const figures = await readOtherwise(row).catch(() => null);
    if (!figures) continue;
    await settle(recordingOf(row), (around) => ({
      rows: around.flatMap((one) => (one.id === row.id ? { ...one, ...figures } : [])),
    }));
    await forgetActivityMetrics(row.id);
  }
  await corrected.set(ALL);
}

/** Rides from before a part was mounted had worn it. What a person said holds. */
async function takeNewerPartsOff(): Promise<void> {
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

/** A track that stood in its file twice had lasted twice as long. */
const FAR_TOO_LONG = 1.5;

/** What this version makes of the activity's track otherwise than an earlier one; null where that holds. */
async function readOtherwise(row: ActivityRow): Promise<Partial<ActivityRow> | null> {
  // What a device sums up itself was right.
  const isOwnTrack = (await smlPathForGpx(row.gpx_path)) === row.gpx_path;
  if (!isOwnTrack && isSpecified(row.activity_type)) return null;
  const told = await readTrack('extractGpxMetadata', await readTrackFile(row.gpx_path));
  const sport = canonicalSportName(told.activityType);
  const isNamed = !isSpecified(row.activity_type) && isSpecified(sport);
  const isShorter =
    told.endMs > 0 && lengthOf(recordingOf(row)) > lengthOf(recordingOfFile(told)) * FAR_TOO_LONG;
  if (!isNamed && !isShorter) return null;
  return {
    ...(isNamed && { activity_type: sport }),
    ...(isShorter && {
      date: told.date,
      start_ms: startMsOf(told.date),
      duration_s: told.durationS,
      distance_m: told.distanceM,
      d_plus: told.dPlus,
      end_ms: told.endMs,
    }),
  };
}
