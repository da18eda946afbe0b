import { either, isFrench } from './language.ts';

/** Writes durations, distances, paces and numbers as text, and reads numbers that people typed. */

/** Rounds halves up, below zero too. */
export const wholeNumber = (value: number): number => Math.floor(value + 0.5);

/** Rounds to this many decimals, halves up. */
export const roundTo = (value: number, decimals: number): number =>
  wholeNumber(value * 10 ** decimals) / 10 ** decimals;

/** The rounded number as text, for files and fields: 6.35 is "6.4", where `toFixed` alone writes "6.3". */
export const fixed = (value: number, decimals: number): string => roundTo(value, decimals).toFixed(decimals);

/** The nearest value between two bounds. */
export const clamp = (value: number, low: number, high: number): number =>
  Math.min(high, Math.max(low, value));

/** Wraps a value into the range from 0 up to `round`: for 360, -1 becomes 359. */
export const wrapped = (value: number, round: number): number => ((value % round) + round) % round;

/** A number as the reader writes it: "12,345.6" in English, "12 345,6" in French. */
export function written(value: number, decimals = 0): string {
  const [thousands, mark] = isFrench ? ['\u202f', ','] : [',', '.'];
  const [whole = '', fraction] = fixed(value, decimals).split('.');
  const text = whole.replace(/\B(?=(\d{3})+$)/g, thousands);
  return fraction ? text + mark + fraction : text;
}

/** With as many decimals as the number has, up to `most`: "1,204.3", "200". */
export function plainNumber(value: number, most = 2): string {
  const [, fraction = ''] = String(roundTo(value, most)).split('.');
  return written(value, fraction.length);
}

/** "20%", and "20 %" in French; with as many decimals as the number has, up to `most`. */
export const percentText = (percent: number, most = 0): string => withUnit(plainNumber(percent, most), '%');

/** "72 kg"; in English, a percent sign follows its number without a space. */
export const withUnit = (number: string, unit: string | undefined): string =>
  [number, unit].filter(Boolean).join(unit === '%' ? either('', '\u00a0') : ' ');

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** "5:09", and "1:05:09" from one hour on. */
export function fmtClock(seconds: number): string {
  const total = wholeNumber(seconds);
  const hours = Math.floor(total / 3600);
  const rest = `${Math.floor((total % 3600) / 60)}:${twoDigits(total % 60)}`;
  return hours > 0 ? `${hours}:${rest.padStart(5, '0')}` : rest;
}

/** "05:09", and "1:05:09" from one hour on. Counts only whole seconds that have passed. */
export const runningClock = (seconds: number): string =>
  seconds >= 0 ? fmtClock(Math.floor(seconds)).padStart(5, '0') : '--:--';

/** "45 min", "1h 5m" or "2h", and "1 h 05" or "2 h" in French. Counts only whole minutes that have passed. */
export function hoursAndMinutes(seconds: number): string {
  // For a computer, 16.4 hours are a hair less than 984 minutes.
  const total = Math.floor(wholeNumber(seconds) / 60);
  const [hours, minutes] = [Math.floor(total / 60), total % 60];
  if (!hours) return `${minutes}\u00a0min`;
  const rest = minutes && either(`${minutes}m`, twoDigits(minutes));
  return [either(`${hours}h`, `${hours}\u00a0h`), rest].filter(Boolean).join('\u00a0');
}

/** "350 KB", "4.2 MB" or "12 GB" */
export function sizeText(bytes: number): string {
  const megabytes = bytes / 1_000_000;
  if (megabytes < 1) return `${written(bytes / 1000)} ${either('KB', 'ko')}`;
  if (megabytes >= 10_000) return `${written(megabytes / 1000)} ${either('GB', 'Go')}`;
  return `${written(megabytes, megabytes < 10 ? 1 : 0)} ${either('MB', 'Mo')}`;
}

/** "12.3 km" */
export const kilometres = (metres: number, decimals = 1): string =>
  `${written(metres / 1000, decimals)}\u00a0km`;

