import type { RowValue } from './roadbookValues.ts';

/** One figure from each row; undefined where a row lacks it. */
export interface Column {
  values: readonly (RowValue | undefined)[];
  /** The figures are aligned under each other. */
  isInPlace: boolean;
}

/** A piece of text with wide gaps around it. */
export interface Cell {
  text: string;
  from: number;
  to: number;
}

export const cellsOf = (line: string): Cell[] =>
  [...line.matchAll(/\S+(?: \S+)*/g)].map(({ 0: text, index }) => ({
    text,
    from: index,
    to: index + text.length,
  }));

type Rows = readonly (readonly RowValue[])[];

/**
 * The possible columns of a table. Figures form one if they are aligned. Because pasted text loses
 * its alignment, figures with the same number from the left or from the right form one, too: figures
 * in names and notes shift the count.
 */
export function columnsOf(rows: Rows): Column[] {
  const most = Math.max(0, ...rows.map((values) => values.length));
  const counted = Array.from({ length: most }, (_, i) => [
    rows.map((values) => values[i]),
    rows.map((values) => values.at(-1 - i)),
  ]).flat();
  const columns = new Map<string, Column>();
  for (const column of [
    ...columnsInPlace(rows),
    ...counted.filter(isFilled).map((values) => ({ values, isInPlace: false })),
  ]) {
    // Figures from different lines may have the same position.
    const key = column.values.map((value) => value && `${value.from}=${value.amount}`).join();
    if (!columns.has(key)) columns.set(key, column);
  }
  return [...columns.values()];
}

export const columnsInPlace = (rows: Rows): Column[] =>
  placesOf(rows.flat()).flatMap(([from, to]) => {
    const cells = rows.map((row) => row.filter((value) => value.from >= from && value.to <= to));
    const values = cells.map(([value]) => value);
    return cells.every(({ length }) => length < 2) && isFilled(values) ? [{ values, isInPlace: true }] : [];
  });

const isFilled = (values: Column['values']): boolean =>
  values.filter((value) => value).length * 3 >= values.length * 2;

/** The positions of the figures in all rows, with overlapping ones joined. */
function placesOf(values: readonly RowValue[]): [from: number, to: number][] {
  const places: [from: number, to: number][] = [];
  for (const { from, to } of values.toSorted((a, b) => a.from - b.from)) {
    const last = places.at(-1);
    if (last && from < last[1]) last[1] = Math.max(last[1], to);
    else places.push([from, to]);
  }
  return places;
}
