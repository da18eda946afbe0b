import { readGpxFile } from '../files/activityFiles.ts';
import { type GpxMetadata, parseTrackPoints } from '../formats/activityGpx.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { isSameOuting, likeness, type Recording, recordingOf } from './sameOuting.ts';

type Track = readonly { timestamp: number }[];

/** To the track's last point: what was told of the duration may leave the pauses out. */
function withWholeTime(recording: Recording, track: Track): Recording {
  const last = track.findLast(({ timestamp }) => timestamp > 0);
  return last ? { ...recording, endMs: Math.max(recording.endMs, last.timestamp) } : recording;
}

/** What a device's file tells of an outing. */
export const recordingOfFile = (
  summary: Pick<GpxMetadata, 'date' | 'durationS' | 'distanceM' | 'activityType'>,
  track: Track,
): Recording =>
  withWholeTime(
    recordingOf({
      date: summary.date,
      duration_s: summary.durationS,
      distance_m: summary.distanceM,
      activity_type: summary.activityType,
    }),
    track,
  );

/** Reads the activity's track, where there is one. */
export async function readWholeTime(row: ActivityRow): Promise<Recording> {
  const gpx = row.gpx_path ? await readGpxFile(row.gpx_path).catch(() => '') : '';
  return withWholeTime(recordingOf(row), parseTrackPoints(gpx));
}

/** Whether the activity is of that outing, by its track where the list's figures leave a doubt. */
export async function isOfOuting(row: ActivityRow, recording: Recording): Promise<boolean> {
  const found = likeness(recordingOf(row), recording);
  return found === 'unclear' ? isSameOuting(await readWholeTime(row), recording) : found === 'same';
}
