import type { RowValue } from './roadbookValues.ts';

/** One figure of each row, or none where the row lacks it. */
export interface Column {
  values: readonly (RowValue | undefined)[];
  /** They stand under each other. */
  isInPlace: boolean;
}

/** Text with room around it. */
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
 * What may be the columns of a table: figures that stand under each other, and those that are the same from the left or
 * from the right, since pasted text loses its places. Names and notes hold figures, too, which move the others.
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
    // Figures out of several lines may stand in the same place.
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

/** Where the figures of all rows stand, as far as they overlap. */
function placesOf(values: readonly RowValue[]): [from: number, to: number][] {
  const places: [from: number, to: number][] = [];
  for (const { from, to } of values.toSorted((a, b) => a.from - b.from)) {
    const last = places.at(-1);
    if (last && from < last[1]) last[1] = Math.max(last[1], to);
    else places.push([from, to]);
  }
  return places;
}
