import { nameIn, withWholeNames } from './roadbookNames.ts';
import { type RowValues, valuesOf } from './roadbookValues.ts';

/** One control as it is written in a roadbook. */
export interface RoadbookRow extends RowValues {
  /** "C1", "Arrivée"; empty when the table only names places. */
  label: string;
  name: string;
  /** The order of the controls by their labels. */
  rank: number;
  /** Index of its line in the text. */
  at: number;
  isStart: boolean;
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: PDF files use them as line breaks.
const LINE_BREAK = /\r\n|[\n\r\v\f\x1c-\x1e\x85\u2028\u2029]/;

const CONTROL =
  'c|cp|pc|k|ks|ctrl|contr[oô]le?|controllo|controlo|checkpoint|kontroll(?:e|stelle)|(?:point|punto) d[ei] contr[oô]l(?:e|lo)?';
const START = 'start|d[ée]part|partenza|salida';
const FINISH = 'arriv[ée]e|arrival|finish|ziel|arrivo|llegada|meta';
const START_LINE = new RegExp(String.raw`^\s*(?:${START})(?!\p{L})`, 'iu');
/** Matches the name of a control at the finish. */
export const FINISH_NAME = new RegExp(String.raw`(?<!\p{L})(?:${FINISH})(?!\p{L})`, 'iu');
/** A label at the start of a line, or of another table next to the first one. */
const LABEL = new RegExp(
  String.raw`(?=\p{L})(?<=^\s*|\s{2})(?:(?:${CONTROL})[. ]?(?:(?:n[°ºor]|#)\.? ?)?(\d{1,3})(?!\d|[.,:h]\d)|(?:(${START})|(${FINISH}))(?: ?[/&–-] ?(?:${START}|${FINISH}))?)(?![\p{L}\d])\s*[-:–—]?(?=\s|[\p{L}(]|$)`,
  'giu',
);

/** The lines of a roadbook, with the cells of tables aligned in columns. */
export function linesOf(text: string): string[] {
  const lines = text.replaceAll('\u2212', '-').split(LINE_BREAK);
  const cells = lines.map((line) => line.replace(/^\s*\|/, '').split(/[\t|;]/));
  const widths: number[] = [];
  for (const row of cells) {
    for (const [i, cell] of row.slice(0, -1).entries())
      widths[i] = Math.max(widths[i] ?? 0, cell.trim().length);
  }
  return cells.map((row) =>
    row.length < 2
      ? row[0]!
      : row.map((cell, i) => cell.trim().padEnd(Math.min(widths[i] ?? 0, 60) + 2)).join(''),
  );
}

/** The rows that have a control's label. Several tables or cards may be side by side. */
export function labelledRows(lines: readonly string[], isLong: boolean): RoadbookRow[] {
  const rows = lines.flatMap((line, at) => {
    const labels = [...line.matchAll(LABEL)];
    return labels.map((label, i) => {
      // Text before the first label belongs to that label.
      const [from, to] = [i ? label.index : 0, labels[i + 1]?.index];
      const partOf = (some: string) => some.slice(from, to).padStart(some.slice(0, to).length);
      const begin = label.index + label[0].length;
      const nameFrom = label.index + label[0].trimEnd().length;
      const row = partOf(line.slice(0, label.index) + ' '.repeat(label[0].length) + line.slice(begin));
      return {
        ...rowOf(row, lines.slice(at + 1, at + 1 + LINES_OF_ROW), partOf, isLong),
        label: label[1] ? `C${Number(label[1])}` : label[0].replace(/[\s:–—-]+$/, ''),
        rank: label[1] ? Number(label[1]) : label[2] ? 0 : Infinity,
        at,
        isStart: label[2] !== undefined,
        place: { from: nameFrom, to: nameFrom + row.slice(nameFrom).search(/\d/), partOf },
      };
    });
  });
  return withFinish(withWholeNames(rows, lines));
}

/** "Start/Finish" below a control is the finish. */
const withFinish = (rows: readonly RoadbookRow[]): RoadbookRow[] =>
  rows.map((row, i) =>
    row.isStart && FINISH_NAME.test(row.label || row.name) && rows.slice(0, i).some(({ isStart }) => !isStart)
      ? { ...row, isStart: false, rank: row.rank || Infinity }
      : row,
  );

/** A row may have several lines: a long name pushes its figures into the next line, and cards have many lines. */
const LINES_OF_ROW = 12;

/** "Fermeture : 11h13", below the opening. */
const CLOSES =
  /^\s*(?:ferme(?:ture)?|clos(?:es|ing)|schlie(?:ß|ss)t|schluss|chiu(?:de|sura)|cierr[ae]|latest)(?!\p{L})/iu;

function rowOf(
  line: string,
  next: readonly string[],
  partOf: (line: string) => string,
  isLong: boolean,
): RowValues & { name: string } {
  let text = line;
  const values = valuesOf(line, isLong);
  for (const whole of next) {
    const more = partOf(whole);
    const isDone =
      values.times.length > 0 && !/^(?:[\d\s:.,h]|[ap]\.?m?\b)+$/i.test(more) && !CLOSES.test(more);
    if (isDone || whole.search(LABEL) >= 0) break;
    const { numbers, times } = valuesOf(more, isLong);
    values.numbers.push(...numbers);
    values.times.push(...times);
    text = `${text.trimEnd()}${/-$/.test(text.trimEnd()) ? '' : ' '}${more.trim()}`;
  }
  return { ...values, name: nameIn(text) };
}

/** The closing time below the opening, in the same cell. */
const LONE_TIME = /^\s*\d?\d[:h.]\d\d\s*$/i;

/** All rows with a distance and a time, for a table that only names places. */
export const placeRows = (lines: readonly string[], isLong: boolean): RoadbookRow[] =>
  withFinish(
    withWholeNames(
      lines
        .map((line, at) => {
          const below = lines.slice(at + 1, at + 2).filter((next) => LONE_TIME.test(next));
          const place = { from: 0, to: line.search(/\d/), partOf: String };
          const isStart = START_LINE.test(line);
          return { ...rowOf(line, below, String, isLong), label: '', rank: at + 1, at, isStart, place };
        })
        .filter(({ numbers, times }) => numbers.length && times.length),
      lines,
    ),
  );
