import { STORAGE_FULL } from '../files.ts';
import { shown, showOwnAlert } from './dialogs.ts';
import { texts } from './texts.ts';

/** Whether this page works without lasting storage. */
export let keepsNothing = false;
let shownFullAt = Number.NEGATIVE_INFINITY;
const FULL_AGAIN_MS = 60_000;

/** Tells the user, once, that this page works without lasting storage. */
export function warnOfNoStorage(): void {
  if (keepsNothing) return;
  keepsNothing = true;
  showOwnAlert({ title: texts.keepsNothingTitle, message: texts.keepsNothing });
}

/** Why the app can't open its data: the device has no room, or the browser refuses. */
export type StorageTrouble = 'full' | 'shut' | null;

const waiting = new Map<string, StorageTrouble>();
let closeWaits: (() => void) | undefined;

/** Tells the user that the app is waiting, as long as any part of its data can't be opened. */
export function showStorageTrouble(part: string, trouble: StorageTrouble): void {
  if (trouble) waiting.set(part, trouble);
  else waiting.delete(part);
  closeWaits?.();
  closeWaits = undefined;
  if (!waiting.size) return;
  closeWaits = showOwnAlert({
    title: texts.waitsTitle,
    message: [...waiting.values()].includes('full') ? texts.waitsForRoom : texts.waits,
    dismissable: false,
    buttons: [{ text: texts.reload, onPress: () => location.reload() }],
  });
}

let isGoneShown = false;

/** Tells the user that the browser has cleared this page's data. Only a reloaded page can store anything again. */
export function showDataCleared(): void {
  if (isGoneShown) return;
  isGoneShown = true;
  showOwnAlert({
    title: texts.goneTitle,
    message: texts.gone,
    dismissable: false,
    buttons: [{ text: texts.reload, onPress: () => location.reload() }],
  });
}

export const isFull = (error: unknown) => error instanceof Error && error.name === 'QuotaExceededError';

/**
 * The error that a caller gets for a failed write. The user is told about a full device too, because many callers
 * continue.
 */
export function writeFailure(error: unknown): unknown {
  return isFull(error) ? fullStorage() : error;
}

export function fullStorage(): Error {
  const now = Date.now();
  // Automatic jobs would pile up alerts while nobody looks.
  const isShown = shown.get().alerts.some(({ title }) => title === texts.fullTitle);
  if (!isShown && now - shownFullAt > FULL_AGAIN_MS) {
    shownFullAt = now;
    showOwnAlert({ title: texts.fullTitle, message: texts.full });
  }
  // The alert says what to do, so this error needs only its name.
  return Object.assign(new Error(texts.fullTitle), { code: STORAGE_FULL });
}
