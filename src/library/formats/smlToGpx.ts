/*
 * Goes through the samples of a log once, in file order. Periodic samples only update the carried
 * values, and position samples become points that take what was carried last, so a value written
 * after a position reaches only later points. The file function wraps this conversion between
 * reading and writing.
 */
import { either } from '../../base/language.ts';
import { elementNumber, elementTexts, textBetween } from '../../base/xml.ts';
import { phone } from '../../phone/phone.ts';
import { escapeXml, type GpxPoint, writeActivityGpx } from './gpxWriter.ts';

const GPS_KINDS = ['gps-base', 'gps-small', 'gps-tiny'];
/**
 * The log's angles are taken as radians: 0.8 becomes about 45.8 degrees.
 */
const DEGREES = 180 / Math.PI;

/** The last measured values. Each position gets them until newer ones come. */
type Carried = Pick<GpxPoint, 'elevation' | 'speed' | 'heartRate' | 'cadence'>;

/** Converts a watch's log to the GPX of an activity in the library, with one point per position. */
export function smlToGpx(smlText: string): { gpx: string; points: number } {
  const points: GpxPoint[] = [];
  const carried: Carried = {};
  for (const sample of elementTexts(smlText, 'Sample')) {
    const kind = textBetween(sample, 'SampleType') ?? '';
    // Turns a rate per second into one per minute, so 2.5 gives 150. A missing value stays
    // undefined, so that `??` keeps the carried one.
    const perMinute = (name: string) => {
      const perSecond = elementNumber(sample, name);
      return perSecond === undefined ? undefined : Math.round(perSecond * 60);
    };
    if (kind === 'periodic') {
      carried.speed = elementNumber(sample, 'Speed') ?? carried.speed;
      carried.heartRate = perMinute('HR') ?? carried.heartRate;
      carried.cadence = perMinute('Cadence') ?? carried.cadence;
      continue;
    }
    if (!GPS_KINDS.includes(kind)) continue;
    const latitude = elementNumber(sample, 'Latitude');
    const longitude = elementNumber(sample, 'Longitude');
    const time = textBetween(sample, 'UTC');
    if (latitude === undefined || longitude === undefined || !time) continue;
    // Exactly 0, 0 counts as no position. Such a sample doesn't touch the carried values either.
    if (latitude === 0 && longitude === 0) continue;
    // Points of the other two kinds repeat the elevation carried so far.
    if (kind === 'gps-base') {
      carried.elevation = elementNumber(sample, 'GPSAltitude') ?? carried.elevation;
      carried.speed = elementNumber(sample, 'GPSSpeed') ?? carried.speed;
    }
    // Spreading copies the carried values, so later samples don't change points already pushed.
    points.push({
      lat: latitude * DEGREES,
      lon: longitude * DEGREES,
      time: time.endsWith('Z') ? time : `${time}Z`,
      ...carried,
    });
  }
  const name = escapeXml(textBetween(smlText, 'Activity') ?? '', /[&<>]/g);
  return {
    gpx: writeActivityGpx({ creator: 'Ambit dravik (from SML)', name, points }),
    points: points.length,
  };
}

/** Writes the converted log into the caches folder, replacing a file of the same name. */
export async function convertSmlFileToGpx(
  smlPath: string,
  baseName: string,
): Promise<{ path: string; points: number }> {
  const { files } = phone();
  const { gpx, points } = smlToGpx(await files.readText(smlPath));
  // Thrown before writing, so a file of that name stays as it was.
  if (!points) throw new Error(either('No GPS position in this SML', 'Aucune position GPS dans ce SML'));
  const path = `${files.caches}/${baseName}.gpx`;
  await files.writeText(path, gpx);
  return { path, points };
}
