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

/** Orbit predictions of the satellites: with fresh ones the watch finds its place within seconds. */

export type OrbitProgress =
  { phase: 'connecting' | 'downloading' | 'writing' | 'done' } | { phase: 'error'; error: string };

const DOWNLOAD_LIMIT_MS = 60_000;

/** Whether this installation knows where the watch maker keeps the files. */
export const hasDeviceService = (): boolean => serviceAddress('watchMaker') !== '';

/** Gives a job its turn with the watch. */
type InTurn = <T>(job: () => Promise<T>) => Promise<T>;

/** Never rejects. While the files are on their way, other jobs have the watch. */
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
        `Les données GPS ne se téléchargent pas (${reason}). Réessayez plus tard.`,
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
    throw failed(either('a web page came in their place', 'une page web est arrivée à leur place'));
  }
  return path;
}

/** Such as the page of a hotel's network that wants a sign-in first. */
const isText = (head: Uint8Array): boolean =>
  head.every((byte) => byte >= 32 || (byte >= 9 && byte <= 13)) && head.some((byte) => byte > 32);

/** Whether the watch has a place for it, with another day's data or none. */
async function needsGlonass(): Promise<boolean> {
  const region = await glonassRegion();
  if (!region || (await gpsOnly.get())) return false;
  return (await readStoredDate(region).catch(() => null)) !== utcDay(phone().clock.now());
}

/** A watch that doesn't take it still has its GPS data. Rejects when the link breaks off: half of it may stand there. */
async function writeGlonass(path: string): Promise<void> {
  const region = await glonassRegion();
  if (!region) return;
  const data = await phone().files.readBytes(path);
  const image = concat(le32(data.length), data);
  if (image.length > region.size) {
    const reason = `GLONASS ephemeris is ${data.length} bytes (+4 prefix = ${image.length}); the watch declares only ${region.size} bytes for GlonassSGEE. Refusing to overrun it.`;
    return goOnWithoutGlonass(new Error(reason));
  }
  // No day, old or new, may stand over data that is half old and half new.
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
