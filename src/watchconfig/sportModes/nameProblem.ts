import { either } from '../../base/language.ts';
import { utf8Length } from './editMenu.ts';
import { NAME_WIDTH as LEGACY_NAME_WIDTH } from './legacyModes.ts';
import type { CustomModes } from './readModes.ts';
import { iso885915Byte } from './region.ts';
import { variantLimits } from './variants.ts';

/** The largest number of characters in a mode's name. */
export const longestName = ({ isLegacy, variant }: CustomModes): number =>
  isLegacy ? LEGACY_NAME_WIDTH : variantLimits(variant).maxNameLength;

/** Says why the watch can't store a name. Null if it can. */
export function nameProblem(name: string, isLegacy: boolean): string | null {
  const strange = [...name].find((sign) => {
    const unit = sign.charCodeAt(0);
    return isLegacy ? unit > 255 : iso885915Byte(unit) === undefined;
  });
  return strange === undefined
    ? null
    : either(`The watch has no character “${strange}”.`, `La montre n’a pas le caractère « ${strange} ».`);
}

/** The same for a new mode. `taken`: the names that are already in use. */
export function newNameProblem(name: string, taken: readonly string[], held: CustomModes): string | null {
  if (taken.includes(name)) {
    return either('The watch already has a mode of this name.', 'La montre a déjà un mode de ce nom.');
  }
  if (utf8Length(name) > longestName(held)) {
    return either('This name is too long for the watch.', 'Ce nom est trop long pour la montre.');
  }
  return nameProblem(name, false);
}
