import { viewOf } from '../../../base/bytes.ts';
import { roundTo, wholeNumber } from '../../../base/figures.ts';
import { anotherBryton, readFile, writeFile } from './brytonUsb.ts';

/** The rider's profile on the Aero 60; weight in kg, height in cm. */
export interface BrytonProfile {
  /** 1 male, 0 female */
  gender: number;
  age: number;
  height: number;
  weight: number;
  maxHr: number;
  lthr: number;
  restHr: number;
  ftp: number;
  /** Maximal aerobic power, W */
  map: number;
}

export type ProfileChanges = Partial<BrytonProfile>;

const PATH = 'System/Profile.bin';
const EXPECT_SIZE = 6695;

interface Field {
  type: 'Uint8' | 'Uint16' | 'Float32';
  /** The device keeps some values twice. */
  offsets: readonly [number, number?];
  min: number;
  max: number;
}

const FIELDS: Record<keyof BrytonProfile, Field> = {
  gender: { type: 'Uint8', offsets: [2320], min: 0, max: 1 },
  age: { type: 'Uint8', offsets: [2321], min: 5, max: 120 },
  height: { type: 'Float32', offsets: [2322], min: 80, max: 250 },
  weight: { type: 'Float32', offsets: [2330], min: 20, max: 250 },
  maxHr: { type: 'Uint16', offsets: [2338, 3259], min: 100, max: 240 },
  lthr: { type: 'Uint16', offsets: [2340, 3289], min: 80, max: 230 },
  restHr: { type: 'Uint16', offsets: [2342], min: 30, max: 120 },
  ftp: { type: 'Uint16', offsets: [3349], min: 30, max: 600 },
  map: { type: 'Uint16', offsets: [3319], min: 40, max: 800 },
};

export function readBrytonProfile(bytes: Uint8Array): BrytonProfile {
  const view = viewOf(bytes);
  const read = ({ type, offsets: [at] }: Field) => {
    const value = view[`get${type}`](at, true);
    return type === 'Float32' ? roundTo(value, 1) : value;
  };
  const entries = Object.entries(FIELDS).map(([name, field]) => [name, read(field)]);
  return Object.fromEntries(entries) as BrytonProfile;
}

/** Returns the file with the changes in it. Every other byte stays as it was. */
export function writeBrytonProfile(bytes: Uint8Array, changes: ProfileChanges): Uint8Array {
  if (bytes.length !== EXPECT_SIZE) {
    throw new Error(`Profile.bin is ${bytes.length} B, expected ${EXPECT_SIZE}`);
  }
  const next = Uint8Array.from(bytes);
  const view = new DataView(next.buffer);
  for (const [name, value] of Object.entries(changes)) {
    if (!Object.hasOwn(FIELDS, name)) throw new Error(`unknown profile field ${name}`);
    const { type, offsets, min, max } = FIELDS[name as keyof BrytonProfile];
    const stored = type === 'Float32' ? value : wholeNumber(value);
    // Written this way so that NaN is refused too.
    if (!(value >= min && stored <= max)) throw new Error(`${name}=${value} out of [${min},${max}]`);
    for (const at of offsets) view[`set${type}`](at!, stored, true);
  }
  return next;
}

export const readProfile = async (): Promise<BrytonProfile> => readBrytonProfile(await readFile(PATH));

/** Writes nothing unless the device still has the `shown` profile. */
export async function writeProfile(changes: ProfileChanges, shown?: BrytonProfile): Promise<void> {
  const held = await readFile(PATH);
  if (shown && JSON.stringify(readBrytonProfile(held)) !== JSON.stringify(shown)) throw anotherBryton();
  await writeFile(PATH, writeBrytonProfile(held, changes));
}
