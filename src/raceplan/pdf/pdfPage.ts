/** Runs inside the hidden page that reads a PDF file: a foreign file is opened where it can reach nothing. */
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
