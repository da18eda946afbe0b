import { either } from '../../app/texts/texts.ts';
import { iso885915Byte } from './region.ts';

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
