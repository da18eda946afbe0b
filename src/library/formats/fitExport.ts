/*
 * Finds or builds the FIT file of an activity and answers with its path. A whole file of the
 * activity's own is passed on as it is; otherwise the points come from an SML source turned into
 * GPX, or from the activity's GPX. Those points, the metadata and the stored totals become tables
 * of numbers, which `writeFit` turns into bytes. Rows and field lists are matched by position
 * alone, so both must change together.
 */
import { either } from '../../base/language.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { fitPathOf, readGpxFile, smlPathForGpx } from '../files/activityFiles.ts';
import type { ActivityRow } from '../store/activityStore.ts';
import { extractGpxMetadata, type GpxMetadata, parseTrackTexts, type TrackPoint } from './activityGpx.ts';
import { computeElevationStats } from './elevationStats.ts';
import { parseAnyFit } from './fitActivity.ts';
import { FIT_EPOCH_S, writeFit } from './fitBytes.ts';
import { type Sensor, sensorsOf } from './gpxSensors.ts';
import { convertSmlFileToGpx } from './smlToGpx.ts';

type Summary = Pick<ActivityRow, 'id' | 'duration_s' | 'distance_m' | 'd_plus' | 'activity_type'>;

/**
 * Factor from degrees to the units of FIT positions, where 180° is 2^31: 45° becomes 536,870,912.
 */
const SEMICIRCLES = 2 ** 31 / 180;

/** The activity's own FIT file, or one made from its other files: services refuse one that breaks off. */
export async function getFitFile(gpxPath: string, activity: Summary): Promise<string> {
  const own = await fitPathOf({ id: activity.id, gpx_path: gpxPath });
  // If the rebuild fails, for example because the GPX has no times, the file that breaks off is
  // still better than none.
  if (own) return (await breaksOff(own)) ? generateFitFile(gpxPath, activity).catch(() => own) : own;
  try {
    const source = await smlPathForGpx(gpxPath);
    if (source?.endsWith('.sml')) {
      const { path } = await convertSmlFileToGpx(source, `${activity.id}_fit_from_sml`);
      // Without `await`, a rejection would skip the `catch` below and the GPX would not be tried.
      return await generateFitFile(path, activity);
    }
  } catch {
    // The GPX has the track too.
  }
  return generateFitFile(gpxPath, activity);
}

/**
 * Uses `parseAnyFit` because `parseFit` would throw for an indoor activity, which has no
 * positions.
 */
const breaksOff = async (path: string): Promise<boolean> => {
  try {
    return !parseAnyFit(await phone().files.readBytes(path)).isWhole;
  } catch {
    // A file that can't be parsed counts as not broken off, so `getFitFile` hands it out
    // unchanged.
    return false;
  }
};

/**
 * Writes a small FIT file into the caches folder. It may lack what only the GPX tells, so it must never lie beside the
 * activity's files and pass for its source.
 */
async function generateFitFile(gpxPath: string, activity: Summary): Promise<string> {
  const gpx = await readGpxFile(gpxPath);
  const { points: track, texts } = parseTrackTexts(gpx);
  if (!track.length) throw new Error(either('No GPS points in this GPX', 'Aucun point GPS dans ce GPX'));
  // Points without a time are dropped in the same pass that pairs points with texts, because `at`
  // has to be the index in the whole track.
  const points = track.flatMap((point, at) =>
    point.timestamp > 0 ? [{ ...point, ...sensorsOf(texts[at]!) }] : [],
  );
  // `encodeActivity` reads the first and the last point, so an empty list must not get there.
  if (!points.length)
    throw new Error(either('The points of this GPX have no times', 'Les points de ce GPX n’ont pas d’heure'));
  const path = `${phone().files.caches}/${fileNameOf(gpxPath).replace(/\.gpx$/, '')}.fit`;
  await phone().files.writeBytes(path, encodeActivity(points, extractGpxMetadata(gpx, track), activity));
  return path;
}

type Measured = TrackPoint & Record<Sensor, number | null>;

/**
 * Rounds down to whole seconds, so points within the same second share a time.
 */
