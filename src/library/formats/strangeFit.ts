import { textBetween } from '../../base/xml.ts';
import { UNSPECIFIED } from '../sports/sportNames.ts';
import { parsedFitToGpx, parseFit } from './fitActivity.ts';

/** Of one recording, a file may lack the beginning or the end. */
const SAME_MS = 3000;

/** The track that a device's file tells, where that is of another recording than the track beside it; else none. */
export function strangeTrack(fit: Uint8Array, gpx: string): string | null {
  try {
    const file = parseFit(fit);
    const startMs = Date.parse(textBetween(gpx, 'time', gpx.indexOf('<trkpt')) ?? '');
    const endMs = Date.parse(textBetween(gpx, 'time', gpx.lastIndexOf('<time>')) ?? '');
    const isStrange =
      Math.abs(file.startMs - startMs) > SAME_MS && Math.abs(file.records.at(-1)!.time - endMs) > SAME_MS;
    return isStrange ? parsedFitToGpx(file, file.sport ?? UNSPECIFIED) : null;
  } catch {
    // It tells no track.
    return null;
  }
}
