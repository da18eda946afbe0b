import { either } from '../../base/language.ts';
import { writeWhole } from '../../devices/watch/wholeWrites.ts';
import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import { encodeRegion, reEncodesExact } from './encodeTree.ts';
import { modesImage, readModesImage } from './regionOnWatch.ts';
import { type CustomModesTree, decode } from './tree.ts';

/** Takes the current sport modes and returns the states to write one after the other. Throws to refuse an edit. */
type SportModeEditPlan = (tree: CustomModesTree) => CustomModesTree[];

/** The progress of a job with the watch. */
export type EditProgress =
  | { phase: 'waiting' | 'connecting' | 'reading' | 'verifying' }
  | { phase: 'writing'; step: number; totalSteps: number };

const PAUSE_MS = 2000;

/** Reads the region in order to replace it. Throws unless the app understands everything in it. */
export async function readUnderstoodModes(): Promise<Uint8Array> {
  const image = await readModesImage(false);
  if (reEncodesExact(image)) return image;
  throw new Error(
    either(
      'The app doesn’t understand everything in the sport modes of this watch. To be safe, nothing was written.',
      'L’app ne comprend pas tout ce que contiennent les modes sport de cette montre. Par prudence, rien n’a été écrit.',
    ),
  );
}

/**
 * Adds, removes and rearranges whole modes. Needs an open connection. Nothing is written unless the app understands
 * everything on the watch and every state fits. The edit is done once the watch returns the last state.
 */
export async function applySportModeEdit(
  plan: SportModeEditPlan,
  onProgress: (progress: EditProgress) => void,
): Promise<void> {
  onProgress({ phase: 'reading' });
  const before = await readUnderstoodModes();
  const images = plan(decode(before)).map((tree) => encodeRegion(tree, before.length));
  await writeWhole(
    images.map((image) => modesImage(image, before)),
    async (at) => {
      if (at === images.length) return onProgress({ phase: 'verifying' });
      if (at > 0) await sleep(phone().clock, PAUSE_MS);
      onProgress({ phase: 'writing', step: at + 1, totalSteps: images.length });
    },
  );
}
