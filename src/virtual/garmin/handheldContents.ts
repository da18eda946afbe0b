import { DAY_MS, HOUR_MS } from '../../base/calendarDays.ts';
import { generateActivity, type Sample, type SportKind } from '../generator/activities.ts';
import { type PlainGpxOptions, plainGpx } from '../generator/encodeGpx.ts';
import { courseLine } from '../generator/onCourse.ts';
import type { WatchLog } from '../watch/watchLogs.ts';
import { type ArchivedTrack, deviceDay, fileTime, type HandheldLogs, newOuting } from './handheldFiles.ts';

/** GPX texts by name. */
export type Folder = Record<string, string>;

/** A model, and what such a device has on its drive when it first appears on the desk. */
export interface HandheldModel {
  name: string;
  firmwareVersion: string;
  recordsActivities: boolean;
  /** The device shows at most this many points of a track, and this many places in total. */
  trackPoints: number;
  places: number;
  logs(nowMs: number): HandheldLogs;
  folder(): Folder;
}

/** In the evening, after the outings of the watches on the desk. */
const outing = (sport: SportKind, seed: number, nowMs: number, daysAgo: number): WatchLog =>
  newOuting(sport, seed, (Math.floor(nowMs / DAY_MS) - daysAgo) * DAY_MS + 21.5 * HOUR_MS);

export const etrex: HandheldModel = {
  name: 'eTrex 32x',
  firmwareVersion: '2.90',
  recordsActivities: false,
  trackPoints: 10_000,
  places: 2000,
  logs(nowMs) {
    const hike = (seed: number, daysAgo: number) => outing('hike', seed, nowMs, daysAgo);
    const archived = (log: WatchLog, form: PlainGpxOptions = {}): ArchivedTrack => ({
      fileName: `${fileTime(log.startMs)} Auto.gpx`,
      log,
      form,
    });
    const running = [hike(511, 3), hike(512, 2), hike(513, 1)];
    const [latest] = running.slice(-1);
    const loud = archived(hike(504, 15));
    const week = [hike(521, 22), hike(522, 21), hike(523, 20)];
    return {
      running,
      tracks: [
        archived(hike(501, 5), { name: 'Calanques & back' }),
        archived(hike(502, 8), { name: null }),
        // A planned track that was followed but never recorded.
        { ...archived(hike(503, 12), { name: 'Old way', times: false }), fileName: 'Old way.gpx' },
        { ...loud, fileName: loud.fileName.toUpperCase() },
      ],
      saved: [
        { fileName: `Track_${deviceDay(week[2]!.startMs)}.gpx`, logs: week, savedMs: nowMs - 19 * DAY_MS },
        // Saved during the latest outing, which then continued.
        {
          fileName: `Track_${deviceDay(latest!.startMs)}.gpx`,
          logs: [...running],
          savedMs: latest!.startMs + HOUR_MS,
        },
      ],
      activities: [],
    };
  },
  folder() {
    const head =
      '<?xml version="1.0" encoding="UTF-8"?>\n<gpx xmlns="http://www.topografix.com/GPX/1/1" creator="eTrex 32x" version="1.1">';
    const points = courseLine('hike', 3, 4000, 50).map(
      ({ latitude, longitude, altitude }) =>
        `<rtept lat="${latitude.toFixed(6)}" lon="${longitude.toFixed(6)}"><ele>${altitude}</ele></rtept>`,
    );
    return {
      'Waypoints_12-SEP-26.gpx': `${head}\n<metadata><time>2026-09-12T07:12:00Z</time></metadata>\n<wpt lat="43.231800" lon="5.438200"><time>2026-09-12T07:12:00Z</time><name>Car park</name></wpt>\n<wpt lat="43.211200" lon="5.455800"><name>Cove</name></wpt>\n</gpx>\n`,
      'Été 100% & Hütte #2.gpx': `${head}\n<rte>\n${points.slice(0, 30).join('\n')}\n</rte>\n</gpx>\n`,
      'To the cove.gpx': `${head}\n<rte><name>To the cove</name>\n${points.join('\n')}\n</rte>\n</gpx>\n`,
      'Ridge walk.gpx': plannedWalk(),
    };
  },
};

/** A route from a planning program, which has added the expected time to each point. */
function plannedWalk(): string {
  const { samples } = generateActivity('hike', 9, { startMs: Date.UTC(2026, 8, 1, 8), minutes: 240 });
  const places: Sample[] = samples.filter((_, i) => i % 60 === 0);
  return plainGpx('Route planner', null, [{ name: 'Ridge walk', segments: [places] }]);
}

export const gpsmap: HandheldModel = {
  name: 'GPSMAP 66s',
  firmwareVersion: '9.60',
  recordsActivities: true,
  trackPoints: 20_000,
  places: 10_000,
  logs: (nowMs) => ({
    running: [],
    tracks: [],
    saved: [],
    activities: [outing('hike', 531, nowMs, 9), outing('ride', 532, nowMs, 4)],
  }),
  folder: () => ({}),
};
