import { OPS, type PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';

const WHITE = '#ffffff';
/** Rendering modes that leave nothing visible on the page. */
const UNSEEN_MODES = [3, 7];
const FILLS: readonly number[] = [OPS.fill, OPS.eoFill, OPS.fillStroke, OPS.eoFillStroke];

/**
 * Letters without blanks. Texts are compared by them, because the page's two ways to list its texts differ in blanks.
 */
export const lettersOf = (text: string): string => text.normalize('NFKC').replace(/\s/g, '');

/**
 * Finds the invisible texts of a page, left over from a spreadsheet's hidden columns or from last year's times. Finds
 * none if all texts are invisible: they are then behind a scanned picture and say what it shows.
 */
export async function unseenTexts(page: PDFPageProxy): Promise<ReadonlySet<string>> {
  const { fnArray, argsArray } = await page.getOperatorList();
  const texts: { text: string; pen: typeof pen }[] = [];
  let pen = { colour: '#000000', mode: 0 };
  const pens: (typeof pen)[] = [];
  let hasGround = false;
  fnArray.forEach((operator, i) => {
    const given = argsArray[i] as unknown[];
    if (operator === OPS.save) pens.push(pen);
    else if (operator === OPS.restore) pen = pens.pop() ?? pen;
    else if (operator === OPS.setFillRGBColor) pen = { ...pen, colour: String(given[0]) };
    else if (operator === OPS.setTextRenderingMode) pen = { ...pen, mode: Number(given[0]) };
    else if (operator === OPS.constructPath)
      hasGround ||= FILLS.includes(Number(given[0])) && pen.colour !== WHITE;
    else if (operator === OPS.showText) {
      const glyphs = given[0] as ({ unicode: string } | number | null)[];
      const letters = glyphs.map((glyph) => (glyph && typeof glyph === 'object' ? glyph.unicode : ''));
      texts.push({ text: lettersOf(letters.join('')), pen });
    }
  });
  // White letters are visible on a dark background.
  const isSeen = ({ pen: { mode, colour } }: (typeof texts)[number]) =>
    !UNSEEN_MODES.includes(mode) && (hasGround || colour !== WHITE);
  const seen = new Set(texts.filter(isSeen).map(({ text }) => text));
  return new Set(seen.size ? texts.map(({ text }) => text).filter((text) => !seen.has(text)) : []);
}
