import type { DeviceInfo } from '../../phone/modules/ambitUsb.ts';

/** What each watch is and can, by the codename that it reports as its model. */

export type WatchFamily = 'first-generation' | 'ambit3' | 'traverse' | 'dedozev';

interface WatchModel {
  name: string;
  family: WatchFamily;
  /** The folder of its user guide at the maker's. */
  guide: string;
}

const MODELS: Record<string, WatchModel> = {
  Bluebird: { name: 'Suunto Ambit', family: 'first-generation', guide: 'Ambit' },
  Duck: { name: 'Suunto Ambit2', family: 'first-generation', guide: 'Ambit2' },
  Colibri: { name: 'Suunto Ambit2 S', family: 'first-generation', guide: 'Ambit2_S' },
  Greentit: { name: 'Suunto Ambit2 R', family: 'first-generation', guide: 'Ambit2_R' },
  Emu: { name: 'Suunto Ambit3 Peak', family: 'ambit3', guide: 'Ambit3_Peak' },
  Finch: { name: 'Suunto Ambit3 Sport', family: 'ambit3', guide: 'Ambit3_Sport' },
  Ibisbill: { name: 'Suunto Ambit3 Run', family: 'ambit3', guide: 'Ambit3_Run' },
  Kaka: { name: 'Suunto Ambit3 Vertical', family: 'ambit3', guide: 'Ambit3_Vertical' },
  Jabiru: { name: 'Suunto Traverse', family: 'traverse', guide: 'Traverse' },
  Loon: { name: 'Suunto Traverse Alpha', family: 'traverse', guide: 'Traverse_Alpha' },
  Hoopoe: { name: 'Dedozev', family: 'dedozev', guide: 'Dedozev' },
};

/** What a watch tells as its model while it waits for firmware, and for nothing else. */
export const BOOTLOADER_MODEL = 'BSL';

export const watchModel = (codename?: string | null): WatchModel | null =>
  codename && Object.hasOwn(MODELS, codename) ? MODELS[codename]! : null;

/** None for a codename that the app doesn't know. */
export const watchFamily = (codename?: string | null): WatchFamily | null =>
  watchModel(codename)?.family ?? null;

/**
 * Ambit and Ambit2, which keep settings, modes and routes in formats of their own. The product name tells them too
 * when the codename doesn't.
 */
export const isAmbit12 = (watch: Partial<DeviceInfo> | null): boolean =>
  watchFamily(watch?.model) === 'first-generation' || /^Suunto Ambit( 2.*)?$/.test(watch?.name ?? '');
