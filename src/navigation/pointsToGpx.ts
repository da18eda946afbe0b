import type { RoutePoint } from '../base/geodesy.ts';
import { escapeXml } from '../library/formats/gpxWriter.ts';

/** Writes points as the shortest GPX text that every reader in this app accepts. */
export function pointsToGpx(name: string, points: readonly RoutePoint[]): string {
  const track = points.map(({ lat, lon, ele }) => {
    const height = ele === null ? '' : `<ele>${ele}</ele>`;
    return `<trkpt lat="${decimal(lat)}" lon="${decimal(lon)}">${height}</trkpt>`;
  });
  return (
    '<?xml version="1.0" encoding="UTF-8"?><gpx version="1.1" creator="dravik">' +
    `<trk><name>${escapeXml(name, /[&<>]/g)}</name><trkseg>${track.join('')}</trkseg></trk></gpx>`
  );
}

/** Close to 0, `String` would write "1e-7", which not every reader understands. */
const decimal = (degrees: number): string =>
  Math.abs(degrees) < 1e-6 ? degrees.toFixed(15) : String(degrees);
