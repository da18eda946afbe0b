const isDigit = (code: number) => code >= 48 && code <= 57;

/** The most characters that a number may have. The rest is ignored. */
const LONGEST = 40;

/**
 * Reads the decimal number that begins at `from`, as `parseFloat` does, but without copying the text. Up to 15 digits,
 * both parts of the quotient are exact, so the result is the nearest double too.
 */
export function decimalAt(text: string, from: number): number {
  const negative = text.charCodeAt(from) === 45;
  let at = negative ? from + 1 : from;
  let digits = 0;
  let count = 0;
  let divisor = 1;
  let code = text.charCodeAt(at);
  for (; isDigit(code); code = text.charCodeAt(++at), count++) digits = digits * 10 + code - 48;
  if (code === 46) {
    code = text.charCodeAt(++at);
    for (; isDigit(code); code = text.charCodeAt(++at), count++) {
      digits = digits * 10 + code - 48;
      divisor *= 10;
    }
  }
  const isPlain = code === 60 || code === 34 || code === 39;
  if (!isPlain || !count || count > 15) {
    const value = Number.parseFloat(text.slice(from, from + LONGEST));
    return Number.isFinite(value) ? value : Number.NaN;
  }
  return negative ? -digits / divisor : digits / divisor;
}

/** NaN if the text isn't ISO 8601: "01/05/2024" is the fifth of January to some and the first of May to others. */
export const isoInstant = (text: string): number =>
  /^\d{4}-\d\d/.test(text) ? Date.parse(text) : Number.NaN;

/**
 * Returns a function that reads ISO times as milliseconds; NaN for anything else. Most times in a file are on one day
 * and in one format. They are read without the engine's own parser, which takes longer than everything else about a
 * point.
 */
export function instantReader(text: string): (from: number, to: number) => number {
  let day = '';
  let dayMs = Number.NaN;
  const digits = (at: number, count: number): number => {
    let value = 0;
    for (let i = at; i < at + count; i++) {
      const code = text.charCodeAt(i);
      if (!isDigit(code)) return Number.NaN;
      value = value * 10 + code - 48;
    }
    return value;
  };
  return (from, to) => {
    const hasMs = to - from === 24;
    if ((hasMs || to - from === 20) && text.charCodeAt(to - 1) === 90) {
      if (!day || !text.startsWith(day, from)) {
        day = text.slice(from, from + 11);
        dayMs = Date.parse(`${day}00:00Z`);
      }
      const hours = digits(from + 11, 2);
      const minutes = digits(from + 14, 2);
      const seconds = digits(from + 17, 2);
      const ms = hasMs ? digits(from + 20, 3) : 0;
      const time = dayMs + hours * 3_600_000 + minutes * 60_000 + seconds * 1000 + ms;
      if (hours < 24 && minutes < 60 && seconds < 60 && !Number.isNaN(time)) return time;
    }
    return isoInstant(text.slice(from, to).trim());
  };
}
