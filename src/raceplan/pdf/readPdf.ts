import { getDocument, VerbosityLevel } from 'pdfjs-dist/legacy/build/pdf.mjs';
// The library finds its worker part once this import has loaded it.
import 'pdfjs-dist/legacy/build/pdf.worker.mjs';
import { type PdfTextItem, pdfTextLayout } from './pdfLayout.ts';
import { lettersOf, unseenTexts } from './unseenText.ts';

const MAYBE_TIME = /\d[:.h]\d\d/i;

/** The result of reading a PDF file. The error is "password" for a file that asks for one. */
export type PdfTextResult = { ok: true; pages: number; text: string } | { ok: false; error: string };

/** Never rejects. Damaged parts of a file are left out. */
export async function readPdf(bytes: Uint8Array): Promise<PdfTextResult> {
  const task = getDocument({
    data: bytes,
    isEvalSupported: false,
    disableFontFace: true,
    useSystemFonts: false,
    stopAtErrors: false,
    verbosity: VerbosityLevel.ERRORS,
  });
  try {
    const file = await task.promise;
    const pages: PdfTextItem[][] = [];
    for (let number = 1; number <= file.numPages; number++) {
      const page = await file.getPage(number);
      const { items } = await page.getTextContent();
      const texts = items.filter((item) => 'str' in item);
      // This takes long for pages with pictures, so pages without times are left out.
      const unseen = texts.some(({ str }) => MAYBE_TIME.test(str)) ? await unseenTexts(page) : null;
      pages.push(texts.filter(({ str }) => !unseen?.has(lettersOf(str))));
    }
    return { ok: true, pages: file.numPages, text: pdfTextLayout(pages) };
  } catch (error) {
    if (!(error instanceof Error)) return { ok: false, error: String(error) };
    return { ok: false, error: error.name === 'PasswordException' ? 'password' : error.message };
  } finally {
    task.destroy();
  }
}
