import { either } from '../../base/language.ts';
import { sleep } from '../../phone/clock.ts';
import { phone } from '../../phone/phone.ts';
import { encodeRegion, reEncodesExact } from './encodeTree.ts';
import { writeOver } from './interruptedWrite.ts';
import { customModesRegion, isHeld } from './regionOnWatch.ts';
import { type CustomModesTree, decode } from './tree.ts';

/** From the sport modes as they are to the states that the watch is taken through. Throws to refuse. */
type SportModeEditPlan = (tree: CustomModesTree) => CustomModesTree[];

/** How far a job with the watch has come. */
export type EditProgress =
  | { phase: 'waiting' | 'connecting' | 'reading' | 'verifying' }
  | { phase: 'writing'; step: number; totalSteps: number };

const PAUSE_MS = 2000;

/** The region, if a changed one may take its place: throws unless the app understands all that is in it. */
export async function readUnderstoodModes(): Promise<Uint8Array> {
  const image = await customModesRegion.read();
  if (reEncodesExact(image)) return image;
  throw new Error(
    either(
      "This watch's sport-mode region doesn't re-encode byte-exact, so no modified version may be written. (Nothing was sent.)",
      'L’app ne sait pas reproduire à l’octet près les modes sport de cette montre : aucune version modifiée ne peut y être écrite. (Rien n’a été envoyé.)',
    ),
  );
}

/**
 * Adds, removes and rearranges whole modes, on a link that is open. Nothing is written unless all that the watch holds
 * is understood and every state fits; the edit is done once the watch gives the last one back.
 */
export async function applySportModeEdit(
  plan: SportModeEditPlan,
  onProgress: (progress: EditProgress) => void,
): Promise<void> {
  onProgress({ phase: 'reading' });
  const before = await readUnderstoodModes();
  const images = plan(decode(before)).map((tree) => encodeRegion(tree, before.length));
  await writeOver({ modes: before }, () => writeEach(images, onProgress));
}

async function writeEach(
  images: readonly Uint8Array[],
  onProgress: (progress: EditProgress) => void,
): Promise<void> {
  const totalSteps = images.length;
  for (const [at, image] of images.entries()) {
    const step = at + 1;
    if (at > 0) await sleep(phone().clock, PAUSE_MS);
    onProgress({ phase: 'writing', step, totalSteps });
    if (await customModesRegion.write(image)) continue;
    throw new Error(
      either(
        `Write ${step}/${totalSteps} was not acknowledged by the watch.`,
        `L’écriture ${step}/${totalSteps} n’a pas été confirmée par la montre.`,
      ),
    );
  }
  onProgress({ phase: 'verifying' });
  if (await isHeld(customModesRegion, images.at(-1)!)) return;
  throw new Error(
    either(
      'The writes completed but the watch read back different bytes than expected.',
      'Les écritures sont terminées, mais la montre a relu d’autres octets que prévu.',
    ),
  );
}
