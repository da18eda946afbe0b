import { either } from '../../base/language.ts';
import { type Answer, asRecord } from '../../phone/answers.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';

/** The server puts the build's key in its place. */
const APP_KEY = '{{DEVICE_SERVICE_APPKEY}}';

/** Its address, which whoever runs the server has to name. */
export function watchMakerService(): string {
  const service = serviceAddress('watchMaker');
  if (service) return service;
  throw new Error(
    either(
      'This app isn’t connected to the watch maker’s service. Whoever runs its server can set that up.',
      'Cette app n’est pas reliée au service du fabricant. La personne qui gère son serveur peut y remédier.',
    ),
  );
}

/** Until an answer begins, and while none of it comes. */
export const PATIENCE_MS = 30_000;

/** What the watch maker's service tells of the newest firmware. */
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
        `The watch maker’s service doesn’t answer as it should (HTTP ${status}). Try again later.`,
        `Le service du fabricant ne répond pas normalement (HTTP ${status}). Réessayez plus tard.`,
      );

export const notDownloaded = (status: number): Error =>
  new Error(
    either(
      `The firmware couldn’t be downloaded (HTTP ${status}). Try again later.`,
      `Le firmware n’a pas pu être téléchargé (HTTP ${status}). Réessayez plus tard.`,
    ),
  );

/** A text from outside as part of a file name in the caches folder: it must not lead anywhere else. */
export function fileNamePart(text: string): string {
  const plain = text.replace(/[/\\]/g, '_');
  return plain === '.' || plain === '..' ? '' : plain;
}

const OWN_NAMES = ['localhost', '127.0.0.1', '[::1]'];

/** What goes onto a watch may come from an address alone at which nobody on the way can change it. */
export function expectSafe(address: string): void {
  const { protocol, hostname } = URL.canParse(address) ? new URL(address) : { protocol: '', hostname: '' };
  if (protocol === 'https:' || (protocol === 'http:' && OWN_NAMES.includes(hostname))) return;
  throw new Error(
    either(
      `This firmware doesn’t come over a safe connection (https), so it was not downloaded: ${address}`,
      `Ce firmware ne passe pas par une connexion sûre (https) : il n’a pas été téléchargé (${address})`,
    ),
  );
}
