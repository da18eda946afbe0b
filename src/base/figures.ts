/** Durations, distances, paces and numbers as text, and numbers out of typed text. */

/** Halves upward, also below zero. */
export const wholeNumber = (value: number): number => Math.floor(value + 0.5);

/** To so many decimals, halves upward. */
export const roundTo = (value: number, decimals: number): number =>
  wholeNumber(value * 10 ** decimals) / 10 ** decimals;

/** The same as text: 6.35 is "6.4", where `toFixed` alone writes "6.3". */
export const fixed = (value: number, decimals: number): string => roundTo(value, decimals).toFixed(decimals);

/** "12,345.6": English grouping, whatever the device's language. */
export function grouped(value: number, decimals = 0): string {
  const [whole = '', fraction] = value.toFixed(decimals).split('.');
  const text = whole.replace(/\B(?=(\d{3})+$)/g, ',');
  return fraction ? `${text}.${fraction}` : text;
}

export const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** "5:09", and "1:05:09" from one hour on. */
export function fmtClock(seconds: number): string {
  const total = wholeNumber(seconds);
  const hours = Math.floor(total / 3600);
  const rest = `${Math.floor((total % 3600) / 60)}:${twoDigits(total % 60)}`;
  return hours > 0 ? `${hours}:${rest.padStart(5, '0')}` : rest;
}

/** "05:09", and "1:05:09" from one hour on; whole seconds that have passed. */
export const runningClock = (seconds: number): string =>
  seconds >= 0 ? fmtClock(Math.floor(seconds)).padStart(5, '0') : '--:--';

/** "45m" or "1h 5m", of whole minutes that have passed. */
export function hoursAndMinutes(seconds: number): string {
  const minutes = Math.floor(seconds / 60);
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

/** "45m" or "1h 05m", rounded. */
export function roundedHours(seconds: number): string {
  const minutes = Math.round(seconds / 60);
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${twoDigits(minutes % 60)}m`;
}

/** "12.3 km" */
export const kilometres = (metres: number, decimals = 1): string => `${(metres / 1000).toFixed(decimals)} km`;

/** "5:09" for the distance that a pace is told for; none for a standstill. */
export function paceText(speedMps: number | null | undefined, metresPerUnit: number): string | null {
  return speedMps && speedMps > 0.2 ? fmtClock(metresPerUnit / speedMps) : null;
}

/** The number that a text begins with; a single comma is its decimal mark. */
export function typedNumber(text: string): number {
  const hasDecimalComma = text.split(',').length === 2 && !text.includes('.');
  return Number.parseFloat(hasDecimalComma ? text.replace(',', '.') : text);
}
