import { le16, le32 } from '../../base/bytes.ts';
import type { DeskRoute, DeskWorkout } from '../deskContents.ts';
import type { WatchLog } from '../watch/watchLogs.ts';

/** Everything that a C406 remembers. Byte blocks are stored as it reports them. */
export interface MageneMemory {
  rides: WatchLog[];
  profile: number[];
  settings: number[];
  pages: number[];
  clockS: number;
  zoneHours: number;
  zoneS: number;
  altitudeFixes: number;
  route: DeskRoute | null;
  workouts: DeskWorkout[];
}

export const freshMemory = (rides: WatchLog[]): MageneMemory => ({
  rides,
  // Sex, age, height, heart-rate limits, FTP, and two weights in hundredths of a kilogram.
  profile: [0, 38, 172, 185, 162, ...le16(220), ...le16(0), ...le16(6620)],
  settings: [...le32(0), 1, ...le16(15), 1, 15, 3, 1, 0, 1, 0, 0, ...le16(0), 0, 0, ...le16(0)],
  pages: pagesBlock([
    [16, 177, 113, 48],
    [16, 32, 48, 64, 128, 144],
    [177, 179],
  ]),
  clockS: 0,
  zoneHours: 0,
  zoneS: 0,
  altitudeFixes: 0,
  route: null,
  workouts: [],
});

const pagesBlock = (pages: number[][]) => {
  const body = pages.flatMap((fields) => [fields.length, ...fields]);
  return [pages.length, body.length, ...body];
};

export function pagesOf([count = 0, length = 0, ...body]: readonly number[]): number[][] | null {
  const pages: number[][] = [];
  for (let at = 0; at < length; at += 1 + body[at]!) pages.push(body.slice(at + 1, at + 1 + body[at]!));
  const isWhole = pages.length === count && body.length === length;
  return isWhole && pages.every((page) => page.length >= 2 && page.length <= 8) ? pages : null;
}

const between = (value: number, low: number, high: number) => value >= low && value <= high;

/** Checks new settings as the device does before it accepts them. Each byte is known by its position. */
export function isSettingsBlock(block: readonly number[], old: readonly number[]): boolean {
  const [, , , , light = 0, seconds = 0, , level = 0, , pause = 0, ...rest] = block;
  const hr = rest[4] ?? 0;
  return (
    block.length === old.length &&
    block.slice(0, 4).every((byte, i) => byte === old[i]) &&
    light <= 1 &&
    [0, 5, 10, 15, 30, 60].includes(seconds) &&
    level <= 2 &&
    pause <= 10 &&
    rest.slice(0, 4).every((flag) => flag <= 1) &&
    (hr === 0 || between(hr, 100, 240))
  );
}