/** A pace such as "5:09", for a unit of this many metres. Null at a standstill. */
export function paceText(speedMps: number | null | undefined, metresPerUnit: number): string | null {
  return speedMps && speedMps > 0.2 ? fmtClock(metresPerUnit / speedMps) : null;
}

/** Steps of both feet, or turns of the pedals. */
export const cadenceUnit = (isOnFoot: boolean | undefined): string =>
  isOnFoot ? either('spm', 'ppm') : either('rpm', 'tr/min');

/** Knots in a metre per second. */
export const KNOTS = 1.94384;

/** A number as the reader would type it: "72,5" in French. */
export const asTyped = (value: number | string): string => String(value).replace('.', either('.', ','));

/**
 * The number at the start of a text. NaN if there is none, or if it is too large to represent. A single comma is a
 * decimal mark.
 */
export function typedNumber(text: string): number {
  const plain = text.replace(/(\d)\s(?=\d{3}\b)/g, '$1');
  const hasDecimalComma = plain.split(',').length === 2 && !plain.includes('.');
  const number = Number.parseFloat(hasDecimalComma ? plain.replace(',', '.') : plain);
  return Number.isFinite(number) ? number : Number.NaN;
}

/**
 * "12,500", "12.500" and "12 500" without the mark, for amounts that often run into thousands and never have three
 * decimals.
 */
export const ungrouped = (text: string): string => text.replace(/(\d)[\s.,](?=\d{3}\b)/g, '$1');

const [HOUR, MINUTE] = [3600, 60];

const UNITS: readonly [words: RegExp, seconds: number][] = [
  [/^(h|hrs?|hours?|heures?)$/, HOUR],
  [/^(m|mn|mins?|minutes?|['’′])$/, MINUTE],
  [/^(s|secs?|seconds?|secondes?|["”″]|''|’’)$/, 1],
];

/**
 * Reads a duration as people type it: "2h30", "1 h 05", "30s", "4'30"", or only a number, which is then in `unit`
 * seconds. In "4:30", the first figure is in the field's unit, or in minutes if that unit is seconds. Anything else is
 * NaN, so that nobody gets half of what they typed.
 */
function typedDuration(text: string, unit: number): number {
  const plain = text
    .trim()
    .toLowerCase()
    .replace(/(\d)\s(?=\d{3}\b)/g, '$1')
    .replace(/^(\d+):(\d\d?):(\d\d?)$/, '$1h$2m$3s')
    .replace(/^(\d+):(\d?\d?)$/, unit === HOUR ? '$1h$2' : '$1m$2');
  const parts = [...plain.matchAll(/(\d+(?:[.,]\d+)?)\s*([^\d\s.,]*)\s*/g)];
  if (!parts.length || parts.map(([part]) => part).join('') !== plain) return Number.NaN;
  let total = 0;
  let before = Number.POSITIVE_INFINITY;
  // A number without a unit is minutes after hours, and seconds after minutes.
  let alone = unit;
  for (const [, amount = '', word] of parts) {
    const size = word ? UNITS.find(([words]) => words.test(word))?.[1] : alone;
    const value = Number(amount.replace(',', '.'));
    if (!size || size < 1 || size >= before || value * size >= before) return Number.NaN;
    total += value * (size / unit);
    before = size;
    alone = word ? size / 60 : 0;
  }
  return total;
}

/** Hours: "7:30" and "7h30" are 7.5, "45 min" is 0.75. */
export const typedHours = (text: string): number => typedDuration(text, HOUR);

/** Minutes, for a pace too: "4:30" is 4.5, "2h30" is 150. */
export const typedMinutes = (text: string): number => typedDuration(text, MINUTE);

/** Seconds: "1:30" and "1m30" are 90. */
export const typedSeconds = (text: string): number => typedDuration(text, 1);

/** For fields that aren't durations: "4:30" isn't 4 there, and "2h30" isn't 2. */
export const typedPlainly = (text: string): number =>
  /[:'’′]|\d\s*[a-z]+\s*\d/i.test(text) ? Number.NaN : typedNumber(text);
