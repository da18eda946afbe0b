import { base64ToBytes } from '../../base/bytes.ts';
import { twoDigits } from '../../base/figures.ts';
import { type Form, preference } from '../../phone/preferences.ts';
import { readRegion } from './connector.ts';
import { existing, type MemoryRegion, readMemoryMap } from './memoryMap.ts';
import { onOpenLink } from './watchJobs.ts';

/** Some watches store the orbits of GLONASS satellites as well as those of GPS. */

export type GlonassStatus =
  { supported: false } | { supported: true; valid?: false } | { supported: true; valid: true; date: string };

const trueOrFalse: Form<boolean> = { read: (value) => value === 'true', write: String };
export const gpsOnly = preference('ephemeris.gpsOnly', trueOrFalse, false);

/** Bytes. The header holds the date of all the data. */
export const HEADER_SIZE = 16;

export const glonassRegion = async () => existing((await readMemoryMap()).GlonassSGEE);

/** The date of the data in the watch. Null when the region is empty or holds no date. */
export async function readStoredDate({ base }: MemoryRegion): Promise<string | null> {
  const header = base64ToBytes(await readRegion(base, HEADER_SIZE));
  const view = new DataView(header.buffer);
  const [year, month, day] = [view.getUint16(10), view.getUint8(12), view.getUint8(13)];
  const isDate = year >= 2000 && year <= 2100 && month >= 1 && month <= 12 && day >= 1 && day <= 31;
  return isDate ? `${year}-${twoDigits(month)}-${twoDigits(day)}` : null;
}

/** Runs inside a job, and opens the link when needed. */
export const getGlonassStatus = (): Promise<GlonassStatus> =>
  onOpenLink(readGlonassStatus).catch(() => ({ supported: false }));

/** Needs an open link. */
async function readGlonassStatus(): Promise<GlonassStatus> {
  const region = await glonassRegion();
  if (!region) return { supported: false };
  try {
    const date = await readStoredDate(region);
    return date ? { supported: true, valid: true, date } : { supported: true, valid: false };
  } catch {
    return { supported: true };
  }
}
