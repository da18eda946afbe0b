/** Reads the answers of outside services, which may contain anything. */
export type Answer = Record<string, unknown>;

export const isRecord = (value: unknown): value is Answer =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

export const asRecord = (value: unknown): Answer => (isRecord(value) ? value : {});

/** Empty if the text isn't a record. */
export function recordIn(text: string): Answer {
  try {
    return asRecord(JSON.parse(text));
  } catch {
    return {};
  }
}

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const records = (value: unknown): Answer[] => (Array.isArray(value) ? value.filter(isRecord) : []);

/** Some services sometimes wrap a single record in a list. */
export const firstRecord = (value: unknown): Answer => asRecord(Array.isArray(value) ? value[0] : value);

/** The value as a number; 0 if it isn't one. */
export function numberOr0(value: unknown): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}

/** The first value that is neither missing nor "", as text. */
export const firstText = (...values: unknown[]): string =>
  String(values.find((value) => value !== null && value !== undefined && value !== '') ?? '');

export const withoutMarkup = (text: string): string =>
  text
    .replace(/<(style|script)[\s\S]*?<\/\1>|<[^>]*>/gi, ' ')
    .replace(/\s+/g, ' ')
    .trim();

/** A network's sign-in page answers every request, even with a success status. Not for services that answer in XML. */
export const isPage = (text: string): boolean => /^\s*</.test(text);

const LONGEST_SHOWN = 300;

/** The answer's text for an error message, short and without markup; "" if it can't be read. */
export async function answerText(response: { text(): Promise<string> }): Promise<string> {
  const text = await response.text().catch(() => '');
  // Many services report a failure with a whole HTML page.
  const plain = isPage(text) ? withoutMarkup(text) : text;
  const words = plain.replace(/\s+/g, ' ').trim();
  return words.length > LONGEST_SHOWN ? `${words.slice(0, LONGEST_SHOWN)}…` : words;
}
