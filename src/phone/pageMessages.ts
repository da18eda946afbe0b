import type { PageCall } from './webPageFrame.ts';

declare global {
  interface Window {
    /** The way out of a web page; missing when the page is shown elsewhere. */
    ReactNativeWebView?: { postMessage(text: string): void };
  }
}

/** In the page: tells the app. */
export const postToApp = (message: { type: string; [field: string]: unknown }): void =>
  window.ReactNativeWebView?.postMessage(JSON.stringify(message));

/** In the app: calls an operation of the page; it does nothing before the page has set up. */
export const pageCall = (owner: string, operation: string, ...values: unknown[]): PageCall => ({
  owner,
  operation,
  values,
});
