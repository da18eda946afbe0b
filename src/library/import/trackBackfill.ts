import { createQueue } from '../../base/runs.ts';
import { listOf, records } from '../../phone/answers.ts';
import { perPhone } from '../../phone/phone.ts';
import { preference, textList } from '../../phone/preferences.ts';
import {
  askIntervals,
  getIntervalsIcuCredentials,
  remoteActivityPath,
} from '../../services/intervalsClient.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { listGpxFiles } from '../files/activityFiles.ts';
import { GPX_HEAD } from '../formats/gpxText.ts';
import { escapeXml } from '../formats/gpxWriter.ts';
import { isIndoorSport } from '../sports/sportNames.ts';
import { type ActivityRow, getAllActivities } from '../store/activityStore.ts';
import { attachTrack } from './attachTrack.ts';

export interface TrackBackfillResult {
  filled: number;
  remaining: number;
}

/** Activities that the service has no track for. They are never requested again. */
const withoutTrack = preference('intervals_no_track_v1', textList, []);

/** Statuses that mean that there is no track, unlike those of a temporary failure. */
const NO_TRACK_STATUSES = [400, 404, 410, 422];

/** Whether the training log may have a track of the activity, judging by its data. */
export const mayHaveTrack = ({
  id,
  distance_m,
  activity_type,
}: Pick<ActivityRow, 'id' | 'distance_m' | 'activity_type'>): boolean =>
  isImported({ id }) && distance_m > 0 && !isIndoorSport(activity_type);

/** The listed activities that still need a track, newest first. */
function intervalsTrackQueue(
  rows: readonly ActivityRow[],
  tracks: ReadonlySet<string>,
  noTrackIds: ReadonlySet<string>,
): ActivityRow[] {
  return rows
    .filter((row) => mayHaveTrack(row) && !tracks.has(row.gpx_path) && !noTrackIds.has(row.id))
    .sort((a, b) => (a.date < b.date ? 1 : a.date > b.date ? -1 : 0));
}

/** Runs wait for each other, so no track is fetched twice, and a later run includes what was imported meanwhile. */
const inTurn = perPhone(createQueue);

/** Fetches the tracks of up to `limit` imported activities, one after the other. */
export const backfillIntervalsTracks = (limit = 40): Promise<TrackBackfillResult> =>
  inTurn()(() => backfill(limit));

async function backfill(limit: number): Promise<TrackBackfillResult> {
  if (!(await getIntervalsIcuCredentials())) return { filled: 0, remaining: 0 };
  const queue = intervalsTrackQueue(
    await getAllActivities(),
    new Set(await listGpxFiles()),
    new Set(await withoutTrack.get()),
  );
  let [filled, without] = [0, 0];
  for (const row of queue.slice(0, limit)) {
    const path = await fetchMissingTrack(row).catch(() => undefined);
    // If the service doesn't answer, each of the others would wait as long.
    if (path === undefined) break;
    if (path) filled++;
    else if (path === '') without++;
  }
  return { filled, remaining: queue.length - filled - without };
}

/** Fetches an activity's track. Returns its path, "" if there is none, or null to try again later. */
export async function fetchMissingTrack(
  row: Pick<ActivityRow, 'id' | 'activity_type'>,
): Promise<string | null> {
  const isAsked = (await getIntervalsIcuCredentials()) && !(await withoutTrack.get()).includes(row.id);
  if (!isAsked) return '';
  const gpx = await fetchTrack(row);
  if (gpx === 'none') await withoutTrack.change((ids) => [...ids, row.id]).catch(() => {});
  return gpx === 'none' ? '' : gpx && attachTrack(row.id, gpx);
}

/** The text of a GPX file, "none" when the service has no track, or null to try again later. */
async function fetchTrack({
  id,
  activity_type,
}: Pick<ActivityRow, 'id' | 'activity_type'>): Promise<string | null> {
  const response = await askIntervals(`${remoteActivityPath(id)}/streams?types=latlng,altitude`);
  if (!response) return null;
  if (NO_TRACK_STATUSES.includes(response.status)) return 'none';
  if (!response.ok) return null;
  const answer = await response.json();
  if (!Array.isArray(answer)) return null;
  const streams = new Map(records(answer).map((stream) => [stream.type, stream]));
  const positions = streams.get('latlng');
  const gpx = buildGpx(
    activity_type || 'Activity',
    listOf(positions?.data),
    listOf(positions?.data2),
    listOf(streams.get('altitude')?.data),
  );
  return gpx || 'none';
}

/** The shortest decimal text, never with an exponent. */
const decimal = (value: number): string =>
  /e/i.test(String(value)) ? value.toFixed(10).replace(/\.?0+$/, '') : String(value);

/** A small GPX without times, or "" when no position is usable. */
function buildGpx(name: string, latitudes: unknown[], longitudes: unknown[], altitudes: unknown[]): string {
  const points = latitudes.slice(0, longitudes.length).flatMap((latitude, at) => {
    const longitude = longitudes[at];
    if (typeof latitude !== 'number' || typeof longitude !== 'number') return [];
    const altitude = altitudes[at];
    const ele = typeof altitude === 'number' ? `<ele>${decimal(altitude)}</ele>` : '';
    return [`<trkpt lat="${decimal(latitude)}" lon="${decimal(longitude)}">${ele}</trkpt>`];
  });
  if (!points.length) return '';
  return [
    ...GPX_HEAD,
    `<trk><name>${escapeXml(name, /[&<>]/g)}</name><trkseg>${points.join('')}</trkseg></trk>`,
    '</gpx>',
  ].join('\n');
}
