let isAsked = false;

/** A browser on a full device may clear all that a page keeps, unless it was asked not to. */
export function askToKeep(): void {
  if (isAsked) return;
  isAsked = true;
  navigator.storage?.persist?.().catch(() => {});
}
