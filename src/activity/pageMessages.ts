import { type Answer, asRecord } from '../phone/answers.ts';

declare global {
  interface Window {
    /** The way out of a web page; missing when the page is shown elsewhere. */
    ReactNativeWebView?: { postMessage(text: string): void };
  }
}

/** In the page: tells the app. */
export const postToApp = (message: { type: string; [field: string]: unknown }): void =>
  window.ReactNativeWebView?.postMessage(JSON.stringify(message));

/** In the app: the script that calls an operation of the page; it does nothing before the page has set up. */
export function pageCall(owner: string, operation: string, ...values: unknown[]): string {
  const given = JSON.stringify(values.map((value) => value ?? null));
  // A track of many thousand points is read twice as fast from a text as from a script's own records.
  return `window.${owner}?.${operation}(...JSON.parse(${JSON.stringify(given)}))`;
}

/** In the app: what a page told; empty when the text isn't a record. */
export function pageMessage(text: string): Answer {
  try {
    return asRecord(JSON.parse(text));
  } catch {
    return {};
  }
}
