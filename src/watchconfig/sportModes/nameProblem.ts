import { either } from '../../app/texts/texts.ts';
import { NAME_WIDTH as LEGACY_NAME_WIDTH } from './legacyModes.ts';
import type { CustomModes } from './readModes.ts';
import { iso885915Byte } from './region.ts';
import { variantLimits } from './variants.ts';

/** How many characters the watch holds of a mode's name. */
export const longestName = ({ isLegacy, variant }: CustomModes): number =>
  isLegacy ? LEGACY_NAME_WIDTH : variantLimits(variant).maxNameLength;

/** Why the watch can't hold a name; none when it can. */
export function nameProblem(name: string, isLegacy: boolean): string | null {
  const strange = [...name].find((sign) => {
    const unit = sign.charCodeAt(0);
    return isLegacy ? unit > 255 : iso885915Byte(unit) === undefined;
  });
  return strange === undefined
    ? null
    : either(`The watch has no character “${strange}”.`, `La montre n’a pas le caractère « ${strange} ».`);
}
