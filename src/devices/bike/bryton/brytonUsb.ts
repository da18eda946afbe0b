import { base64ToBytes, bytesToBase64 } from '../../../base/bytes.ts';
import { either } from '../../../base/language.ts';
import type { BrytonUsbState } from '../../../phone/modules/brytonUsb.ts';
import { CodedError } from '../../../phone/nativeModules.ts';
import { phone } from '../../../phone/phone.ts';
import { requiredModule } from '../../../phone/requiredModule.ts';

/** The Aero 60 as a small store of files. */

const brytonUsb = () => requiredModule('BrytonUsb', 'The Bryton module is missing from this build');

export const isBrytonUsbAvailable = (): boolean => phone().native.get('BrytonUsb')?.connect !== undefined;

/** Never fails: what can't be told isn't there. */
export async function detectBryton(): Promise<BrytonUsbState> {
  try {
    return await brytonUsb().detect();
  } catch {
    return { plugged: false, granted: false };
  }
}

export const connectBryton = async (): Promise<{ name: string }> => brytonUsb().connect();

export async function disconnectBryton(): Promise<void> {
  await phone()
    .native.get('BrytonUsb')
    ?.disconnect()
    .catch(() => {});
}

export const listFolder = async (path: string): Promise<string[]> => brytonUsb().listDir(path);

export const readFile = async (path: string): Promise<Uint8Array<ArrayBuffer>> =>
  base64ToBytes(await brytonUsb().readFile(path));

/** In place of a file of that name. */
export const writeFile = async (path: string, bytes: Uint8Array): Promise<void> =>
  brytonUsb().writeFile(path, bytesToBase64(bytes));

export const removeFile = async (path: string): Promise<void> => brytonUsb().removeFile(path);

export const ANOTHER_BRYTON = 'BRYTON_ANOTHER';

/** An Aero 60 tells no name of its own: another one than that on show is known by what it holds. */
export const anotherBryton = (): Error =>
  new CodedError(
    ANOTHER_BRYTON,
    either(
      'Another Bryton is connected now, or this one has changed. Nothing was written to it.',
      'Un autre Bryton est maintenant connecté, ou celui-ci a changé. Rien n’y a été écrit.',
    ),
  );

/** FIT files by any letter case, as the device writes them. */
export const isFitName = (name: string): boolean => /\.fit$/i.test(name);
