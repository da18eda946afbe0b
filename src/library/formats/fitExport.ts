import { either } from '../../base/language.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { fitPathForGpx, readGpxFile, smlPathForGpx } from '../files/activityFiles.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { computeElevationStats, parseTrackPoints, type TrackPoint } from './activityGpx.ts';
import { FIT_EPOCH_S, writeFit } from './fitBytes.ts';
import { convertSmlFileToGpx } from './smlToGpx.ts';

type Summary = Pick<ActivityRow, 'id' | 'duration_s' | 'distance_m' | 'd_plus' | 'activity_type'>;

const SEMICIRCLES = 2 ** 31 / 180;
const METRES_PER_DEGREE = 111_320;

/** The activity's own FIT file, or one made from its other files. */
export async function getFitFile(gpxPath: string, activity: Summary): Promise<string> {
  const own = await fitPathForGpx(gpxPath);
  if (own) return own;
  try {
    const source = await smlPathForGpx(gpxPath);
    if (source?.endsWith('.sml')) {
      const { path } = await convertSmlFileToGpx(source, `${activity.id}_fit_from_sml`);
      return await generateFitFile(path, activity);
    }
  } catch {
    // The GPX has the track too.
  }
  return generateFitFile(gpxPath, activity);
}

/**
 * Writes a small FIT file into the caches folder. It lacks what the GPX has beyond the track, so it must never
 * lie beside the activity's files and pass for its source.
 */
async function generateFitFile(gpxPath: string, activity: Summary): Promise<string> {
  const track = parseTrackPoints(await readGpxFile(gpxPath));
  if (!track.length) throw new Error(either('No GPS points in this GPX', 'Aucun point GPS dans ce GPX'));
  const points = track.filter(({ timestamp }) => timestamp > 0);
  if (!points.length)
    throw new Error(either('The points of this GPX have no times', 'Les points de ce GPX n’ont pas d’heure'));
  const path = `${phone().files.caches}/${fileNameOf(gpxPath).replace(/\.gpx$/, '')}.fit`;
  await phone().files.writeBytes(path, encodeActivity(points, activity));
  return path;
}

const fitSeconds = ({ timestamp }: TrackPoint) => Math.floor(timestamp / 1000) - FIT_EPOCH_S;

/** Numbers of the published FIT profile. */
const messages = { fileId: 0, session: 18, lap: 19, record: 20, activity: 34 };
const events = { session: 8, lap: 9, activity: 26 };
const STOP = 1;
const ACTIVITY_FILE = 4;
const DEVELOPMENT = 255;

function encodeActivity(points: readonly TrackPoint[], activity: Summary): Uint8Array {
  const stats = computeElevationStats(points);
  const start = fitSeconds(points[0]!);
  const end = fitSeconds(points.at(-1)!);
  const ms = Math.round((activity.duration_s || end - start) * 1000);
  const cm = Math.round((activity.distance_m || stats.totalDistance) * 100);
  const rise = Math.round(activity.d_plus || stats.dPlus);
  const sport = toFitSport(activity.activity_type);
  return writeFit([
    {
      message: messages.fileId,
      fields: ['0 enum', '1 uint16', '2 uint16', '4 uint32'],
      rows: [[ACTIVITY_FILE, DEVELOPMENT, 0, start]],
    },
    {
      message: messages.activity,
      fields: ['253 uint32', '1 uint16', '2 enum', '3 enum', '4 enum'],
      rows: [[end, 1, 0, events.activity, STOP]],
    },
    {
      message: messages.session,
      fields: [
        '254 uint16',
        '253 uint32',
        '2 uint32',
        '7 uint32',
        '8 uint32',
        '9 uint32',
        '22 uint16',
        '23 uint16',
        '5 enum',
        '0 enum',
        '1 enum',
      ],
      rows: [[0, end, start, ms, ms, cm, rise, stats.dMinus, sport, events.session, STOP]],
    },
    {
      message: messages.lap,
      fields: ['254 uint16', '253 uint32', '2 uint32', '7 uint32', '9 uint32', '0 enum', '1 enum'],
      rows: [[0, end, start, ms, cm, events.lap, STOP]],
    },
    {
      message: messages.record,
      fields: ['253 uint32', '0 sint32', '1 sint32', '2 uint16', '5 uint32'],
      rows: recordRows(points),
    },
  ]);
}

function recordRows(points: readonly TrackPoint[]): number[][] {
  let distanceM = 0;
  return points.map((point, i) => {
    const { latitude, longitude, elevation } = point;
    const last = points[i - 1] ?? point;
    const east = (longitude - last.longitude) * Math.cos((latitude * Math.PI) / 180);
    distanceM += Math.hypot(latitude - last.latitude, east) * METRES_PER_DEGREE;
    return [
      fitSeconds(point),
      Math.round(latitude * SEMICIRCLES),
      Math.round(longitude * SEMICIRCLES),
      Math.max(0, Math.round((elevation + 500) * 5)),
      Math.round(distanceM * 100),
    ];
  });
}

/** The first line with a word of the sport's name tells its FIT number. */
const fitSports: readonly [words: RegExp, sport: number][] = [
  [/run|course|jogging/, 1],
  [/cycl|vtt|vélo|bik/, 2],
  [/alpin/, 13],
  [/fond|nordic|cross/, 12],
  [/randon|hik/, 17],
  [/walk|march/, 11],
];

export function toFitSport(activityType: string): number {
  const name = activityType.toLowerCase();
  return fitSports.find(([words]) => words.test(name))?.[1] ?? 0;
}
