import { textBetween } from '../../base/xml.ts';
import { UNSPECIFIED } from '../sports/sportNames.ts';
import { parsedFitToGpx, parseFit } from './fitActivity.ts';

/**
 * Two files of one recording agree this closely at the start or at the end. One of them may be cut at the other end.
 */
const SAME_MS = 3000;

/** The track in a device's file, if it is of another recording than the track stored next to it; else null. */
export function mismatchedTrack(fit: Uint8Array, gpx: string): string | null {
  try {
    const file = parseFit(fit);
    const startMs = Date.parse(textBetween(gpx, 'time', gpx.indexOf('<trkpt')) ?? '');
    const endMs = Date.parse(textBetween(gpx, 'time', gpx.lastIndexOf('<time>')) ?? '');
    const isMismatched =
      Math.abs(file.startMs - startMs) > SAME_MS && Math.abs(file.records.at(-1)!.time - endMs) > SAME_MS;
    return isMismatched ? parsedFitToGpx(file, file.sport ?? UNSPECIFIED) : null;
  } catch {
    // It has no track.
    return null;
  }
}
