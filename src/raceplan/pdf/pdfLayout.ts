import { sumOf } from '../../base/lists.ts';

/** Puts the text of a PDF file back into lines and columns. It comes in pieces, each with a position on the page. */

export interface PdfTextItem {
  str: string;
  /** The last two numbers are the position where the text begins: to the right, and upward. */
  transform?: readonly number[];
  width?: number;
  height?: number;
}

interface Piece {
  text: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

interface Line {
  /** The height on the page of its first piece. */
  y: number;
  height: number;
  pieces: Piece[];
}

const PAGE_BREAK = '\n\f\n';
/** Gaps are measured in widths of the average character. */
const COLUMN_GAP = 1.5;
const WORD_GAP = 0.2;
/**
 * Cells of one row may be a little higher or lower and come in any order, so this many lines are searched for theirs.
 */
const LINES_BACK = 4;

/** Columns are aligned, with at least two blanks between them. */
export const pdfTextLayout = (pages: readonly (readonly PdfTextItem[])[]): string =>
  pages.map(layoutPage).join(PAGE_BREAK);

export function layoutPage(items: readonly PdfTextItem[]): string {
  // A piece of blanks would hide the gap between two columns.
  const pieces = items.filter(({ str }) => str?.trim()).map(pieceOf);
  const measured = pieces.filter(({ width }) => width > 0);
  const characterWidth = measured.length
    ? sumOf(measured.map(({ width }) => width)) / sumOf(measured.map(({ text }) => text.length))
    : 5;
  const left = Math.min(...pieces.map(({ x }) => x));
  return linesOf(pieces)
    .map((line) => lineText(line, left, characterWidth))
    .join('\n');
}

function pieceOf({ str, transform = [1, 0, 0, 1, 0, 0], width = 0, height }: PdfTextItem): Piece {
  const [, , c = 0, d = 0, x = 0, y = 0] = transform;
  return { text: str, x, y, width, height: Math.hypot(c, d) || height || 10 };
}

/** From the top of the page down. */
function linesOf(pieces: readonly Piece[]): Line[] {
  const lines: Line[] = [];
  for (const piece of pieces.toSorted((a, b) => b.y - a.y || a.x - b.x)) {
    const line = lines
      .slice(-LINES_BACK)
      .findLast(({ y, height }) => Math.abs(y - piece.y) <= Math.min(height, piece.height) / 2);
    if (line) line.pieces.push(piece);
    else lines.push({ y: piece.y, height: piece.height, pieces: [piece] });
  }
  return lines;
}

function lineText({ pieces }: Line, left: number, characterWidth: number): string {
  let text = '';
  let end = Number.NEGATIVE_INFINITY;
  for (const piece of pieces.toSorted((a, b) => a.x - b.x)) {
    const gap = (piece.x - end) / characterWidth;
    const column = Math.round((piece.x - left) / characterWidth);
    if (gap > COLUMN_GAP) text = (text && `${text.trimEnd()}  `).padEnd(column);
    else if (gap > WORD_GAP && !/\s$/.test(text) && !/^\s/.test(piece.text)) text += ' ';
    text += piece.text;
    end = piece.x + piece.width;
  }
  return text.trimEnd();
}
