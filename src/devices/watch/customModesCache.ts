import { perPhone } from '../../phone/phone.ts';

/**
 * The sport-mode region of the linked watch, as base64 text. Every write of it is counted, and what was kept before
 * one no longer holds: nobody builds a new image on an old one.
 */
const cache = perPhone(() => ({ image: null as string | null, atWrite: 0, writes: 0 }));

/** None when the region has to be read first. */
export const getCustomModesCache = (): string | null =>
  cache().atWrite === cache().writes ? cache().image : null;

/** What was just read, or accepted by the watch. An empty answer is none: the next one asks again. */
export function setCustomModesCache(image: string): void {
  Object.assign(cache(), { image: image || null, atWrite: cache().writes });
}

/** Another watch may be linked, or nobody knows what this one holds. */
export function clearCustomModesCache(): void {
  cache().image = null;
}

export const customModesWrites = (): number => cache().writes;

/** Before each write, whatever may come of it. */
export function countCustomModesWrite(): void {
  cache().writes++;
}
