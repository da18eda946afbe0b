let isAsked = false;

/** Asks the browser to keep the app's data. Otherwise it may clear all of it when the device is full. */
export function askToKeep(): void {
  if (isAsked) return;
  isAsked = true;
  navigator.storage?.persist?.().catch(() => {});
}
