import { readTrackFile } from '../formats/trackFile.ts';
import { readTrack } from '../outings/readTracks.ts';
import { lengthOf, recordingOf, recordingOfFile } from '../outings/recording.ts';
import { canonicalSportName, isSpecified } from '../sports/sportNames.ts';
import type { ActivityRow } from '../store/activityStore.ts';

/** A track that stood in its file twice had lasted twice as long. */
const FAR_TOO_LONG = 1.5;

/** What an earlier version made of the activity's track, and this one reads otherwise; null where it holds. */
export async function readOtherwise(row: ActivityRow): Promise<Partial<ActivityRow> | null> {
  const told = await readTrack('extractGpxMetadata', await readTrackFile(row.gpx_path));
  const sport = canonicalSportName(told.activityType);
  const isNamed = !isSpecified(row.activity_type) && isSpecified(sport);
  const isShorter =
    told.endMs > 0 && lengthOf(recordingOf(row)) > lengthOf(recordingOfFile(told)) * FAR_TOO_LONG;
  if (!isNamed && !isShorter) return null;
  return {
    ...(isNamed && { activity_type: sport }),
    ...(isShorter && {
      duration_s: told.durationS,
      distance_m: told.distanceM,
      d_plus: told.dPlus,
      end_ms: told.endMs,
    }),
  };
}
