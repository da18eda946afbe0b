import { messageOf } from '../../app/errors.ts';
import { either } from '../../app/texts/texts.ts';
import { bytesToBase64 } from '../../base/bytes.ts';
import { utcDay } from '../../base/calendarDays.ts';
import { phone } from '../../phone/phone.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import { withTimeout } from '../../phone/withTimeout.ts';
import { updateSgee, writeRegion } from '../watch/connector.ts';
import { glonassRegion, gpsOnly, readStoredDate } from '../watch/glonass.ts';
import { onOpenLink } from '../watch/watchJobs.ts';
import type { DeviceProvider } from './providers.ts';

/** Orbit predictions of the satellites: with fresh ones the watch finds its place within seconds. */

export type OrbitProgress =
  { phase: 'connecting' | 'downloading' | 'writing' | 'done' } | { phase: 'error'; error: string };

const LENGTH_SIZE = 4;
/** The watch's link stays open meanwhile, and other jobs wait for it. */
const DOWNLOAD_LIMIT_MS = 30_000;

/** Whether this installation knows where the watch maker keeps the files. */
export const hasDeviceService = (): boolean => serviceAddress('watchMaker') !== '';

type SgeeWriter = Pick<DeviceProvider, 'updateSgee'> | null;

/** Never rejects. With a provider the link is open already, and is left so. */
export async function updateOrbitalData(
  onProgress: (progress: OrbitProgress) => void,
  provider: SgeeWriter = null,
): Promise<void> {
  onProgress({ phase: 'connecting' });
  let failure = either('Could not connect to the watch', 'Connexion à la montre échouée');
  const update = async () => {
    failure = either('The GPS data could not be updated', 'Échec de la mise à jour des données GPS');
    onProgress({ phase: 'downloading' });
    await updateWatchSgee(provider, () => onProgress({ phase: 'writing' }));
    onProgress({ phase: 'done' });
  };
  try {
    await (provider ? update() : onOpenLink(update));
  } catch (error) {
    onProgress({ phase: 'error', error: messageOf(error) || failure });
  }
}

/** Fails only when the GPS data doesn't reach the watch. */
export async function updateWatchSgee(provider: SgeeWriter = null, onDownloaded = () => {}): Promise<void> {
  const path = await download('gpsorbit', 'SGEE');
  onDownloaded();
  await (provider?.updateSgee ?? updateSgee)(path);
  try {
    await writeGlonassIfSupported();
  } catch (error) {
    console.warn('[sgee] GLONASS ephemeris skipped:', messageOf(error));
  }
}

async function download(name: 'gpsorbit' | 'glonassorbit', label: string): Promise<string> {
  const { files } = phone();
  const path = `${files.documents}/${name}.bin`;
  if (!hasDeviceService()) throw new Error(`${label} download failed: WATCH_MAKER_URL is not set`);
  const address = `${serviceAddress('watchMaker')}/devices/${name}/binary`;
  const headers = { 'User-Agent': 'dravik/1.0', Accept: 'application/octet-stream' };
  const downloading = files.download(address, path, headers);
  const { status } = await withTimeout(downloading, DOWNLOAD_LIMIT_MS, `${label} download`);
  if (status !== 200) throw new Error(`${label} download failed: HTTP ${status}`);
  if (!(await files.stat(path))?.size) throw new Error(`${label} download failed: the file is empty`);
  return path;
}

export async function writeGlonassIfSupported(): Promise<'unsupported' | 'skipped' | 'written'> {
  const region = await glonassRegion();
  if (!region) return 'unsupported';
  if (await gpsOnly.get()) return 'skipped';
  const today = utcDay(phone().clock.now());
  const stored = await readStoredDate(region).catch(() => null);
  if (stored === today) return 'skipped';

  const data = await phone().files.readBytes(await download('glonassorbit', 'GLONASS'));
  const image = new Uint8Array(LENGTH_SIZE + data.length);
  if (image.length > region.size) {
    throw new Error(
      `GLONASS ephemeris is ${data.length} bytes (+4 prefix = ${image.length}); the watch declares only ${region.size} bytes for GlonassSGEE. Refusing to overrun it.`,
    );
  }
  new DataView(image.buffer).setUint32(0, data.length, true);
  image.set(data, LENGTH_SIZE);
  const isAcknowledged = await writeRegion(region.base, bytesToBase64(image), image.length);
  if (!isAcknowledged) throw new Error('GLONASS region write was not acknowledged.');
  return 'written';
}
