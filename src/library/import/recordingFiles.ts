import { perPhone, phone } from '../../phone/phone.ts';
import { fitPathForGpx, readGpxFile, siblingOf } from '../files/activityFiles.ts';
import { readTrack } from '../outings/readTracks.ts';
import type { RecordingFiles, TrackByMinute } from '../outings/trackComparison.ts';
import type { ActivityRow } from '../store/activityStore.ts';

type Stored = Pick<ActivityRow, 'gpx_path' | 'synced_at'>;

/** Null if the recording has no track. Throws if its files exist but can't be read. */
export async function readFiles(gpx_path: string): Promise<RecordingFiles | null> {
  if (!gpx_path || !(await phone().files.exists(gpx_path))) return null;
  const fitPath = await fitPathForGpx(gpx_path);
  return {
    gpx: await readGpxFile(gpx_path),
    fit: fitPath ? await phone().files.readBytes(fitPath) : null,
    hasSml: await phone().files.exists(siblingOf(gpx_path, '.sml')),
  };
}

const KEPT = 50;
const tracks = perPhone(() => new Map<string, TrackByMinute | null>());

/**
 * Reads the recording's track for a comparison. Throws if it can't be read right now. The last tracks are remembered,
 * because a recording that is compared once is soon compared again.
 */
export async function readTrackByMinute(row: Stored): Promise<TrackByMinute | null> {
  const [key, known] = [`${row.gpx_path} ${row.synced_at}`, tracks()];
  if (!known.has(key)) {
    const files = await readFiles(row.gpx_path);
    if (!files) return null;
    known.set(key, await readTrack('trackByMinute', files).catch(() => null));
    if (known.size > KEPT) known.delete(known.keys().next().value!);
  }
  return known.get(key)!;
}
