import { phone } from '../../phone/phone.ts';
import { fitPathForGpx, readGpxFile } from '../files/activityFiles.ts';
import { parseFit } from './fitActivity.ts';
import { summaryElement } from './gpxWriter.ts';

/** Only files that tell one of these tell all that the device reckoned. */
const SUMMARY = /<(?:avg_speed|moving_time)>/;

/**
 * The text of an activity's track file with the device's own summary: files that an earlier version made lack it, but
 * have the device's file beside them.
 */
export async function readTrackFile(gpxPath: string): Promise<string> {
  const gpx = await readGpxFile(gpxPath);
  if (SUMMARY.test(gpx.slice(0, gpx.indexOf('<trkpt')))) return gpx;
  const fitPath = await fitPathForGpx(gpxPath);
  if (!fitPath) return gpx;
  try {
    const { summary } = parseFit(await phone().files.readBytes(fitPath));
    return gpx.replace('<trkseg', `${summaryElement(summary)}<trkseg`);
  } catch {
    return gpx;
  }
}
