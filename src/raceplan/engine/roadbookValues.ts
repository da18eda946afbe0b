/** The figures in a row of a roadbook: distances, times of day, and any others. */
export interface RowValues {
  numbers: RowValue[];
  /** In minutes after midnight. More than a day is an allowed duration. */
  times: RowValue[];
}

export interface RowValue {
  amount: number;
  /** Its position in the line. */
  from: number;
  to: number;
}

/** "9:19", "9h19", "13h", "1:05 PM", "2:36p", "7 am". */
const TIME =
  /(?<![\p{L}\d.,:])(\d{1,3})(?:(?::| ?h ?)([0-5]\d)(?::[0-5]\d)?(?!\d)| ?h(?![\p{L}\d/])|(?= ?[ap]\.?m\b))(?:(?: (?=[ap]\.?m))?([ap])(?:\.?m)?\b)?/giu;
/** "9.19", if nothing else in the row is a time. */
const DOTTED_TIME = /(?<![\p{L}\d.,:])([01]?\d|2[0-4])\.([0-5]\d)(?![\d.,])/gu;

/**
 * Thousands are separated by a comma, a point, an apostrophe or a blank. A plain blank may also separate two figures.
 */
const THOUSANDS = String.raw`[1-9](?:[.,'’\u00a0\u2009\u202f]\d{3})+(?:[.,]\d\d?)?`;
const PARTED_THOUSANDS = String.raw`[1-9] \d{3}(?:[.,]\d\d?)?`;
const numberForm = (...forms: string[]) =>
  new RegExp(
    String.raw`(?<![\p{L}\d.,:/])(?:${[...forms, String.raw`\d{1,4}(?:[.,]\d+)?`].join('|')})(?![\d:/]|[.,]\d|\.\s)`,
    'gu',
  );
const NUMBER = numberForm(THOUSANDS);
const LONG_NUMBER = numberForm(THOUSANDS, PARTED_THOUSANDS);

/** With `isLong`, "1 046,1" is one distance. */
export function valuesOf(line: string, isLong: boolean): RowValues {
  const times = [...line.matchAll(TIME)].map((match) => valueAt(match, minutesOf(match)));
  const rest = times.reduce(
    (text, { from, to }) => text.slice(0, from) + '\0'.repeat(to - from) + text.slice(to),
    // A département: "SENS (89)".
    line.replace(/\(\d+\)/g, (text) => '\0'.repeat(text.length)),
  );
  const numbers = [...rest.matchAll(isLong ? LONG_NUMBER : NUMBER)].map((match) =>
    valueAt(match, amountOf(match[0])),
  );
  const dotted = times.length
    ? []
    : [...line.matchAll(DOTTED_TIME)].map((match) => valueAt(match, minutesOf(match)));
  return { numbers: withoutNames(numbers, line), times: [...times, ...dotted] };
}

/** "MARMANDE 47", "D 112" and "2 cafés" aren't distances if another figure has its own cell. */
function withoutNames(numbers: RowValue[], line: string): RowValue[] {
  const isAmongWords = ({ amount, from, to }: RowValue) =>
    Number.isInteger(amount) &&
    (/\p{L}(?<!km|mi) $/iu.test(line.slice(0, from)) || /^ (?!km|mi)\p{L}/iu.test(line.slice(to)));
  const others = numbers.filter((number) => !isAmongWords(number));
  const isCell = ({ from, to }: RowValue) =>
    /(?:^|\s\s)$/.test(line.slice(0, from)) && /^(?:\s\s|$)/.test(line.slice(to));
  return others.some(isCell) ? others : numbers;
}

/** The minutes of a text that is nothing but a time, in any form that roadbooks use. Null for any other text. */
export function typedTime(text: string): number | null {
  const line = text.trim();
  const time = valuesOf(line, false).times.find(({ from, to }) => from === 0 && to === line.length);
  return time?.amount ?? null;
}

/** Where the first time in a line begins, or the end of the line. */
export const firstTimeIn = (line: string): number => {
  const at = line.search(TIME);
  return at < 0 ? line.length : at;
};

const valueAt = ({ 0: text, index }: RegExpExecArray, amount: number): RowValue => ({
  amount,
  from: index,
  to: index + text.length,
});

function minutesOf([, hour, minute, half]: RegExpExecArray): number {
  const isAfternoon = half?.toLowerCase() === 'p';
  const hours = half ? (Number(hour) % 12) + (isAfternoon ? 12 : 0) : Number(hour);
  return hours * 60 + Number(minute ?? 0);
}

function amountOf(text: string): number {
  const whole = /^[1-9](?:[^\d]\d{3})+/.exec(text)?.[0] ?? /^\d+/.exec(text)![0];
  return Number(`${whole.replace(/\D/g, '')}.${text.slice(whole.length + 1) || 0}`);
}
