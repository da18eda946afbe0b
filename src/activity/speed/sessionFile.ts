import { fitHeartRate, fitToPoints } from '../../library/formats/fitActivity.ts';
import { gpxHeartRate, type HeartRateSummary } from '../../library/formats/heartRates.ts';
import { gpxToPoints, type SpeedPoint } from '../../library/formats/speedPoints.ts';
import { phone } from '../../phone/phone.ts';
import { readSmlPoints } from './smlPoints.ts';

interface SessionRecording {
  raw: SpeedPoint[];
  hr: HeartRateSummary | null;
}

/** Only these formats can contain speeds that the device measured at each fix. */
export const mayHoldDoppler = (path: string): boolean => /\.(fit|gpx)$/i.test(path);

/** The fixes and heart rates from a session's file: FIT, GPX, or else the watch's SML log. */
export async function readRaw(path: string): Promise<SessionRecording> {
  if (/\.fit$/i.test(path)) {
    const bytes = await phone().files.readBytes(path);
    return { raw: fitToPoints(bytes), hr: fitHeartRate(bytes) };
  }
  const text = await phone().files.readText(path);
  return /\.gpx$/i.test(path)
    ? { raw: gpxToPoints(text), hr: gpxHeartRate(text) }
    : { raw: readSmlPoints(text), hr: null };
}
