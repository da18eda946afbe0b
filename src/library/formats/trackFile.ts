import { phone } from '../../phone/phone.ts';
import { fitPathForGpx, readGpxFile } from '../files/activityFiles.ts';
import { parseFit } from './fitActivity.ts';
import { type DeviceSummary, summaryElement } from './gpxWriter.ts';

/** Only files with one of these elements have all of the device's own values. */
const SUMMARY = /<(?:avg_speed|moving_time)>/;

/**
 * The text of an activity's track file, with the device's own summary. Files from an earlier version lack the summary,
 * but the device's file is stored next to them. `storedM`: the activity's stored distance. If only another phone has the
 * device's file, this is the only value known from the device.
 */
export async function readTrackFile(gpxPath: string, storedM = 0): Promise<string> {
  const gpx = await readGpxFile(gpxPath);
  const head = gpx.slice(0, gpx.indexOf('<trkpt'));
  if (SUMMARY.test(head)) return gpx;
  const fitPath = await fitPathForGpx(gpxPath);
  if (!fitPath) {
    const lacksDistance = storedM > 0 && !head.includes('<distance>') && !isInPieces(gpx);
    return lacksDistance ? withSummary(gpx, { distance: storedM }) : gpx;
  }
  try {
    const { summary } = parseFit(await phone().files.readBytes(fitPath));
    return withSummary(gpx, summary);
  } catch {
    return gpx;
  }
}

const withSummary = (gpx: string, summary: DeviceSummary): string =>
  gpx.replace('<trkseg', `${summaryElement(summary)}<trkseg`);

/** Whether the track has gaps. If so, an earlier version included them in the stored distance. */
const isInPieces = (gpx: string): boolean => gpx.indexOf('<trkseg') !== gpx.lastIndexOf('<trkseg');
