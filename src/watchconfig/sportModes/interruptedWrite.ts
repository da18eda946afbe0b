import { messageOf } from '../../app/errors.ts';
import { base64ToBytes, bytesToBase64, sameBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { readRegion } from '../../devices/watch/connector.ts';
import { resolveRegion } from '../../devices/watch/memoryMap.ts';
import { replaceRegion } from '../../devices/watch/replaceRegion.ts';
import { unfinishedWrites } from '../../devices/watch/unfinishedWrites.ts';
import { NOT_KEPT } from '../../devices/watch/writeOutcome.ts';
import { reEncodesExact } from './encodeTree.ts';
import { decodeLegacyModes } from './legacyModes.ts';
import { customModesRegion, isHeld, legacyRegion, type SportModeRegion } from './regionOnWatch.ts';

/**
 * Apps and the sport modes that run them are written one after the other. When the link breaks in between, data screens
 * run other apps than before; when it breaks in the middle of the sport modes, nobody understands those any more. So
 * what stood there stays on the phone until all is written, and whatever is about to write sport modes begins by putting
 * it back: changed ones would count as those that know their apps.
 */

interface Before {
  modes: Uint8Array;
  /** None when they aren't touched. */
  apps?: Uint8Array;
  /** Of a first-generation watch, which keeps its sport modes elsewhere. */
  isLegacy?: boolean;
}

/** As base64 text. */
interface Kept {
  modes: string;
  apps?: string;
  isLegacy?: boolean;
}

const interrupted = unfinishedWrites<Kept>('ambit.interruptedAppsWrite.v1');

/**
 * Writes over what stands there. When that fails it is put back at once, or else by the next job. Rejects before anything
 * is written when the phone has no room for it.
 */
export async function writeOver(before: Before, write: () => Promise<void>): Promise<void> {
  const { modes, apps, isLegacy } = before;
  const kept = { modes: bytesToBase64(modes), ...(apps && { apps: bytesToBase64(apps) }), isLegacy };
  const { forget } = await interrupted.begin(kept);
  try {
    await write();
  } catch (error) {
    await putBack(before).catch(() => {
      throw halfWritten(error);
    });
    await forget();
    throw error;
  }
  await forget();
}

const halfWritten = (error: unknown) =>
  new Error(
    either(
      `The watch may be only half written (${messageOf(error)}). Connect it again and repeat this: until then some of its sport modes may show something else.`,
      `La montre n’est peut-être écrite qu’à moitié (${messageOf(error)}). Reconnectez-la et recommencez : d’ici là, certains de ses modes sport peuvent afficher autre chose.`,
    ),
  );

/** What an earlier job left half written on this watch; on a link that is open. */
export async function undoInterruptedWrite(): Promise<void> {
  const unfinished = await interrupted.find();
  if (!unfinished) return;
  const { modes, apps, isLegacy } = unfinished.value;
  await putBack({ modes: base64ToBytes(modes), ...(apps && { apps: base64ToBytes(apps) }), isLegacy });
  await unfinished.forget();
}

/** Sport modes that have changed, and are whole, know their apps: then all stays as it is. */
async function putBack({ apps, modes, isLegacy }: Before): Promise<void> {
  const modesRegion: SportModeRegion = isLegacy ? legacyRegion : customModesRegion;
  const held = await modesRegion.read();
  if (!sameBytes(held, modes)) {
    const countLegacy = (image: Uint8Array) => decodeLegacyModes(image).length;
    if (isLegacy ? countLegacy(held) >= countLegacy(modes) : reEncodesExact(held)) return;
    await modesRegion.write(modes, held);
    if (!(await isHeld(modesRegion, modes))) throw new Error(NOT_KEPT);
  }
  const region = apps && (await resolveRegion('Apps'));
  if (!region) return;
  const heldApps = base64ToBytes(await readRegion(region.base, apps.length));
  if (!sameBytes(heldApps, apps)) await replaceRegion('Apps', region, apps);
}
