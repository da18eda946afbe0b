import { sameBytes } from '../../../base/bytes.ts';
import { fileStem } from '../../../base/fileNames.ts';
import { lengthM } from '../../../base/geodesy.ts';
import { either } from '../../../base/language.ts';
import { firstLetters, shortName } from '../../../base/letters.ts';
import { ownFile } from '../../../base/ownFile.ts';
import { type BikeRoutePoint, decimate, edgesOf, parseGpxPoints, tooShortText } from '../routePoints.ts';
import { listFolder, readFile, removeFile, writeFile } from './brytonUsb.ts';

export interface BrytonRouteResult {
  /** The name under which the device lists it. */
  name: string;
  /** How many points were written. */
  points: number;
}

export const MOST_POINTS = 2500;
const POINT_SIZE = 16;
const SUMMARY_SIZE = 60;
const LONGEST_NAME = 40;

/** Rounds halves to the even neighbour. */
function toEven(value: number): number {
  const whole = Math.floor(value);
  const rest = value - whole;
  return rest > 0.5 || (rest === 0.5 && whole % 2 !== 0) ? whole + 1 : whole;
}

const micro = (degrees: number) => toEven(degrees * 1e6);

/** Encodes the files that the device reads for a route: its points, and their summary. */
export function encodeTrack(points: readonly BikeRoutePoint[]): { track: Uint8Array; smy: Uint8Array } {
  const track = new DataView(new ArrayBuffer(points.length * POINT_SIZE));
  points.forEach(({ lat, lon, ele }, i) => {
    track.setInt32(i * POINT_SIZE, micro(lat), true);
    track.setInt32(i * POINT_SIZE + 4, micro(lon), true);
    track.setInt32(i * POINT_SIZE + 8, toEven(ele), true);
  });
  const smy = new DataView(new ArrayBuffer(SUMMARY_SIZE));
  const { north, south, east, west } = edgesOf(points);
  smy.setUint16(0, 1, true);
  smy.setUint16(2, points.length, true);
  [north, south, east, west].forEach((edge, i) => {
    smy.setInt32(4 + i * 4, micro(edge), true);
  });
  smy.setUint32(20, toEven(lengthM(points)), true);
  return { track: new Uint8Array(track.buffer), smy: new Uint8Array(smy.buffer) };
}

/** Keeps letters and digits of any script, spaces, "-" and "_". */
export function sanitizeName(name: string, ending = ''): string {
  const clean = fileStem(name.normalize().replace(/[^\p{L}\p{N} _-]/gu, ''));
  return shortName(clean || 'Route', LONGEST_NAME, firstLetters, ending);
}

const FOLDER = 'Tracks';
const TRACK = '.track';

/**
 * Sends the route in a GPX text to the Aero 60, which only has to be plugged in. If another route has the same name,
 * this one becomes "Name 2".
 */
export async function sendRouteToBryton(
  gpx: string,
  routeName: string,
  mostPoints = MOST_POINTS,
): Promise<BrytonRouteResult> {
  const all = parseGpxPoints(gpx);
  if (all.length < 2) throw new Error(tooShortText());
  const points = decimate(all, mostPoints);
  const { track, smy } = encodeTrack(points);
  const held = await listFolder(FOLDER);
  const trackFile = await ownFile(
    held,
    (ending) => sanitizeName(routeName, ending) + TRACK,
    async (file) => {
      const bytes = await readFile(`${FOLDER}/${file}`).catch(() => null);
      return bytes !== null && (!bytes.length || sameBytes(bytes, track));
    },
  );
  const name = trackFile.slice(0, -TRACK.length);
  const files = [
    [trackFile, track],
    [`${name}.smy`, smy],
    [`${name}.tinfo`, new Uint8Array()],
  ] as const;
  try {
    for (const [file, bytes] of files) await writeFile(`${FOLDER}/${file}`, bytes);
  } catch (error) {
    await removeNew(files.map(([file]) => file).filter((file) => !held.includes(file)));
    throw error;
  }
  return { name, points: points.length };
}

/**
 * Removes a route's new files after the device filled up or was unplugged midway. If that fails, sending the route
 * again replaces what is left of it.
 */
async function removeNew(files: readonly string[]): Promise<void> {
  try {
    const written = await listFolder(FOLDER);
    for (const file of files) if (written.includes(file)) await removeFile(`${FOLDER}/${file}`);
  } catch {
    throw new Error(
      either(
        'The Bryton was disconnected before it had the whole route. Plug it in and send the route again.',
        'Le Bryton a été déconnecté avant d’avoir reçu tout l’itinéraire. Branchez-le et renvoyez l’itinéraire.',
      ),
    );
  }
}
