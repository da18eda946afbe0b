import { createQueue } from '../../base/runs.ts';
import { fileNameOf } from '../../phone/files.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import { readTrack } from '../formats/readTracks.ts';
import { readTrackFile } from '../formats/trackFile.ts';
import { clearActivityGear, hadGear, isActivityTagged, moveActivityGear } from '../gear/activityGear.ts';
import { attributeMoves } from '../gear/gearAttribution.ts';
import type { Arrivals } from '../outings/arrivals.ts';
import { recordingOf } from '../outings/sameOuting.ts';
import { recordingOfFile } from '../outings/wholeTime.ts';
import { canonicalSportName, UNSPECIFIED } from '../sports/sportNames.ts';
import { type ActivityRow, getActivity } from '../store/activityStore.ts';
import { rejectDuplicateImport } from '../store/deletedActivities.ts';
import { getDb } from '../store/libraryDatabase.ts';
import { type ReplacedFigures, replaceRecording } from '../store/replacement.ts';
import { deleteOwnFiles } from '../store/unusedFiles.ts';
import { type BroughtRecording, findFuller } from './fullerFiles.ts';

/**
 * A recording may come cut: half a file, a watch that lost power, a track that was read at lunch. When the whole one comes,
 * it takes that one's place, as a device's own file takes that of a mere track. Whoever brings recordings asks here first:
 *
 *     const arrivals = await readArrivals();
 *     const met = await meetRecording(arrivals, { gpx, fit });
 *     if (met?.isReplaced) newCount++;
 *     else if (!met && !(await arrivals.find(recording))) store it as a new activity
 *
 * Files become activities when the list adopts them: who stores files alone calls `adoptOrphanGpx` before `readArrivals`.
 */

const inTurn = perPhone(createQueue);

export interface MetRecording {
  /** The activity's. */
  id: string;
  /** False where the library has as much or more of it. */
  isReplaced: boolean;
  /** The library has just as much of it. */
  isSame: boolean;
}

/**
 * Looks for the activity that has this very recording, if only a part of it: that one gets its files, its figures, and its
 * gear the kilometres. What the user changed stays. Null where there is none, and in doubt: then both may stay.
 */
export const meetRecording = (arrivals: Arrivals, brought: BroughtRecording): Promise<MetRecording | null> =>
  inTurn()(async () => {
    const told = await readTrack('extractGpxMetadata', brought.gpx);
    const parts: ActivityRow[] = [];
    for (const { id } of arrivals.overlapping(recordingOfFile(told))) {
      const row = await getActivity(id);
      const fuller = row?.gpx_path ? await findFuller(row, brought, told) : 'other';
      if (fuller === 'first' || fuller === 'same')
        return { id, isReplaced: false, isSame: fuller === 'same' };
      if (row && fuller === 'second') parts.push(row);
    }
    const [first, ...others] = parts.sort((one, other) => one.synced_at - other.synced_at);
    if (!first) return null;
    const figures = await figuresFor(first, brought, told);
    // Where it was in doubt whether two parts are of one recording, both were kept; the whole one has them both.
    for (const { id } of others) await joinGear(id, first.id);
    await replace(first, brought, figures);
    for (const part of others) {
      await rejectDuplicateImport(part.id);
      await deleteOwnFiles(part);
    }
    const grown: ActivityRow = { ...first, ...figures };
    arrivals.add(recordingOf(grown), grown);
    return { id: first.id, isReplaced: true, isSame: false };
  });

/** Gear counts the kilometres of an outing once. */
const joinGear = async (from: string, to: string): Promise<void> =>
  (await isActivityTagged(to)) ? clearActivityGear(from) : moveActivityGear(from, to);

/** What the activity tells otherwise than its own file did was told by the user, or by someone who knew better. */
async function figuresFor(
  row: ActivityRow,
  { sport = '', ascentM }: BroughtRecording,
  told: GpxMetadata,
): Promise<ReplacedFigures> {
  const before = await readTrack('extractGpxMetadata', await readTrackFile(row.gpx_path));
  const sportOf = (name: string) => canonicalSportName(name) || UNSPECIFIED;
  const toldSport = sportOf(sport || told.activityType);
  const isOwnSport = ![sportOf(before.activityType), UNSPECIFIED, ''].includes(row.activity_type);
  const isOwnEnergy = row.energy_kcal > 0 && row.energy_kcal !== Math.round(before.energyKcal);
  return {
    id: row.id,
    // The version of all that is read of its files.
    synced_at: Math.max(phone().clock.now(), row.synced_at + 1),
    // Other phones know the activity by its start.
    date: row.date,
    start_ms: row.start_ms,
    end_ms: told.endMs,
    duration_s: told.durationS,
    distance_m: told.distanceM,
    d_plus: ascentM ?? told.dPlus,
    activity_type: isOwnSport || toldSport === UNSPECIFIED ? row.activity_type : toldSport,
    energy_kcal: isOwnEnergy ? row.energy_kcal : Math.round(told.energyKcal) || row.energy_kcal,
  };
}

async function replace(
  { gpx_path, activity_type }: ActivityRow,
  { gpx, fit, sml }: BroughtRecording,
  figures: ReplacedFigures,
): Promise<void> {
  await replaceRecording(await getDb(), fileNameOf(gpx_path), figures, {
    '.gpx': new TextEncoder().encode(gpx),
    '.fit': fit ?? undefined,
    '.sml': sml ?? undefined,
  });
  // Of a sport that the cut file didn't tell, the gear wasn't known.
  if (figures.activity_type !== activity_type && !(await hadGear(figures.id)))
    await attributeMoves([figures]);
}
