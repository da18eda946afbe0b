import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import { serialForBackup } from '../../devices/watch/connector.ts';
import type { MemoryRegion } from '../../devices/watch/memoryMap.ts';
import { replaceRegion } from '../../devices/watch/replaceRegion.ts';
import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import { reEncodesExact } from '../../watchconfig/sportModes/encodeTree.ts';
import { customModesRegion } from '../../watchconfig/sportModes/regionOnWatch.ts';

/**
 * Apps and the sport modes that run them are written one after the other. When the link breaks in between, data screens
 * run other apps than before. So what stood there stays on the phone until both are written, and the next job begins by
 * putting it back.
 */

interface Before {
  /** Both as base64 text. */
  apps: string;
  modes: string;
}

const isBySerial = (value: unknown): value is Record<string, Before> => isRecord(value);
const interrupted = preference('ambit.interruptedAppsWrite.v1', json(isBySerial), {});

/** Rejects when the phone has no room for it. Answers how to forget it. */
export async function keepUntilWritten(apps: Uint8Array, modes: Uint8Array): Promise<() => Promise<void>> {
  const serial = await serialForBackup();
  if (!serial) return async () => {};
  const before = { apps: bytesToBase64(apps), modes: bytesToBase64(modes) };
  await interrupted.change((all) => ({ ...all, [serial]: before }));
  return () => forget(serial);
}

const forget = async (serial: string): Promise<void> => {
  await interrupted.change(({ [serial]: _, ...others }) => others).catch(() => {});
};

/** Sport modes that changed since, and are whole, know their apps: then nothing is put back. */
export async function undoInterruptedWrite(region: MemoryRegion): Promise<void> {
  const all = await interrupted.get();
  if (!Object.keys(all).length) return;
  const serial = await serialForBackup();
  const before = all[serial];
  if (!before) return;
  const modes = base64ToBytes(before.modes);
  const held = await customModesRegion.read();
  const isOld = sameBytes(held, modes);
  if (isOld || !reEncodesExact(held)) {
    if (!isOld) await customModesRegion.write(modes);
    await replaceRegion('Apps', region, base64ToBytes(before.apps));
  }
  await forget(serial);
}
