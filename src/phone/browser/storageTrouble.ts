import { STORAGE_FULL } from '../files.ts';
import { shown, showOwnAlert } from './dialogs.ts';
import { texts } from './texts.ts';

/** Whether this page works without lasting storage. */
export let keepsNothing = false;
let toldFullAt = Number.NEGATIVE_INFINITY;
const FULL_AGAIN_MS = 60_000;

/** Says once that this page works without lasting storage. */
export function tellKeepsNothing(): void {
  if (keepsNothing) return;
  keepsNothing = true;
  showOwnAlert({ title: texts.keepsNothingTitle, message: texts.keepsNothing });
}

/** What keeps the app from opening what it keeps: a device without room, or the browser. */
export type StorageTrouble = 'full' | 'shut' | null;

const waiting = new Map<string, StorageTrouble>();
let closeWaits: (() => void) | undefined;

/** Says that the app waits, as long as there is trouble with any part of what it keeps. */
export function tellStorageWaits(part: string, trouble: StorageTrouble): void {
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

let toldGone = false;

/** Says that the browser has cleared what this page keeps; only a page that is loaded again can keep anything. */
export function tellGone(): void {
  if (toldGone) return;
  toldGone = true;
  showOwnAlert({
    title: texts.goneTitle,
    message: texts.gone,
    dismissable: false,
    buttons: [{ text: texts.reload, onPress: () => location.reload() }],
  });
}

export const isFull = (error: unknown) => error instanceof Error && error.name === 'QuotaExceededError';

/** What a caller sees of a failed write. A full device is told to the user too, since many callers go on. */
export function writeFailure(error: unknown): unknown {
  return isFull(error) ? fullStorage() : error;
}

export function fullStorage(): Error {
  const now = Date.now();
  // Jobs that go on by themselves would pile up alerts while nobody looks.
  const isShown = shown.get().alerts.some(({ title }) => title === texts.fullTitle);
  if (!isShown && now - toldFullAt > FULL_AGAIN_MS) {
    toldFullAt = now;
    showOwnAlert({ title: texts.fullTitle, message: texts.full });
  }
  // The alert says what to do; whoever shows the failure needs no more than its name.
  return Object.assign(new Error(texts.fullTitle), { code: STORAGE_FULL });
}
