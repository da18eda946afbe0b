import { severalAtOnce } from '../../base/runs.ts';
import { phone } from '../../phone/phone.ts';
import { fitPathForGpx } from '../files/activityFiles.ts';
import type { GpxMetadata } from '../formats/activityGpx.ts';
import { fitAscent } from '../formats/fitActivity.ts';
import { readTrackFile } from '../formats/trackFile.ts';
import { readTrack } from '../outings/readTracks.ts';
import {
  type ActivityPageRow,
  type ActivityRow,
  getActivitiesMissingMetrics,
  saveActivityMetrics,
  updateImportedActivity,
} from '../store/activityStore.ts';
import { hasZone } from '../store/activityUid.ts';
import { ALL_METRICS, buildMetrics, type ListActivity, metricRaw } from '../store/metrics.ts';

/**
 * Reads the values that only the track file has, and keeps them in the database. Returns null if the file can't be
 * read.
 */
export async function cacheGpxMetrics(row: ActivityRow): Promise<GpxMetadata | null> {
  if (!row.gpx_path) return null;
  let found: GpxMetadata;
  try {
    found = await readTrack('extractGpxMetadata', await readTrackFile(row.gpx_path, row.distance_m));
    if (isEveryRise(row, found)) found.dPlus = (await ascentOfDevice(row.gpx_path)) ?? found.dPlus;
  } catch {
    return null;
  }
  const corrected = withFileValues(row, found);
  if (corrected !== row) {
    const { duration_s, distance_m, d_plus, end_ms } = corrected;
    // This doesn't count as an edit, because other phones find the same values themselves.
    await updateImportedActivity(row.id, { duration_s, distance_m, d_plus, end_ms }).catch(() => {});
  }
  // A failure does no harm: the file is read again when its activity is next shown.
  const metrics = buildMetrics(corrected, found);
  const values = Object.fromEntries(ALL_METRICS.map(({ key }) => [key, metricRaw(metrics, key)]));
  await saveActivityMetrics(row.id, row.synced_at, JSON.stringify(found), values).catch(() => {});
  return found;
}

/**
 * The activity with the values from its files, which an earlier version may have read differently. Values from a
 * training log stay, and so does an ascent that a device gave elsewhere.
 */
export function withFileValues<T extends ActivityRow>(row: T, found: GpxMetadata): T {
  const { durationS, distanceM, endMs, dPlus } = found;
  if (!hasZone(row.date) || !durationS) return row;
  const d_plus = isEveryRise(row, found) ? dPlus : row.d_plus;
  const isSame = row.duration_s === durationS && Math.round(row.distance_m) === Math.round(distanceM);
  if (isSame && d_plus === row.d_plus) return row;
  return {
    ...row,
    duration_s: durationS,
    distance_m: distanceM,
    d_plus,
    end_ms: row.end_ms || endMs || null,
  };
}

/**
 * Whether the stored ascent counts every small rise, as in earlier versions. It needn't match exactly, because tracks
 * are cleaned a little better now.
 */
const isEveryRise = ({ d_plus }: ActivityRow, { dPlus, everyRiseM }: GpxMetadata): boolean =>
  d_plus !== dPlus && Math.abs(d_plus - everyRiseM) <= everyRiseM * 0.02;

const ascentOfDevice = async (gpxPath: string): Promise<number | null> => {
  const path = await fitPathForGpx(gpxPath);
  return path ? fitAscent(await phone().files.readBytes(path)) : null;
};

/** The rows of a page as the list shows them, and those whose files have to be read for the rest. */
export function enrich(rows: readonly ActivityPageRow[]): { items: ListActivity[]; unread: ActivityRow[] } {
  const unread: ActivityRow[] = [];
  const items = rows.map(({ metrics_json, metrics_synced_at, ...row }) => {
    const cached = metrics_synced_at === row.synced_at ? parse(metrics_json) : null;
    if (!cached && row.gpx_path) unread.push(row);
    return { ...row, metrics: buildMetrics(row, cached) };
  });
  return { items, unread };
}

function parse(json: string | null): GpxMetadata | null {
  try {
    return json ? JSON.parse(json) : null;
  } catch {
    return null;
  }
}

/**
 * Prepares a sort by a value that only the files have: reads every file that hasn't been read yet. `report` is called
 * with the progress; if it returns false, the work ends.
 */
export async function prepareGpxSort(
  sortKey: string,
  report: (at: number, count: number) => boolean,
): Promise<void> {
  if (!ALL_METRICS.some(({ key, isInFile }) => key === sortKey && isInFile)) return;
  const missing = await getActivitiesMissingMetrics();
  let goesOn = true;
  await severalAtOnce(missing.entries(), async ([at, row]) => {
    goesOn &&= report(at + 1, missing.length);
    if (goesOn) await cacheGpxMetrics(row);
  });
}
