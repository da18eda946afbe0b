/** What a converted file tells about one place of the track. */
export interface GpxPoint {
  latitude: number;
  longitude: number;
  /** ISO text. */
  time: string;
  elevation?: number | null;
  /** Metres per second. */
  speed?: number | null;
  heartRate?: number | null;
  cadence?: number | null;
}

export interface GpxActivity {
  creator: string;
  /** The sport, with its signs escaped. */
  name: string;
  points: readonly GpxPoint[];
}

const entities: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
};

export const escapeXml = (text: string, signs = /[&<>"']/g): string =>
  text.replace(signs, (sign) => entities[sign] ?? sign);

/** The element, or nothing without content. */
const element = (name: string, content: string | number | null | undefined): string =>
  content === null || content === undefined || content === '' ? '' : `<${name}>${content}</${name}>`;

/** The one form in which the library keeps an activity's track. */
export function writeActivityGpx({ creator, name, points }: GpxActivity): string {
  const [first] = points;
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    `<gpx version="1.1" creator="${creator}" xmlns="http://www.topografix.com/GPX/1/1" ` +
      'xmlns:gpxtpx="http://www.garmin.com/xmlschemas/TrackPointExtension/v1">',
    ...(first ? [`  <metadata>${element('time', first.time)}</metadata>`] : []),
    `  <trk><name>${name}</name>`,
    '  <trkseg>',
    ...points.map(pointLine),
    '  </trkseg></trk>',
    '</gpx>',
    '',
  ].join('\n');
}

function pointLine({ latitude, longitude, time, elevation, speed, heartRate, cadence }: GpxPoint): string {
  const body = element('gpxtpx:hr', heartRate) + element('gpxtpx:cad', cadence);
  const sensors = element('speed', speed?.toFixed(2)) + element('gpxtpx:TrackPointExtension', body);
  return (
    `    <trkpt lat="${latitude.toFixed(7)}" lon="${longitude.toFixed(7)}">${element('ele', elevation?.toFixed(1))}` +
    `${element('time', time)}${element('extensions', sensors)}</trkpt>`
  );
}
