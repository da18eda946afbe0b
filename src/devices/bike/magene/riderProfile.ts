/*
 * Reads the rider's profile with one command and writes it back with another. The write carries
 * all the fields at once, so a change first reads the current profile and lays the new values over
 * it.
 */
import { le16, u16 } from '../../../base/bytes.ts';
import { wholeNumber } from '../../../base/figures.ts';
import { command } from './transport.ts';

/** The rider's profile on the C406; weights in kg, height in cm. */
export interface MageneProfile {
  /** 1 male */
  sex: number;
  age: number;
  height: number;
  maxHr: number;
  lthr: number;
  ftp: number;
  bikeWeight: number;
  weight: number;
}

const USUAL_BIKE_KG = 10;

export async function readProfile(): Promise<MageneProfile | null> {
  const reply = await command([0x40, 0x40], [0x40, 0x40]);
  if (!reply || reply.length < 14) return null;
  // Five single bytes start at offset 3, then come three 16-bit numbers. Weights are in hundredths
  // of a kilogram, so 7550 becomes 75.5.
  const [sex = 0, age = 0, height = 0, maxHr = 0, lthr = 0] = reply.subarray(3);
  return {
    sex,
    age,
    height,
    maxHr,
    lthr,
    ftp: u16(reply, 8),
    bikeWeight: u16(reply, 10) / 100,
    weight: u16(reply, 12) / 100,
  };
}

/** Changes the given fields and returns the whole profile, or null if the device doesn't answer. */
export async function setProfile(
  changes: { [Field in keyof MageneProfile]?: number | null },
): Promise<MageneProfile | null> {
  const current = await readProfile();
  if (!current) return null;
  // Left in, a null or undefined value would overwrite the current one in the spread below.
  const given = Object.entries(changes).filter(([, value]) => value !== null && value !== undefined);
  const next: MageneProfile = { ...current, ...Object.fromEntries(given) };
  const { sex, age, height, maxHr, lthr, ftp, weight } = next;
  const bikeWeight = next.bikeWeight > 0 ? next.bikeWeight : USUAL_BIKE_KG;
  const reply = await command(
    [
      ...[0x40, 0x41],
      ...[sex, age, height, maxHr, lthr].map((value) => value & 255),
      ...[ftp, wholeNumber(bikeWeight * 100), wholeNumber(weight * 100)].flatMap(le16),
    ],
    [0x40, 0x41],
  );
  // These are the merged values, not a second reading from the device.
  return reply && next;
}
