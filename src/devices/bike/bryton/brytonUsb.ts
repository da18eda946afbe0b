import { base64ToBytes, bytesToBase64 } from '../../../base/bytes.ts';
import { either } from '../../../base/language.ts';
import type { BrytonUsbState } from '../../../phone/modules/brytonUsb.ts';
import { CodedError } from '../../../phone/nativeModules.ts';
import { phone } from '../../../phone/phone.ts';
import { requiredModule } from '../../../phone/requiredModule.ts';

/** Reads and writes files on the Aero 60. */

const brytonUsb = () => requiredModule('BrytonUsb', 'The Bryton module is missing from this build');

export const isBrytonUsbAvailable = (): boolean => phone().native.get('BrytonUsb')?.connect !== undefined;

/** Never fails. A device that can't be detected counts as unplugged. */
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

/** Replaces a file of the same name. */
export const writeFile = async (path: string, bytes: Uint8Array): Promise<void> =>
  brytonUsb().writeFile(path, bytesToBase64(bytes));

export const removeFile = async (path: string): Promise<void> => brytonUsb().removeFile(path);

export const ANOTHER_BRYTON = 'BRYTON_ANOTHER';

/** An Aero 60 doesn't identify itself. Only different content shows that another one is connected. */
export const anotherBryton = (): Error =>
  new CodedError(
    ANOTHER_BRYTON,
    either(
      'Another Bryton is connected now, or this one has changed. Nothing was written to it.',
      'Un autre Bryton est maintenant connecté, ou celui-ci a changé. Rien n’y a été écrit.',
    ),
  );

/** Accepts any letter case, because the device writes both. */
export const isFitName = (name: string): boolean => /\.fit$/i.test(name);
