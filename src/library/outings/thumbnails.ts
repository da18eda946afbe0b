import type { TrackPlace } from '../../base/geodesy.ts';
import { createQueue } from '../../base/runs.ts';
import { isRecord } from '../../phone/answers.ts';
import { perPhone } from '../../phone/phone.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { readGpxFile } from '../files/activityFiles.ts';
import { readTrack } from './readTracks.ts';

const loaded = perPhone(() => new Map<string, TrackPlace[]>());
const inTurn = perPhone(createQueue);

const isPlace = (value: unknown): value is TrackPlace =>
  isRecord(value) && Number.isFinite(value.lat) && Number.isFinite(value.lon);
const points = listOf(isPlace);
const storedTrack = (gpxPath: string) => preference(`thumb_v1:${gpxPath}`, points, []);

/** The track, if it has been read since the app started. */
export const knownThumbnail = (gpxPath: string): TrackPlace[] | undefined => loaded().get(gpxPath);

/**
 * Reads one track at a time, in the order of the calls. `isWanted` is called when its turn comes, so that cards that
 * were scrolled out of sight don't hold up those on the screen.
 */
export const loadThumbnail = (gpxPath: string, isWanted: () => boolean): Promise<TrackPlace[]> =>
  inTurn()(async () => {
    const known = loaded().get(gpxPath);
    if (known || !isWanted()) return known ?? [];
    const track = await findTrack(gpxPath);
    loaded().set(gpxPath, track);
    return track;
  });

async function findTrack(gpxPath: string): Promise<TrackPlace[]> {
  const stored = storedTrack(gpxPath);
  const kept = await stored.get();
  if (kept.length) return kept;
  const track = await readGpxFile(gpxPath)
    .then((gpx) => readTrack('quickTrack', gpx))
    .catch(() => []);
  if (track.length) stored.keep(track);
  return track;
}

/** Forgets the picture of a deleted track: another track may get the same path. */
export async function forgetThumbnail(gpxPath: string): Promise<void> {
  loaded().delete(gpxPath);
  await storedTrack(gpxPath)
    .clear()
    .catch(() => {});
}
