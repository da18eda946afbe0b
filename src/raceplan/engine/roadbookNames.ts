import { cellsOf } from './roadbookColumns.ts';
import type { RoadbookRow } from './roadbookRows.ts';
import { firstTimeIn } from './roadbookValues.ts';

/** Finds the name of a control in its row, and in the lines above and below. */

/** "Winters. Open:" */
const OPENS = /[\s.,:;(–-]+(?:open(?:s|ing)?|ouvert(?:ure)?|geöffnet|öffnet|apertura|apre|abre)\s*:?$/iu;

const UNIT = /(?:^|[\s(])(?:km|mi(?:les)?)(?![\p{L}\d]).*$/isu;

/** The first column with words, up to the first figure in it. Anything after the times is a note. */
export function nameIn(text: string): string {
  const cells = text
    .slice(0, firstTimeIn(text))
    .trim()
    .split(/\s{2,}/);
  const names = cells.map((cell) =>
    cell
      .replace(/^[\d.,]+\s+/, '')
      .replace(UNIT, '')
      .replace(/\s\(?\d(?!\d*\)).*$/s, '')
      // "D 112" was cut off after the letter.
      .replace(/\s+(?:[A-Z]{1,2}|[-–:(])$/, '')
      .replace(OPENS, '')
      .trim(),
  );
  return names.find((name) => /\p{L}{2}/u.test(name)) ?? '';
}

export interface PlacedRow extends RoadbookRow {
  /** The space for its name: between its label and its figures, in its own part of each line. */
  place: { from: number; to: number; partOf(line: string): string };
}

/**
 * Completes names that continue in the lines above or below their row. A name may continue after a hyphen. It may also
 * begin above its figures, which are then level with its middle. Anything else may be a note.
 */
export function withWholeNames(rows: readonly PlacedRow[], lines: readonly string[]): RoadbookRow[] {
  const nameless = new Set(rows.filter(isNameless).map(({ at }) => at));
  const begun = new Set<number>();
  return rows.map((placed) => {
    const { place, ...row } = placed;
    const { at, name } = row;
    const [above, below] = [place.partOf(lines[at - 1] ?? ''), place.partOf(lines[at + 1] ?? '')];
    if (!isNameless(row)) {
      const begin = wordsIn(above);
      const whole = begin.endsWith('-') ? begin + name : name;
      return { ...row, name: name.endsWith('-') ? whole + wordsIn(below) : whole };
    }
    // A single line between two rows belongs to the upper one, unless names begin above their figures.
    const isOfUpper = nameless.has(at - 2) && !begun.has(at - 2);
    const begin = isOfUpper ? '' : nameInPlace(above, placed);
    if (!begin) return row;
    begun.add(at);
    const end = nameless.has(at + 2) ? '' : nameInPlace(below, placed);
    return { ...row, name: `${begin}${begin.endsWith('-') ? '' : ' '}${end}`.trim() };
  });
}

/** "Arrivée" alone says enough. */
const isNameless = ({ name, label, times }: RoadbookRow): boolean =>
  !name && times.length > 0 && (!label || /\d/.test(label));

const wordsIn = (line: string): string => (/\d/.test(line) ? '' : nameIn(line));

/** Empty if the line has other cells before the end of the times, as column headings do. */
function nameInPlace(line: string, { place, times }: PlacedRow): string {
  const timesEnd = Math.max(...times.map(({ to }) => to));
  const [cell, ...others] = cellsOf(line).filter(({ from }) => from < timesEnd);
  return cell && !others.length && cell.from >= place.from && cell.to <= place.to ? nameIn(cell.text) : '';
}
