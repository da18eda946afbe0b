import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import { readRegion, serialForBackup } from '../../devices/watch/connector.ts';
import { type MemoryRegion, resolveRegion } from '../../devices/watch/memoryMap.ts';
import { replaceRegion } from '../../devices/watch/replaceRegion.ts';
import { isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import { reEncodesExact } from './encodeTree.ts';
import { customModesRegion } from './regionOnWatch.ts';

/**
 * Apps and the sport modes that run them are written one after the other. When the link breaks in between, data screens
 * run other apps than before. So what stood there stays on the phone until both are written, and whatever is about to
 * write sport modes begins by putting it back: changed ones would count as those that know their apps.
 */

interface Before {
  apps: Uint8Array;
  modes: Uint8Array;
}

/** As base64 text. */
type Kept = Record<keyof Before, string>;

const isBySerial = (value: unknown): value is Record<string, Kept> => isRecord(value);
const interrupted = preference('ambit.interruptedAppsWrite.v1', json(isBySerial), {});

const forget = async (serial: string): Promise<void> => {
  await interrupted.change(({ [serial]: _, ...others }) => others).catch(() => {});
};

export interface OpenWrite {
  /** Rejects when the watch can't be reached: then the next job does it. */
  undo(): Promise<void>;
  /** Both are written. */
  close(): Promise<void>;
}

/** Before both are written. Rejects when the phone has no room for what stands there. */
export async function openWrite(region: MemoryRegion, before: Before): Promise<OpenWrite> {
  const serial = await serialForBackup();
  const close = () => forget(serial);
  const kept = { apps: bytesToBase64(before.apps), modes: bytesToBase64(before.modes) };
  // What belongs to no known watch could come onto another one.
  if (serial) await interrupted.change((all) => ({ ...all, [serial]: kept }));
  return { undo: () => putBack(region, before).then(close), close };
}

/** What an earlier job left half written on this watch; on a link that is open. */
export async function undoInterruptedWrite(): Promise<void> {
  const all = await interrupted.get();
  if (!Object.keys(all).length) return;
  const serial = await serialForBackup();
  const kept = all[serial];
  const region = kept && (await resolveRegion('Apps'));
  if (!region) return;
  await putBack(region, { apps: base64ToBytes(kept.apps), modes: base64ToBytes(kept.modes) });
  await forget(serial);
}

/** Sport modes that have changed, and are whole, know their apps: then all stays as it is. */
async function putBack(region: MemoryRegion, { apps, modes }: Before): Promise<void> {
  const held = await customModesRegion.read();
  if (!sameBytes(held, modes)) {
    if (reEncodesExact(held)) return;
    await customModesRegion.write(modes);
  }
  const heldApps = base64ToBytes(await readRegion(region.base, apps.length));
  if (!sameBytes(heldApps, apps)) await replaceRegion('Apps', region, apps);
}
