import { phone } from '../../phone/phone.ts';
import { fitPathForGpx, readGpxFile } from '../files/activityFiles.ts';
import { parseFit } from './fitActivity.ts';
import { type DeviceSummary, summaryElement } from './gpxWriter.ts';

/** Only files that tell one of these tell all that the device reckoned. */
const SUMMARY = /<(?:avg_speed|moving_time)>/;

/**
 * The text of an activity's track file with the device's own summary: files that an earlier version made lack it, but
 * have the device's file beside them. `toldM`: the activity's length as it is stored. Where only another phone has the
 * device's file, that is all there is of what the device told.
 */
export async function readTrackFile(gpxPath: string, toldM = 0): Promise<string> {
  const gpx = await readGpxFile(gpxPath);
  const head = gpx.slice(0, gpx.indexOf('<trkpt'));
  if (SUMMARY.test(head)) return gpx;
  const fitPath = await fitPathForGpx(gpxPath);
  if (!fitPath) {
    const isTold = toldM > 0 && !head.includes('<distance>') && !isInPieces(gpx);
    return isTold ? withSummary(gpx, { distance: toldM }) : gpx;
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

/** Across the gaps of such a track, an earlier version measured ways that nobody recorded. */
const isInPieces = (gpx: string): boolean => gpx.indexOf('<trkseg') !== gpx.lastIndexOf('<trkseg');
