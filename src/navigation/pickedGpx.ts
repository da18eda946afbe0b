import { messageOf } from '../app/errors.ts';
import { either } from '../app/texts/texts.ts';
import { pickGpxFile } from '../devices/watch/connector.ts';
import { decodeXml } from '../library/formats/xmlText.ts';
import { fileNameOf } from '../phone/files.ts';
import { codeOf } from '../phone/nativeModules.ts';
import { phone } from '../phone/phone.ts';
import { type GpxWaypoint, parseGpxWaypoints } from './gpxRoute.ts';

export interface PickedGpx {
  /** The file's text. */
  xml: string;
  fileName: string;
  /** The file's name without its ending. */
  name: string;
}

/** None when the user cancelled. */
export async function pickGpx(): Promise<PickedGpx | null> {
  const path = await pickGpxFile().catch((error) => {
    if (codeOf(error) === 'GPX_PICK_CANCELLED') return null;
    if (messageOf(error)) throw error;
    throw new Error(either('File selection failed', 'La sélection du fichier a échoué'));
  });
  if (path === null) return null;
  const fileName = fileNameOf(path);
  const xml = decodeXml(await phone().files.readBytes(path));
  return { xml, fileName, name: fileName.replace(/\.gpx$/i, '') };
}

/** All places of a file; none when the user cancelled. */
export async function pickAndParseWaypoints(): Promise<GpxWaypoint[] | null> {
  const picked = await pickGpx();
  if (!picked) return null;
  const waypoints = parseGpxWaypoints(picked.xml);
  if (waypoints.length) return waypoints;
  throw new Error(
    either('No waypoints (<wpt>) found in this GPX', 'Aucun waypoint (<wpt>) trouvé dans ce GPX'),
  );
}
