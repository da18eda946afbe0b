import { either } from '../../base/language.ts';
import type { CustomModesTree, ExerciseModeNode } from '../../watchconfig/sportModes/tree.ts';

/** The screen of a sport mode on which guided workouts show their steps. */
const GUIDANCE_TEMPLATE = 295;
const GUIDANCE_TYPE = 15;

/** Returns a tree in which the mode has this screen, and whether the screen was missing. */
export function ensureGuidanceDisplay(
  tree: CustomModesTree,
  modeIndex: number,
): { decoded: CustomModesTree; added: boolean } {
  const decoded = structuredClone(tree);
  const mode = decoded.exercise_modes[modeIndex];
  if (!mode) throw new Error(`mode ${modeIndex} does not exist`);
  const added = !mode.Displays.some(({ Template }) => Template === GUIDANCE_TEMPLATE);
  if (added) mode.Displays.push({ Template: GUIDANCE_TEMPLATE, Type: GUIDANCE_TYPE, Fields: [] });
  return { decoded, added };
}

const nameOf = ({ Settings }: ExerciseModeNode) => Settings?.Name ?? '';

/** Finds a mode by name, in upper or lower case. Throws when the watch has no such mode. */
export function findModeIndex({ exercise_modes }: CustomModesTree, name: string): number {
  const index = exercise_modes.findIndex((mode) => nameOf(mode).toLowerCase() === name.toLowerCase());
  if (index >= 0) return index;
  throw new Error(
    either(`The watch has no sport mode “${name}”.`, `La montre n’a pas de mode sport « ${name} ».`),
  );
}
