/**
 * Passing texts of several megabytes to a worker takes long. Each is sent once, and later messages hold only its
 * number. Both sides keep the last few.
 */

const LONG = 100_000;
const KEPT = 3;

/** Where a long text belongs in the values. The text itself comes only the first time. */
export interface LongText {
  path: string[];
  number: number;
  text?: string;
}

/** Takes the long texts out of the values and the records in them. Lists pass unchanged. */
export function createTextSender() {
  const kept: { number: number; text: string }[] = [];
  let count = 0;
  const taken = (text: string, path: string[]): LongText => {
    const known = kept.find((other) => other.text === text);
    if (known) return { path, number: known.number };
    kept.push({ number: ++count, text });
    if (kept.length > KEPT) kept.shift();
    return { path, number: count, text };
  };
  return (values: unknown[]): { values: unknown[]; texts: LongText[] } => {
    const texts: LongText[] = [];
    const without = (value: unknown, path: string[]): unknown => {
      if (typeof value === 'string' && value.length >= LONG) {
        texts.push(taken(value, path));
        return null;
      }
      if (!isPlainRecord(value)) return value;
      const entries = Object.entries(value);
      const lighter = entries.map(([name, inner]) => [name, without(inner, [...path, name])] as const);
      return lighter.some(([, inner], i) => inner !== entries[i]![1]) ? Object.fromEntries(lighter) : value;
    };
    return { values: values.map((value, i) => without(value, [String(i)])), texts };
  };
}

const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;

/** Puts the long texts back where they belong. */
export function createTextReceiver() {
  const kept = new Map<number, string>();
  return (values: unknown[], texts: readonly LongText[]): void => {
    for (const { path, number, text } of texts) {
      if (text !== undefined) {
        kept.set(number, text);
        kept.delete(number - KEPT);
      }
      const name = path.at(-1)!;
      let record = values as unknown as Record<string, unknown>;
      for (const step of path.slice(0, -1)) record = record[step] as Record<string, unknown>;
      record[name] = kept.get(number);
    }
  };
}
