import { getDeviceInfo } from '../../devices/watch/connector.ts';
import { customModesWrites } from '../../devices/watch/customModesCache.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { customModesView, type ExerciseModeView } from './decode.ts';
import { decodeLegacyModes } from './legacyModes.ts';
import { type SportModesSummary, summarise } from './menuSummary.ts';
import { readModesImage } from './regionOnWatch.ts';
import { type CustomModesTree, decode } from './tree.ts';

export interface CustomModes {
  /** "" if the watch didn't report it. */
  serial: string;
  variant: string | undefined;
  /** How many times sport modes had been written before this read. */
  atWrite: number;
  /** A first-generation watch, whose modes have only settings. */
  isLegacy: boolean;
  modes: ExerciseModeView[];
  /** Null if whole modes can't be added or deleted. */
  menu: SportModesSummary | null;
}

/**
 * Reads the sport modes of a watch of any generation. Needs an open connection. `afterEdit`: uses what an edit in the
 * same job has read back already.
 */
export async function readCustomModes({ afterEdit = false } = {}): Promise<CustomModes> {
  const watch = await getDeviceInfo().catch(() => null);
  const identity = { serial: watch?.serial ?? '', variant: watch?.model, atWrite: customModesWrites() };
  if (isAmbit12(watch)) {
    return { ...identity, isLegacy: true, modes: decodeLegacyModes(await readModesImage(true)), menu: null };
  }
  const tree = decode(await readModesImage(false, afterEdit));
  return {
    ...identity,
    isLegacy: false,
    modes: customModesView(tree).exerciseModes,
    menu: menuOf(tree, watch?.model),
  };
}

function menuOf(tree: CustomModesTree, variant?: string): SportModesSummary | null {
  try {
    return summarise(tree, variant);
  } catch {
    return null;
  }
}
