import { unbroken } from './language.ts';

/** A text in the two languages of the app. */
export type Both<T> = readonly [english: T, french: T];

type Entry = Both<string> | Both<readonly string[]> | ((...values: never[]) => Both<string>);

/** What an entry is for a screen: a text, a list of texts, or a function that makes a text. */
type Chosen<E> = E extends (...values: infer Values) => unknown
  ? (...values: Values) => string
  : E extends Both<string>
    ? string
    : readonly string[];

export type TextsOf<Table> = { readonly [Key in keyof Table]: Chosen<Table[Key]> };

/** The texts of one area, each in English and then in French. */
export const defineTexts = <Table extends Record<string, Entry>>(table: Table): Table => table;

export function chooseTexts<Table extends Record<string, Entry>>(table: Table, language: 0 | 1) {
  const shown = (text: string) => (language ? unbroken(text) : text);
  const choose = (entry: Entry) => {
    if (typeof entry === 'function') {
      return (...values: unknown[]) => shown(entry(...(values as never[]))[language]);
    }
    const chosen = entry[language];
    return typeof chosen === 'string' ? shown(chosen) : chosen.map(shown);
  };
  return Object.fromEntries(
    Object.entries(table).map(([key, entry]) => [key, choose(entry)]),
  ) as TextsOf<Table>;
}
