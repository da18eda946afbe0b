import type { RowValue } from './roadbookValues.ts';

/** One figure of each row, or none where the row lacks it. */
export type Column = readonly (RowValue | undefined)[];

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
  for (const column of [...columnsInPlace(rows), ...counted.filter(isFilled)]) {
    const key = column.map((value) => value?.from ?? '').join();
    if (!columns.has(key)) columns.set(key, column);
  }
  return [...columns.values()];
}

/** Those that stand under each other. */
export const columnsInPlace = (rows: Rows): Column[] =>
  placesOf(rows.flat()).flatMap(([from, to]) => {
    const cells = rows.map((values) => values.filter((value) => value.from >= from && value.to <= to));
    const column = cells.map(([value]) => value);
    return cells.every(({ length }) => length < 2) && isFilled(column) ? [column] : [];
  });

const isFilled = (column: Column): boolean => column.filter((value) => value).length * 3 >= column.length * 2;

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
