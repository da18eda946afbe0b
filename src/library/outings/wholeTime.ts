import { readGpxFile } from '../files/activityFiles.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import { readTrack } from '../formats/readTracks.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { isSameOuting, likeness, type Recording, recordingOf } from './sameOuting.ts';

/** What a device's file tells of an outing. */
export const recordingOfFile = (
  summary: Pick<GpxMetadata, 'date' | 'durationS' | 'endMs' | 'distanceM' | 'activityType'>,
): Recording =>
  recordingOf({
    date: summary.date,
    duration_s: summary.durationS,
    end_ms: summary.endMs,
    distance_m: summary.distanceM,
    activity_type: summary.activityType,
  });

/** Reads the activity's track, where an earlier version of the app stored it without its end. */
export async function readWholeTime(row: ActivityRow): Promise<Recording> {
  if (row.end_ms || !row.gpx_path) return recordingOf(row);
  const gpx = await readGpxFile(row.gpx_path).catch(() => '');
  const found = gpx && (await readTrack('extractGpxMetadata', gpx).catch(() => null));
  return recordingOf(found ? { ...row, end_ms: found.endMs } : row);
}

/** Whether the activity is of that outing, by its track where the list's figures leave a doubt. */
export async function isOfOuting(row: ActivityRow, recording: Recording): Promise<boolean> {
  const found = likeness(recordingOf(row), recording);
  return found === 'unclear' ? isSameOuting(await readWholeTime(row), recording) : found === 'same';
}
