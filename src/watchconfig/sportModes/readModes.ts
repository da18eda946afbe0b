import { getDeviceInfo } from '../../devices/watch/connector.ts';
import { customModesWrites } from '../../devices/watch/customModesCache.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { customModesView, type ExerciseModeView } from './decode.ts';
import { decodeLegacyModes } from './legacyModes.ts';
import { type SportModesSummary, summarise } from './menuSummary.ts';
import { readModesImage } from './regionOnWatch.ts';
import { type CustomModesTree, decode } from './tree.ts';

export interface CustomModes {
  /** Told by the watch; "" when it can't be asked. */
  serial: string;
  variant: string | undefined;
  /** How often sport modes had been written by then. */
  atWrite: number;
  /** A first-generation watch, whose modes have settings alone. */
  isLegacy: boolean;
  modes: ExerciseModeView[];
  /** None where whole modes can't be added or deleted. */
  menu: SportModesSummary | null;
}

/**
 * The sport modes of the watch, whatever its generation; on a link that is open. After an edit in the same job, what
 * that has read back is good enough.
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
