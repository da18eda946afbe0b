import { either } from '../../base/language.ts';
import { type Answer, asRecord } from '../../phone/answers.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';

/** The server replaces this with the build's key. */
const APP_KEY = '{{DEVICE_SERVICE_APPKEY}}';

/** The address of the watch maker's service. The person who runs the server has to set it. */
export function watchMakerService(): string {
  const service = serviceAddress('watchMaker');
  if (service) return service;
  throw new Error(
    either(
      'This app isn’t connected to the watch maker’s service. The person who runs its server can set that up.',
      'Cette app n’est pas reliée au service du fabricant. La personne qui gère son serveur peut y remédier.',
    ),
  );
}

/** How long to wait for the start of an answer, and for more of it. */
export const PATIENCE_MS = 30_000;

/** Asks the watch maker's service about the newest firmware. */
export async function askDeviceService(model: string, hwVersion: string): Promise<Answer> {
  const service = watchMakerService();
  const device = [model, hwVersion].map(encodeURIComponent).join('/');
  const url = `${service}/devices/${device}?appkey=${APP_KEY}`;
  const response = await httpWithin(PATIENCE_MS, { url });
  if (!response.ok) throw new Error(refusalText(response.status));
  return asRecord(await response.json());
}

const refusalText = (status: number): string =>
  status === 404
    ? either(
        'The watch maker offers no firmware for this watch.',
        'Le fabricant ne propose aucun firmware pour cette montre.',
      )
    : either(
        `The watch maker’s service isn’t working properly (HTTP ${status}). Try again later.`,
        `Le service du fabricant ne répond pas normalement (HTTP ${status}). Réessayez plus tard.`,
      );

export const notDownloaded = (status: number): Error =>
  new Error(
    either(
      `The firmware couldn’t be downloaded (HTTP ${status}). Try again later.`,
      `Le firmware n’a pas pu être téléchargé (HTTP ${status}). Réessayez plus tard.`,
    ),
  );

/** Makes a text from outside safe as part of a file name, so that it can't lead out of the caches folder. */
export function fileNamePart(text: string): string {
  const plain = text.replace(/[/\\]/g, '_');
  return plain === '.' || plain === '..' ? '' : plain;
}

const OWN_NAMES = ['localhost', '127.0.0.1', '[::1]'];

/** Throws if somebody could change the firmware on its way from this address. */
export function expectSafe(address: string): void {
  const { protocol, hostname } = URL.canParse(address) ? new URL(address) : { protocol: '', hostname: '' };
  if (protocol === 'https:' || (protocol === 'http:' && OWN_NAMES.includes(hostname))) return;
  throw new Error(
    either(
      `This firmware doesn’t come over a secure connection (https), so it was not downloaded: ${address}`,
      `Ce firmware ne passe pas par une connexion sécurisée (https) : il n’a pas été téléchargé (${address})`,
    ),
  );
}
