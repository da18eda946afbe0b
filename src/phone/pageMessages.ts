import type { PageCall } from './webPageFrame.ts';

declare global {
  interface Window {
    /** Sends messages from a web page to the app. Missing when the page is shown elsewhere. */
    ReactNativeWebView?: { postMessage(text: string): void };
  }
}

/** For pages: sends a message to the app. */
export const postToApp = (message: { type: string; [field: string]: unknown }): void =>
  window.ReactNativeWebView?.postMessage(JSON.stringify(message));

/**
 * For the app: describes a call to an operation of the page. The call does nothing until the page has set itself up.
 */
export const pageCall = (owner: string, operation: string, ...values: unknown[]): PageCall => ({
  owner,
  operation,
  values,
});
