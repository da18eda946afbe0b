import { viewOf } from '../../base/bytes.ts';
import { seeded } from '../generator/random.ts';

/** The files that a new Aero 60 has, and what it reads from the files that it gets. */

/** The rider's values at their offsets, among bytes that only the device understands. */
export function profileFile(): Uint8Array {
  const random = seeded('profile');
  const bytes = Uint8Array.from({ length: 6695 }, () => random.whole(0, 255));
  const view = new DataView(bytes.buffer);
  bytes[2320] = 0;
  bytes[2321] = 38;
  view.setFloat32(2322, 172, true);
  view.setFloat32(2330, 66, true);
  for (const at of [2338, 3259]) view.setUint16(at, 185, true);
  for (const at of [2340, 3289]) view.setUint16(at, 162, true);
  view.setUint16(2342, 52, true);
  view.setUint16(3349, 225, true);
  view.setUint16(3319, 290, true);
  return bytes;
}

export interface RiderLimits {
  ftp: number;
  maxHr: number;
  /** Whether the device's two copies of each value agree. */
  isSound: boolean;
}

export function limitsOf(profile: Uint8Array): RiderLimits {
  const view = viewOf(profile);
  const at = (offset: number) => view.getUint16(offset, true);
  return { ftp: at(3349), maxHr: at(2338), isSound: at(2338) === at(3259) && at(2340) === at(3289) };
}

const LAYOUT_SIZES = [2, 3, 4, 5, 6, 8];

/** A screen with its fields. Smaller layouts show only the first ones. */
const screen = (page: number, type: number, isEnabled: number, fields: number[], more: string[] = []) => [
  `[Page${page}_Cycling]`,
  `type=${type}`,
  ...more,
  ...LAYOUT_SIZES.flatMap((size) => fields.slice(0, size).map((field, i) => `${size}-${i + 1}=${field}`)),
  `isEnabled=${isEnabled}`,
  '',
];

const riding = [2, 5, 8, 21, 24, 3, 18, 7];
const training = [29, 28, 21, 24, 31, 69, 80, 8];
const climbing = [18, 14, 16, 21, 2, 5, 7, 15];
const lapping = [51, 49, 46, 53, 61, 38, 60, 7];

/** Written with one byte for each character, and ended by zero bytes. */
export function gridFile(): Uint8Array {
  const text = [
    '; Écrans de données',
    '[Info]',
    'version = 3\r',
    '',
    ...screen(1, 4, 2, riding),
    ...screen(2, 6, 1, training),
    ...screen(3, 3, 0, climbing),
    ...screen(4, 4, 1, lapping, ['name=1012']),
    '[Page5_Cycling]',
    'type=2',
    'name=1014',
    '2-1=5',
    '2-2=2',
    'isEnabled=1',
    '[Vélo 1]',
    'wheel=2096',
  ].join('\n');
  const bytes = new Uint8Array(text.length + 24);
  for (let i = 0; i < text.length; i++) bytes[i] = text.charCodeAt(i);
  return bytes;
}

/** The field numbers of the screens that the device shows. */
export function shownScreens(grid: Uint8Array): number[][] {
  const text = String.fromCharCode(...grid.filter(Boolean));
  return [...text.matchAll(/\[Page\d+_Cycling\]([^[]*)/g)].flatMap(([, body = '']) => {
    const numberAt = (key: string) => Number(new RegExp(`^${key}=(\\d+)`, 'm').exec(body)?.[1]);
    const size = numberAt('type');
    if (numberAt('isEnabled') === 0) return [];
    return [Array.from({ length: size }, (_, i) => numberAt(`${size}-${i + 1}`))];
  });
}
