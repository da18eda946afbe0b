/** A text in the two languages of the app. */
export type Both<T> = readonly [english: T, french: T];

type Entry = Both<string> | Both<readonly string[]> | ((...values: never[]) => Both<string>);

/** What a screen gets of an entry: a text, a list of texts, or a function that makes a text. */
type Chosen<E> = E extends (...values: infer Values) => unknown
  ? (...values: Values) => string
  : E extends Both<string>
    ? string
    : readonly string[];

export type TextsOf<Table> = { readonly [Key in keyof Table]: Chosen<Table[Key]> };

/** The texts of one area: English first, French beside it. */
export const defineTexts = <Table extends Record<string, Entry>>(table: Table): Table => table;

export function chooseTexts<Table extends Record<string, Entry>>(table: Table, language: 0 | 1) {
  const choose = (entry: Entry) =>
    typeof entry === 'function'
      ? (...values: unknown[]) => entry(...(values as never[]))[language]
      : entry[language];
  return Object.fromEntries(
    Object.entries(table).map(([key, entry]) => [key, choose(entry)]),
  ) as TextsOf<Table>;
}

/** The plural ending of both languages: none for exactly one. */
export const s = (count: number) => (count === 1 ? '' : 's');

export const activities = (count: number): Both<string> => [
  count === 1 ? '1 activity' : `${count} activities`,
  `${count} activité${s(count)}`,
];
