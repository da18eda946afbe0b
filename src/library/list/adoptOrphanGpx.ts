import { shared } from '../../base/runs.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { activityFileStem, listGpxFiles } from '../files/activityFiles.ts';
import { readTrack } from '../formats/readTracks.ts';
import { readTrackFile } from '../formats/trackFile.ts';
import { attributeMoves } from '../gear/gearAttribution.ts';
import { dropImportedTwins } from '../import/importedTwins.ts';
import { idOfTrack, joinLogDoubles } from '../import/logTracks.ts';
import { type Arrivals, readArrivals } from '../outings/arrivals.ts';
import { recordingOf } from '../outings/sameOuting.ts';
import { canonicalSportName, UNSPECIFIED } from '../sports/sportNames.ts';
import {
  ACTIVITY_PAGE,
  getAllSyncedIds,
  markActivitiesSynced,
  type NewActivityRow,
} from '../store/activityStore.ts';
import { keepAway, rejectJunkActivity } from '../store/deletedActivities.ts';
import { keepMetrics, type ReadTrack } from './metricsCache.ts';

/**
 * Stores an activity for each track file that has none, and tells how many there were. `onPage` hears of each
 * page's worth but the last.
 */
export const adoptOrphanGpx = shared(async (onPage: () => void = () => {}): Promise<number> => {
  const joined = await joinLogDoubles();
  const [paths, ids] = await Promise.all([listGpxFiles(), getAllSyncedIds()]);
  const known = new Set([...ids, ...ids.map(activityFileStem)]);
  const orphans = paths.filter((path) => nameOf(path) && !known.has(nameOf(path)));
  if (!orphans.length) return joined;
  const arrivals = await readArrivals();
  let count = 0;
  // Many rows stored together take hardly longer than one.
  for (let at = 0; at < orphans.length; at += ACTIVITY_PAGE) {
    const tracks: Orphan[] = [];
    for (const path of orphans.slice(at, at + ACTIVITY_PAGE)) {
      const track = await read(path, arrivals).catch(() => null);
      if (track) tracks.push(track);
    }
    const stored = await store(tracks).catch(() => 0);
    count += stored;
    if (stored && at + ACTIVITY_PAGE < orphans.length) onPage();
  }
  if (count) await dropImportedTwins();
  return count + joined;
});

interface Orphan extends ReadTrack {
  row: NewActivityRow;
}

const nameOf = (path: string) => fileNameOf(path).slice(0, -'.gpx'.length);

/** None for junk, and for an outing that another device has told of since the file was written. */
async function read(path: string, arrivals: Arrivals): Promise<Orphan | null> {
  const id = idOfTrack(nameOf(path));
  const found = await readTrack('extractGpxMetadata', await readTrackFile(path));
  if (await rejectJunkActivity(id, found.durationS, found.distanceM)) return null;
  const row = {
    id,
    synced_at: phone().clock.now(),
    gpx_path: path,
    date: found.date || startNamedBy(id),
    duration_s: found.durationS,
    distance_m: found.distanceM,
    d_plus: found.dPlus,
    activity_type: canonicalSportName(found.activityType) || UNSPECIFIED,
    energy_kcal: found.energyKcal,
    end_ms: found.endMs,
    // Whoever tells more of it is right.
    ...(found.date ? {} : { updated_at: 0 }),
  };
  const recording = recordingOf(row);
  if (await arrivals.find(recording)) {
    await keepAway([id]);
    return null;
  }
  arrivals.add(recording);
  return { row, found };
}

/** Only tracks that come from a training log lack their times, and it tells the time on the wall. */
const startNamedBy = (id: string): string =>
  /^\d{8}T\d{6}/.test(id) ? id.replace(/^(....)(..)(..)T(..)(..)(..).*$/, '$1-$2-$3T$4:$5:$6') : '';

/** Tells how many there were. */
async function store(tracks: readonly Orphan[]): Promise<number> {
  // An import may have stored some meanwhile, with more than the files tell.
  const known = new Set(await getAllSyncedIds());
  const fresh = tracks.filter(({ row }) => !known.has(row.id));
  if (!fresh.length) return 0;
  // Before the rows: what breaks off here is credited by the next try, and only once.
  await attributeMoves(fresh.map(({ row }) => row).filter((row) => !isImported(row)));
  await markActivitiesSynced(fresh.map(({ row }) => row));
  await keepMetrics(fresh);
  return fresh.length;
}
