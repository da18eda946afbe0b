/*
 * Decodes the position samples in a Dedozev's device log and writes the real ones as GPX.
 * decodeDeviceLog looks for the magic and walks the entries after it, handing sample entries to a
 * generator that reads records of varying length. The points stay unfiltered in the log;
 * deviceLogToGpx filters them just before writing.
 */
import { base64ToBytes, viewOf } from '../../base/bytes.ts';
import type { Place } from '../../base/geodesy.ts';
import { GPX_HEAD, position } from '../../library/formats/gpxText.ts';
import { escapeXml } from '../../library/formats/gpxWriter.ts';
import { findMagic, sbemEntries } from '../../watchconfig/sbem.ts';
import { endOfText, readWatchText } from '../watch/watchText.ts';

/** The position samples that a Dedozev keeps of its last activity. */

export interface DeviceLogPoint extends Place {
  /** As the watch writes it. */
  time: string;
  /**
   * 0 marks a sample that realTrackPoints leaves out.
   */
  elapsedMs: number;
}

export interface DedozevDeviceLog {
  deviceName: string;
  serial: string;
  points: DeviceLogPoint[];
}

/**
 * Longitude, latitude and elapsed time lie at bytes 4, 8 and 12 of a sample; its text follows at
 * 16.
 */
const SAMPLE_HEAD = 16;

/** Null for an empty text and for data of another kind. */
export function decodeDeviceLog(base64: string): DedozevDeviceLog | null {
  const bytes = base64ToBytes(base64);
  const magicAt = findMagic(bytes);
  if (magicAt < 0) return null;
  const log: DedozevDeviceLog = { deviceName: '', serial: '', points: [] };
  // Entries with other ids are passed over, and the points of several sample entries add up in
  // order.
  for (const { id, start, end } of sbemEntries(bytes, magicAt)) {
    if (id === 75) log.deviceName = readWatchText(bytes, start, end);
    else if (id === 76) log.serial = readWatchText(bytes, start, end);
    else if (id === 82) for (const point of samples(bytes, start, end)) log.points.push(point);
  }
  return log;
}

function* samples(bytes: Uint8Array, start: number, end: number): Generator<DeviceLogPoint> {
  const view = viewOf(bytes);
  // At least one byte must follow the head, so the number reads stay inside the entry.
  for (let at = start; end - at > SAMPLE_HEAD; ) {
    const textEnd = endOfText(bytes, at + SAMPLE_HEAD, end);
    yield {
      time: readWatchText(bytes, at + SAMPLE_HEAD, textEnd),
      lat: view.getInt32(at + 8, true) / 1e7,
      lon: view.getInt32(at + 4, true) / 1e7,
      elapsedMs: view.getUint32(at + 12, true),
    };
    // Steps over the byte that ends the text, to the next head.
    at = textEnd + 1;
  }
}

/** The points without the samples taken before the first fix. */
export const realTrackPoints = ({ points }: DedozevDeviceLog): DeviceLogPoint[] =>
  points.filter(({ elapsedMs, lat, lon }) => elapsedMs !== 0 && !(lat === 0 && lon === 0));

/** Null if the log has no real point. */
export function deviceLogToGpx(log: DedozevDeviceLog, trackName = 'Dedozev Activity'): string | null {
  const points = realTrackPoints(log);
  // Its time also dates the whole file.
  const first = points[0];
  if (!first) return null;
  return [
    ...GPX_HEAD,
    `  <metadata><time>${escapeXml(first.time)}</time></metadata>`,
    `  <trk><name>${escapeXml(trackName)}</name><trkseg>`,
    ...points.map(
      ({ lat, lon, time }) => `    <trkpt ${position(lat, lon)}><time>${escapeXml(time)}</time></trkpt>`,
    ),
    '  </trkseg></trk>',
    '</gpx>',
  ].join('\n');
}
