/*
 * Makes the planner callable from outside the page by putting it on `window.planner`, with the
 * browser's phone installed first. Planning calls go straight to `raceApi`, while reading a PDF
 * goes through a React component whose `onDone` resolves the promise.
 */
import { createRoot } from 'react-dom/client';
import { browserPhone } from '../../src/phone/browser/browserPhone.ts';
import { installPhone } from '../../src/phone/phone.ts';
import { PdfTextReader } from '../../src/raceplan/pdf/PdfTextReader.tsx';
import type { PdfTextResult } from '../../src/raceplan/pdf/readPdf.ts';
import { raceApi } from '../../src/raceplan/raceApi.ts';

/** The parts of the planner that the benchmark calls, without its screens. */
export interface PlannerPage {
  raceApi: typeof raceApi;
  readPdf(base64: string): Promise<PdfTextResult>;
}

declare global {
  interface Window {
    planner: PlannerPage;
  }
}

installPhone(browserPhone({}));
const root = createRoot(document.getElementById('root')!);

window.planner = {
  raceApi,
  readPdf: (base64) =>
    new Promise((resolve) => {
      // The key makes React mount a new reader for a different document. The same document again
      // keeps the mounted one.
      root.render(<PdfTextReader key={base64} base64={base64} onDone={resolve} />);
    }),
};
