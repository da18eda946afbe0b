import { written } from './figures.ts';
import type { Place } from './geodesy.ts';
import { either } from './language.ts';

/** Coordinates as people type, copy and read them: "45,87", "33.9 S", 45°52'20"N. */

const LETTERS = {
  latitude: { N: 1, S: -1 },
  // "O" as in "ouest".
  longitude: { E: 1, W: -1, O: -1 },
} as const;

export type Axis = keyof typeof LETTERS;

/** Degrees; NaN for a text that says anything else. */
export function typedDegrees(text: string, axis: Axis): number {
  const plain = text.trim().toUpperCase().replace(/[−–]/g, '-');
  const [, before = '', figures = '', after = ''] = /^([A-Z]?)([^A-Z]*)([A-Z]?)$/.exec(plain) ?? [];
  const letters: Readonly<Record<string, number>> = LETTERS[axis];
  const side = before || after ? letters[before + after] : 1;
  const [, sign = '', rest = ''] = /^\s*([+-]?)\s*(.*)$/.exec(figures) ?? [];
  // Degrees, and perhaps minutes and seconds: only the last of them may have decimals.
  const parts = rest.split(/[°º'′’"″”\s]+/).filter(Boolean);
  const isRead = /^(\d+ ){0,2}\d+([.,]\d+)?$/.test(parts.join(' '));
  const isTwiceSigned = sign !== '' && before + after !== '';
  const [degrees = 0, minutes = 0, seconds = 0] = parts.map((part) => Number(part.replace(',', '.')));
  const total = degrees + minutes / 60 + seconds / 3600;
  if (!side || !isRead || isTwiceSigned || minutes >= 60 || seconds >= 60) return Number.NaN;
  return sign === '-' ? -total : side * total;
}

/** What separates two coordinates that were copied as one text. */
const BETWEEN = /(?<=\d\D*),\s+|;|(?<=\.\d+),(?=\s*-?\d+\.)|(?<=[NS])[\s,]+(?=[^NS]*[EWO]$)/i;

/** Null unless both can be read and exist on earth. The first field may hold both. */
export function typedPlace(latitudeText: string, longitudeText: string): Place | null {
  const both = longitudeText.trim() ? [latitudeText, longitudeText] : latitudeText.trim().split(BETWEEN);
  if (both.length !== 2) return null;
  const lat = typedDegrees(both[0]!, 'latitude');
  const lon = typedDegrees(both[1]!, 'longitude');
  return Math.abs(lat) <= 90 && Math.abs(lon) <= 180 ? { lat, lon } : null;
}

/** A place as people read it, to about ten metres. This text can also be typed in. */
export function writtenPlace({ lat, lon }: Place): string {
  const side = (degrees: number, letters: string) =>
    `${written(Math.abs(degrees), 4)}°\u00a0${letters.charAt(degrees < 0 ? 1 : 0)}`;
  return `${side(lat, 'NS')}, ${side(lon, either('EW', 'EO'))}`;
}
