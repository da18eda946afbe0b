import { concat } from '../../base/bytes.ts';
import { deflate, type Packed } from './gzip.ts';

/** A ZIP archive, written piece by piece: neither its files nor the archive have to be in memory as a whole. */

type Bytes = Uint8Array<ArrayBuffer>;

export interface PackedFile extends Packed {
  name: string;
}

export const pack = async (name: string, bytes: Bytes): Promise<PackedFile> => ({
  name,
  ...(await deflate(bytes)),
});

/** Larger counts and places stand in records of their own, and this in their stead. */
const FULL_16 = 0xffff;
const FULL_32 = 0xffffffff;
const NAMES_IN_UTF8 = 0x0800;
const DEFLATED = 8;
const VERSION = 45;

export async function* zipped(files: AsyncIterable<PackedFile>, now: Date): AsyncGenerator<Bytes> {
  const directory: Bytes[] = [];
  let at = 0;
  for await (const file of files) {
    const name = new TextEncoder().encode(file.name);
    const facts = [
      ...[u16(VERSION), u16(NAMES_IN_UTF8), u16(DEFLATED), u16(dosTime(now)), u16(dosDate(now))],
      ...[u32(file.crc), u32(file.deflated.length), u32(file.size), u16(name.length)],
    ];
    const isFar = at >= FULL_32;
    const place = isFar ? [u16(1), u16(8), u64(at)] : [];
    directory.push(
      concat(
        ...[u32(0x02014b50), u16(VERSION), ...facts, u16(isFar ? 12 : 0), u16(0), u16(0), u16(0), u32(0)],
        ...[u32(Math.min(at, FULL_32)), name, ...place],
      ),
    );
    const entry = concat(u32(0x04034b50), ...facts, u16(0), name, file.deflated);
    yield entry;
    at += entry.length;
  }
  // There may be more than a function takes.
  const entries = new Uint8Array(await new Blob(directory).arrayBuffer());
  yield entries;
  yield ending(directory.length, entries.length, at);
}

function ending(count: number, size: number, at: number): Bytes {
  const isLarge = count >= FULL_16 || at + size >= FULL_32;
  const large = [
    ...[u32(0x06064b50), u64(44), u16(VERSION), u16(VERSION), u32(0), u32(0)],
    ...[u64(count), u64(count), u64(size), u64(at)],
    ...[u32(0x07064b50), u32(0), u64(at + size), u32(1)],
  ];
  const small = [Math.min(count, FULL_16), Math.min(size, FULL_32), Math.min(at, FULL_32)] as const;
  return concat(
    ...(isLarge ? large : []),
    ...[u32(0x06054b50), u16(0), u16(0), u16(small[0]), u16(small[0]), u32(small[1]), u32(small[2]), u16(0)],
  );
}

const littleEndian = (length: number) => (value: number) =>
  Uint8Array.from({ length }, (_, at) => Math.floor(value / 256 ** at));
const u16 = littleEndian(2);
const u32 = littleEndian(4);
const u64 = littleEndian(8);

const dosTime = (time: Date) => (time.getHours() << 11) | (time.getMinutes() << 5) | (time.getSeconds() >> 1);
const dosDate = (time: Date) =>
  ((time.getFullYear() - 1980) << 9) | ((time.getMonth() + 1) << 5) | time.getDate();
