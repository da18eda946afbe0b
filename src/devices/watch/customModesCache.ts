import { perPhone } from '../../phone/phone.ts';

/**
 * The sport-mode region of the linked watch, as base64 text. Every write to the region is counted, and an image from
 * before the last write no longer counts, so that no new image is built on an old one.
 */
const cache = perPhone(() => ({ image: null as string | null, atWrite: 0, writes: 0 }));

/** Null when the region has to be read first. */
export const getCustomModesCache = (): string | null =>
  cache().atWrite === cache().writes ? cache().image : null;

/**
 * Keeps what was just read, or what the watch has just accepted. An empty image isn't kept, so the region is read again
 * next time.
 */
export function setCustomModesCache(image: string): void {
  Object.assign(cache(), { image: image || null, atWrite: cache().writes });
}

/** Call this when another watch may be linked, or when it isn't known what this one holds. */
export function clearCustomModesCache(): void {
  cache().image = null;
}

export const customModesWrites = (): number => cache().writes;

/** Call this before each write, even if the write may fail. */
export function countCustomModesWrite(): void {
  cache().writes++;
}
