import { concat } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { fitPathOf, readGpxFile, smlPathForGpx } from '../files/activityFiles.ts';
import {
  extractGpxMetadata,
  type GpxMetadata,
  parseTrackTexts,
  type TrackPoint,
} from '../formats/activityGpx.ts';
import { computeElevationStats } from '../formats/elevationStats.ts';
import { FIT_EPOCH_S, type FitTable, writeFit } from '../formats/fitBytes.ts';
import { readFitFile } from '../formats/fitFile.ts';
import { type Lap, rawColumn } from '../formats/fitMessages.ts';
import { type Sensor, sensorsOf } from '../formats/gpxSensors.ts';
import { convertSmlFileToGpx } from '../formats/smlToGpx.ts';
import { toFitSport } from '../sports/fitSports.ts';
import type { ActivityRow } from './activityStore.ts';

type Summary = Pick<ActivityRow, 'id' | 'duration_s' | 'distance_m' | 'd_plus' | 'activity_type'>;

const SEMICIRCLES = 2 ** 31 / 180;

/**
 * The activity's own FIT file, or one made from its other files. If its own file is truncated, returns a closed copy
 * with all its data.
 */
export async function getFitFile(gpxPath: string, activity: Summary): Promise<string> {
  const own = await fitPathOf({ id: activity.id, gpx_path: gpxPath });
  if (own) return closedFitFile(own, activity).catch(() => own);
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

/** Adds the missing end to a truncated file: services refuse a file without one. */
async function closedFitFile(own: string, activity: Summary): Promise<string> {
  const { files } = phone();
  const bytes = await files.readBytes(own);
  const { isWhole, parts, records, start, session, laps } = readFitFile(bytes);
  if (isWhole) return own;
  const held = concat(...parts.map(([from, to]) => bytes.subarray(from, to)));
  const end = rawColumn(records, 'time').at(-1) ?? start;
  const { activity: last, ...others } = endOf(start, end, session, activity.activity_type, laps);
  // The file may break off right before its last message.
  const missing = session.sport === undefined ? [others.lap, others.session, last] : [last];
  const path = `${files.caches}/${activity.id}.fit`;
  await files.writeBytes(path, writeFit(missing, held));
  return path;
}

/**
 * Writes a small FIT file into the caches folder. It may lack data that only the GPX has, so it must never be stored
 * next to the activity's files, where it would pass for the source.
 */
async function generateFitFile(gpxPath: string, activity: Summary): Promise<string> {
  const gpx = await readGpxFile(gpxPath);
  const { points: track, texts } = parseTrackTexts(gpx);
  if (!track.length) throw new Error(either('No GPS points in this GPX', 'Aucun point GPS dans ce GPX'));
  const points = track.flatMap((point, at) =>
    point.timestamp > 0 ? [{ ...point, ...sensorsOf(texts[at]!) }] : [],
  );
  if (!points.length)
    throw new Error(either('The points of this GPX have no times', 'Les points de ce GPX n’ont pas d’heure'));
  const path = `${phone().files.caches}/${fileNameOf(gpxPath).replace(/\.gpx$/, '')}.fit`;
  await phone().files.writeBytes(path, encodeActivity(points, extractGpxMetadata(gpx, track), activity));
  return path;
}

type Measured = TrackPoint & Record<Sensor, number | null>;

const fitSeconds = ({ timestamp }: TrackPoint) => Math.floor(timestamp / 1000) - FIT_EPOCH_S;

/** Numbers from the published FIT profile. */
const messages = { fileId: 0, session: 18, lap: 19, record: 20, activity: 34 };
const events = { session: 8, lap: 9, activity: 26 };
const STOP = 1;
const ACTIVITY_FILE = 4;
const DEVELOPMENT = 255;

/** Fields of a session, under the names that the reader of FIT files gives them. */
const FIGURES = {
  elapsed: '7 uint32',
  timer: '8 uint32',
  distance: '9 uint32',
  ascent: '22 uint16',
  descent: '23 uint16',
  calories: '11 uint16',
  hr: '16 uint8',
  topHr: '17 uint8',
  cadence: '18 uint8',
  topCadence: '19 uint8',
  power: '20 uint16',
  topPower: '21 uint16',
} as const;
type Figures = Partial<Record<keyof typeof FIGURES, number | null>>;

/** Fields that sessions and laps share: number, end, start, and the event that ended them. */
const WHOLE = ['254 uint16', '253 uint32', '2 uint32', '0 enum', '1 enum'] as const;

/** The last messages of a recording. `laps`: the laps that the file already has; one more covers the rest. */
function endOf(start: number, end: number, figures: Figures, sport: string, laps: readonly Lap[] = []) {
  const last = laps.at(-1);
  const from = last?.start ? Math.round(last.start + (last.elapsed ?? 0) / 1000) : start;
  const rest = (['elapsed', 'timer', 'distance'] as const).map((name) =>
    laps.reduce((left, lap) => Math.max(0, left - (lap[name] ?? 0)), Math.round(figures[name] ?? 0)),
  );
  return {
    activity: {
      message: messages.activity,
      fields: ['253 uint32', '1 uint16', '2 enum', '3 enum', '4 enum'],
      rows: [[end, 1, 0, events.activity, STOP]],
    },
    session: {
      message: messages.session,
      fields: [...WHOLE, '5 enum', '6 enum', ...Object.values(FIGURES)],
      rows: [
        [
          ...[0, end, start, events.session, STOP, ...toFitSport(sport)],
          ...Object.keys(FIGURES).map((name) => scaled(figures[name as keyof Figures] ?? null)),
        ],
      ],
    },
    lap: {
      message: messages.lap,
      fields: [...WHOLE, '7 uint32', '8 uint32', '9 uint32'],
      rows: last && from >= end ? [] : [[laps.length, end, from, events.lap, STOP, ...rest]],
    },
  } satisfies Record<string, FitTable>;
}

function encodeActivity(points: readonly Measured[], summary: GpxMetadata, activity: Summary): Uint8Array {
  const stats = computeElevationStats(points);
  const start = fitSeconds(points[0]!);
  const end = fitSeconds(points.at(-1)!);
  const timer = Math.round((activity.duration_s || summary.durationS) * 1000);
  const figures: Figures = {
    elapsed: Math.max(timer, (end - start) * 1000),
    timer,
    distance: (activity.distance_m || stats.totalDistance) * 100,
    ascent: activity.d_plus || stats.dPlus,
    descent: stats.dMinus,
    calories: summary.energyKcal || null,
    hr: summary.avgHr || null,
    topHr: summary.maxHr || null,
    cadence: summary.avgCadence || null,
    topCadence: summary.maxCadence || null,
  };
  const ending = endOf(start, end, figures, activity.activity_type);
  return writeFit([
    {
      message: messages.fileId,
      fields: ['0 enum', '1 uint16', '2 uint16', '4 uint32'],
      rows: [[ACTIVITY_FILE, DEVELOPMENT, 0, start]],
    },
    ending.activity,
    ending.session,
    ending.lap,
    {
      message: messages.record,
      fields: [
        '253 uint32',
        '0 sint32',
        '1 sint32',
        '2 uint16',
        '5 uint32',
        '3 uint8',
        '4 uint8',
        '7 uint16',
        '13 sint8',
        '73 uint32',
      ],
      rows: points.map(recordRow),
    },
  ]);
}

const scaled = (value: number | null, factor = 1): number | null =>
  value === null ? null : Math.round(value * factor);

const recordRow = (point: Measured): (number | null)[] => [
  fitSeconds(point),
  Math.round(point.lat * SEMICIRCLES),
  Math.round(point.lon * SEMICIRCLES),
  point.noElevation ? null : Math.max(0, Math.round((point.elevation + 500) * 5)),
  Math.round(point.cumDist * 100),
  scaled(point.heartRate),
  scaled(point.cadence),
  scaled(point.power),
  scaled(point.temperature),
  scaled(point.speed, 1000),
];
