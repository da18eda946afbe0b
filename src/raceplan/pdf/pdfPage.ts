/** Runs inside the hidden page that reads a PDF file. An unknown file can't reach anything from there. */
import { base64ToBytes } from '../../base/bytes.ts';
import { readPdf } from './readPdf.ts';

declare global {
  interface Window {
    pdfBase64: string;
  }
}

readPdf(base64ToBytes(window.pdfBase64)).then((result) =>
  window.ReactNativeWebView?.postMessage(JSON.stringify(result)),
);
