import { concat, le16, le32 } from '../../base/bytes.ts';
import { deflate, type Packed } from './gzip.ts';

/** Writes a ZIP archive piece by piece. Neither the files together nor the archive have to fit in memory. */

type Bytes = Uint8Array<ArrayBuffer>;

export interface PackedFile extends Packed {
  name: string;
}

export const pack = async (name: string, bytes: Bytes): Promise<PackedFile> => ({
  name,
  ...(await deflate(bytes)),
});

/** Stands in for a count or position that is too large for its field. The real one is in a separate record. */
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
      ...[le16(VERSION), le16(NAMES_IN_UTF8), le16(DEFLATED), le16(dosTime(now)), le16(dosDate(now))],
      ...[le32(file.crc), le32(file.deflated.length), le32(file.size), le16(name.length)],
    ];
    const isFar = at >= FULL_32;
    const place = isFar ? [le16(1), le16(8), le64(at)] : [];
    directory.push(
      concat(
        ...[le32(0x02014b50), le16(VERSION), ...facts, le16(isFar ? 12 : 0)],
        ...[le16(0), le16(0), le16(0), le32(0), le32(Math.min(at, FULL_32)), name, ...place],
      ),
    );
    const entry = concat(le32(0x04034b50), ...facts, le16(0), name, file.deflated);
    yield entry;
    at += entry.length;
  }
  // There may be more entries than a function can take as arguments.
  const entries = new Uint8Array(await new Blob(directory).arrayBuffer());
  yield entries;
  yield ending(directory.length, entries.length, at);
}

function ending(count: number, size: number, at: number): Bytes {
  const isLarge = count >= FULL_16 || at + size >= FULL_32;
  const large = [
    ...[le32(0x06064b50), le64(44), le16(VERSION), le16(VERSION), le32(0), le32(0)],
    ...[le64(count), le64(count), le64(size), le64(at)],
    ...[le32(0x07064b50), le32(0), le64(at + size), le32(1)],
  ];
  const small = [Math.min(count, FULL_16), Math.min(size, FULL_32), Math.min(at, FULL_32)] as const;
  return concat(
    ...(isLarge ? large : []),
    ...[le32(0x06054b50), le16(0), le16(0), le16(small[0]), le16(small[0])],
    ...[le32(small[1]), le32(small[2]), le16(0)],
  );
}

const le64 = (value: number): number[] => [...le32(value), ...le32(Math.floor(value / 2 ** 32))];

const dosTime = (time: Date) => (time.getHours() << 11) | (time.getMinutes() << 5) | (time.getSeconds() >> 1);
const dosDate = (time: Date) =>
  ((time.getFullYear() - 1980) << 9) | ((time.getMonth() + 1) << 5) | time.getDate();
