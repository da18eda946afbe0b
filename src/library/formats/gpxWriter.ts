import type { TrackPlace } from '../../base/geodesy.ts';

/** One point of a converted track. */
export interface GpxPoint extends TrackPlace {
  /** ISO text, or "". */
  time: string;
  elevation?: number | null;
  /** Metres per second. */
  speed?: number | null;
  heartRate?: number | null;
  cadence?: number | null;
}

/**
 * A device's own values for the whole activity, with the names of their elements in GPX files. The units are seconds,
 * metres, kilocalories, beats and turns a minute, and metres an hour. `duration` is the time from start to end,
 * `moving_time` leaves out the pauses.
 */
export type DeviceSummary = Partial<
  Record<
    | 'duration'
    | 'moving_time'
    | 'distance'
    | 'ascent'
    | 'descent'
    | 'energy'
    | 'avg_hr'
    | 'max_hr'
    | 'avg_cadence'
    | 'max_cadence'
    | 'max_speed'
    | 'max_altitude',
    number | null
  >
>;

interface GpxActivity {
  creator: string;
  /** The sport or a title, already escaped. */
  name: string;
  sport?: string | null;
  /** Given if the recording started before its first point. */
  startMs?: number;
  summary?: DeviceSummary;
  points: readonly GpxPoint[];
}

const entities: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};

/** Characters that XML forbids, even as numeric references: a reader would refuse the whole file. */
const FORBIDDEN = /(?![\t\n\r])[\p{Cc}\p{Cs}\ufffe\uffff]/gu;

export const escapeXml = (text: string, signs = /[&<>"']/g): string =>
  text.replace(FORBIDDEN, '').replace(signs, (sign) => entities[sign] ?? sign);

/** The element; "" without content. */
const element = (name: string, content: string | number | null | undefined): string =>
  content === null || content === undefined || content === '' ? '' : `<${name}>${content}</${name}>`;

/** Writes the GPX in which the library keeps every activity's track. */
export function writeActivityGpx({ creator, name, sport, startMs, summary, points }: GpxActivity): string {
  const start = startMs ? new Date(startMs).toISOString() : points[0]?.time;
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<gpx version="1.1" creator="${creator}" xmlns="http://www.topografix.com/GPX/1/1" ` +
      'xmlns:gpxtpx="http://www.garmin.com/xmlschemas/TrackPointExtension/v1">',
    ...(start ? [`  <metadata>${element('time', start)}</metadata>`] : []),
    `  <trk><name>${name}</name>${element('type', sport && escapeXml(sport))}${summaryElement(summary)}`,
    '  <trkseg>',
    ...points.flatMap((point) =>
      point.isStart ? ['  </trkseg>', '  <trkseg>', pointLine(point)] : pointLine(point),
    ),
    '  </trkseg></trk>',
    '</gpx>',
    '',
  ].join('\n');
}

/** "" without a summary. */
export const summaryElement = (summary: DeviceSummary = {}): string =>
  element(
    'extensions',
    Object.entries(summary)
      .map(([name, value]) => element(name, value))
      .join(''),
  );

function pointLine({ lat, lon, time, elevation, speed, heartRate, cadence }: GpxPoint): string {
  const body = element('gpxtpx:hr', heartRate) + element('gpxtpx:cad', cadence);
  const sensors = element('speed', speed?.toFixed(2)) + element('gpxtpx:TrackPointExtension', body);
  return (
    `    <trkpt lat="${lat.toFixed(7)}" lon="${lon.toFixed(7)}">${element('ele', elevation?.toFixed(1))}` +
    `${element('time', time)}${element('extensions', sensors)}</trkpt>`
  );
}