const fitSeconds = ({ timestamp }: TrackPoint) => Math.floor(timestamp / 1000) - FIT_EPOCH_S;

/** Numbers of the published FIT profile. */
const messages = { fileId: 0, session: 18, lap: 19, record: 20, activity: 34 };
const events = { session: 8, lap: 9, activity: 26 };
const STOP = 1;
const ACTIVITY_FILE = 4;
const DEVELOPMENT = 255;
/** What a session and a lap both tell: number, end, start, durations and distance. */
const WHOLE = ['254 uint16', '253 uint32', '2 uint32', '7 uint32', '8 uint32', '9 uint32'] as const;

function encodeActivity(points: readonly Measured[], told: GpxMetadata, activity: Summary): Uint8Array {
  const stats = computeElevationStats(points);
  const start = fitSeconds(points[0]!);
  const end = fitSeconds(points.at(-1)!);
  // `||` lets a stored 0 fall back to the GPX as well, here and for distance and ascent.
  const timer = Math.round((activity.duration_s || told.durationS) * 1000);
  // Pauses make elapsed time longer than the timer, never shorter: points 3600 s apart with a
  // timer of 3000 s give 3,600,000 ms, but a timer of 3700 s gives 3,700,000.
  const elapsed = Math.max(timer, (end - start) * 1000);
  const cm = Math.round((activity.distance_m || stats.totalDistance) * 100);
  // In the order of `WHOLE`; session and lap share these values.
  const whole = [0, end, start, elapsed, timer, cm];
  const rise = Math.round(activity.d_plus || stats.dPlus);
  const sport = toFitSport(activity.activity_type);
  // Session averages of 0 or NaN become null, which `writeFit` stores as "none" instead of a real
  // zero.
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
        ...WHOLE,
        '22 uint16',
        '23 uint16',
        '5 enum',
        '0 enum',
        '1 enum',
        '11 uint16',
        '16 uint8',
        '17 uint8',
        '18 uint8',
        '19 uint8',
      ],
      rows: [
        [
          ...whole,
          ...[rise, stats.dMinus, sport, events.session, STOP],
          ...[told.energyKcal, told.avgHr, told.maxHr, told.avgCadence, told.maxCadence].map(
            (value) => Math.round(value) || null,
          ),
        ],
      ],
    },
    {
      message: messages.lap,
      fields: [...WHOLE, '0 enum', '1 enum'],
      rows: [[...whole, events.lap, STOP]],
    },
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

/**
 * Null has to stay null: multiplied, it would become 0 and pass for a measurement.
 */
const scaled = (value: number | null, factor = 1): number | null =>
  value === null ? null : Math.round(value * factor);

/**
 * In the order of the record fields above. Altitude is stored in fifths of a metre from 500 m
 * below sea level: 120 m becomes 3100, and anything lower than −500 m becomes 0.
 */
const recordRow = (point: Measured): (number | null)[] => [
  fitSeconds(point),
  Math.round(point.latitude * SEMICIRCLES),
  Math.round(point.longitude * SEMICIRCLES),
  point.noElevation ? null : Math.max(0, Math.round((point.elevation + 500) * 5)),
  Math.round(point.cumDist * 100),
  scaled(point.heartRate),
  scaled(point.cadence),
  scaled(point.power),
  scaled(point.temperature),
  scaled(point.speed, 1000),
];

/** The first line with a word of the sport's name tells its FIT number. */
const fitSports: readonly [words: RegExp, sport: number][] = [
  [/run|course|jogging/, 1],
  [/cycl|vtt|vélo|bik/, 2],
  [/alpin/, 13],
  [/fond|nordic|cross/, 12],
  [/randon|hik/, 17],
  [/walk|march/, 11],
];

/**
 * Gives 0 if no word matches. The order of the list decides between several matches: "Cyclo-cross"
 * is 2 through `cycl`, although `cross` would give 12.
 */
export function toFitSport(activityType: string): number {
  const name = activityType.toLowerCase();
  return fitSports.find(([words]) => words.test(name))?.[1] ?? 0;
}
