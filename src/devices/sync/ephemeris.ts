import { messageOf } from '../../app/errors.ts';
import { bytesToBase64, concat, le32 } from '../../base/bytes.ts';
import { utcDay } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { phone } from '../../phone/phone.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import { withTimeout } from '../../phone/withTimeout.ts';
import { watchMakerService } from '../../watchconfig/firmware/deviceService.ts';
import { updateSgee, writeRegion } from '../watch/connector.ts';
import { glonassRegion, gpsOnly, HEADER_SIZE, readStoredDate } from '../watch/glonass.ts';
import { onOpenLink, withWatch } from '../watch/watchJobs.ts';

/** Predicted satellite orbits. With fresh ones, the watch finds its position within seconds. */

export type OrbitProgress =
  { phase: 'connecting' | 'downloading' | 'writing' | 'done' } | { phase: 'error'; error: string };

const DOWNLOAD_LIMIT_MS = 60_000;

/** Whether the address of the watch maker's files is known here. */
export const hasDeviceService = (): boolean => serviceAddress('watchMaker') !== '';

/** Runs a job when it is its turn to use the watch. */
type InTurn = <T>(job: () => Promise<T>) => Promise<T>;

/** Never rejects. During the download, other jobs can use the watch. */
export async function updateOrbitalData(
  onProgress: (progress: OrbitProgress) => void,
  inTurn: InTurn = withWatch,
): Promise<void> {
  const linked = <T>(work: () => Promise<T>) => inTurn(() => onOpenLink(() => work()));
  onProgress({ phase: 'connecting' });
  let failure = either('Could not connect to the watch', 'Connexion à la montre échouée');
  try {
    const isGlonassDue = await linked(needsGlonass);
    failure = either('The GPS data could not be updated', 'Échec de la mise à jour des données GPS');
    onProgress({ phase: 'downloading' });
    const gps = await download('gpsorbit', 'SGEE');
    const glonass = isGlonassDue && (await download('glonassorbit', 'GLONASS').catch(goOnWithoutGlonass));
    onProgress({ phase: 'writing' });
    await linked(async () => {
      await updateSgee(gps);
      if (glonass) await writeGlonass(glonass);
    });
    onProgress({ phase: 'done' });
  } catch (error) {
    onProgress({ phase: 'error', error: messageOf(error) || failure });
  }
}

const goOnWithoutGlonass = (error: unknown) =>
  console.warn('[sgee] GLONASS ephemeris skipped:', messageOf(error));

async function download(name: 'gpsorbit' | 'glonassorbit', label: string): Promise<string> {
  const { files } = phone();
  const path = `${files.documents}/${name}.bin`;
  const failed = (reason: string) =>
    new Error(
      either(
        `The GPS data can’t be downloaded (${reason}). Try again later.`,
        `Impossible de télécharger les données GPS (${reason}). Réessayez plus tard.`,
      ),
    );
  const address = `${watchMakerService()}/devices/${name}/binary`;
  const headers = { 'User-Agent': 'dravik/1.0', Accept: 'application/octet-stream' };
  const downloading = files.download(address, path, headers);
  const { status } = await withTimeout(downloading, DOWNLOAD_LIMIT_MS, `${label} download`);
  if (status !== 200) throw failed(`HTTP ${status}`);
  if (!(await files.stat(path))?.size) {
    throw failed(either('the file is empty', 'le fichier est vide'));
  }
  if (isText(await files.readPart(path, 64))) {
    throw failed(either('a web page arrived instead', 'une page web est arrivée à la place'));
  }
  return path;
}

/** Whether the file is text, such as the sign-in page of a hotel's network. */
const isText = (head: Uint8Array): boolean =>
  head.every((byte) => byte >= 32 || (byte >= 9 && byte <= 13)) && head.some((byte) => byte > 32);

/** Whether the watch has room for GLONASS data, but doesn't have today's yet. */
async function needsGlonass(): Promise<boolean> {
  const region = await glonassRegion();
  if (!region || (await gpsOnly.get())) return false;
  return (await readStoredDate(region).catch(() => null)) !== utcDay(phone().clock.now());
}

/**
 * It isn't an error if the watch doesn't accept the data, because it still has its GPS data. Rejects if the link
 * breaks off: the watch may have only half of the data.
 */
async function writeGlonass(path: string): Promise<void> {
  const region = await glonassRegion();
  if (!region) return;
  const data = await phone().files.readBytes(path);
  const image = concat(le32(data.length), data);
  if (image.length > region.size) {
    const reason = `GLONASS ephemeris is ${data.length} bytes (+4 prefix = ${image.length}); the watch declares only ${region.size} bytes for GlonassSGEE. Refusing to overrun it.`;
    return goOnWithoutGlonass(new Error(reason));
  }
  // The date is cleared first and written last, so that data that is half old and half new never has a date.
  const pieces: [at: number, bytes: Uint8Array][] = [
    [0, new Uint8Array(HEADER_SIZE).fill(0xff)],
    [HEADER_SIZE, image.subarray(HEADER_SIZE)],
    [0, image.subarray(0, HEADER_SIZE)],
  ];
  for (const [at, bytes] of pieces) {
    const isAcknowledged = await writeRegion(region.base + at, bytesToBase64(bytes), bytes.length);
    if (!isAcknowledged) return goOnWithoutGlonass(new Error('GLONASS region write was not acknowledged.'));
  }
}
