import { either } from '../../base/language.ts';
import { deflate, inflate } from './gzip.ts';

/** Reads a ZIP archive in place, file by file. */

type Bytes = Uint8Array<ArrayBuffer>;

export interface ZippedFile {
  name: string;
  /** Rejects when the file is damaged. */
  read(): Promise<Bytes>;
}

export interface ZipArchive {
  files: ZippedFile[];
  /** False when the end is missing, as after an interrupted copy. The files before it can still be read. */
  isWhole: boolean;
}

interface Entry {
  name: string;
  method: number;
  crc: number;
  packedSize: number;
  size: number;
  at: number;
}

const ENTRY = 0x04034b50;
const ENTRY_HEAD = 30;
const LONGEST_NAME = 1024;
const DIRECTORY_ENTRY = 0x02014b50;
const LARGE_END = 0x06064b50;
const END = 0x06054b50;
const END_SIZE = 22;
const LONGEST_COMMENT = 0xffff;
const LARGE_LOCATOR_SIZE = 20;
const FULL_32 = 0xffffffff;

/** Null for a file that isn't an archive. */
export async function openZip(archive: Blob): Promise<ZipArchive | null> {
  const listed = await readDirectory(archive).catch(() => null);
  const entries = listed ?? (await findEntries(archive));
  if (!entries.length) return null;
  const files = entries.map((entry) => ({ name: entry.name, read: () => unpack(archive, entry) }));
  return { files, isWhole: listed !== null };
}

class OutOfReach extends Error {}

/** Replaces damaged content and continues. Rethrows if the archive itself can't be reached, as on a removed drive. */
export const ifDamaged =
  <T>(instead: () => T) =>
  (error: unknown): T => {
    if (error instanceof OutOfReach) throw error;
    return instead();
  };

async function bytesOf(archive: Blob, start: number, end: number): Promise<ArrayBuffer> {
  try {
    return await archive.slice(Math.max(0, start), end).arrayBuffer();
  } catch {
    throw new OutOfReach(
      either(
        'The file can’t be reached any more. Copy it onto this device, then pick that copy.',
        'Le fichier n’est plus accessible. Copiez-le sur cet appareil, puis choisissez cette copie.',
      ),
    );
  }
}

const viewOf = async (archive: Blob, start: number, end: number) =>
  new DataView(await bytesOf(archive, start, end));

const textAt = (view: DataView, at: number, length: number) =>
  new TextDecoder().decode(new Uint8Array(view.buffer, at, length));

const large = (view: DataView, at: number) => Number(view.getBigUint64(at, true));

async function readDirectory(archive: Blob): Promise<Entry[] | null> {
  const tail = await viewOf(archive, archive.size - END_SIZE - LONGEST_COMMENT, archive.size);
  let end = tail.byteLength - END_SIZE;
  while (end >= 0 && tail.getUint32(end, true) !== END) end--;
  if (end < 0) return null;
  let [size, at] = [tail.getUint32(end + 12, true), tail.getUint32(end + 16, true)];
  const locator = end - LARGE_LOCATOR_SIZE;
  if (locator >= 0 && tail.getUint32(locator, true) === 0x07064b50) {
    const place = large(tail, locator + 8);
    const record = await viewOf(archive, place, place + 56);
    if (record.getUint32(0, true) !== LARGE_END) return null;
    [size, at] = [large(record, 40), large(record, 48)];
  }
  const directory = await viewOf(archive, at, at + size);
  const entries: Entry[] = [];
  for (let from = 0; from < size; ) {
    if (directory.getUint32(from, true) !== DIRECTORY_ENTRY) return null;
    const [name, extra, comment] = [28, 30, 32].map((field) => directory.getUint16(from + field, true));
    const place = directory.getUint32(from + 42, true);
    const facts = from + 46 + name!;
    entries.push({
      name: textAt(directory, from + 46, name!),
      method: directory.getUint16(from + 10, true),
      crc: directory.getUint32(from + 16, true),
      packedSize: directory.getUint32(from + 20, true),
      size: directory.getUint32(from + 24, true),
      at: place === FULL_32 ? farPlace(directory, facts, facts + extra!) : place,
    });
    from += 46 + name! + extra! + comment!;
  }
  return entries;
}

/** Finds the 64-bit position of a file among the other extra fields that archive tools write. */
function farPlace(directory: DataView, from: number, to: number): number {
  for (let at = from; at < to; at += 4 + directory.getUint16(at + 2, true)) {
    if (directory.getUint16(at, true) === 1) return large(directory, at + 4);
  }
  return FULL_32;
}

/** Finds the files of an archive without its end, one after the other. */
async function findEntries(archive: Blob): Promise<Entry[]> {
  const entries: Entry[] = [];
  for (let at = 0; ; ) {
    const head = await viewOf(archive, at, at + ENTRY_HEAD + LONGEST_NAME);
    if (head.byteLength < ENTRY_HEAD || head.getUint32(0, true) !== ENTRY) return entries;
    const [nameLength, extraLength] = [head.getUint16(26, true), head.getUint16(28, true)];
    const packedSize = head.getUint32(18, true);
    const next = at + ENTRY_HEAD + nameLength + extraLength + packedSize;
    if (next > archive.size || nameLength > LONGEST_NAME) return entries;
    entries.push({
      name: textAt(head, ENTRY_HEAD, nameLength),
      method: head.getUint16(8, true),
      crc: head.getUint32(14, true),
      packedSize,
      size: head.getUint32(22, true),
      at,
    });
    at = next;
  }
}

/** No string can be longer. Without a limit, a small archive could unpack to far more than the memory holds. */
const LARGEST_FILE = 2 ** 29;

/** More than any tool writes between a file's name and its content. */
const LONGEST_EXTRA = 1024;

async function unpack(archive: Blob, { method, crc, packedSize, size, at }: Entry): Promise<Bytes> {
  if (size > LARGEST_FILE) throw new Error('Too large');
  // One read gets the head and the content, because each read has a high fixed cost.
  const end = at + ENTRY_HEAD + LONGEST_NAME + LONGEST_EXTRA + packedSize;
  const bytes = new Uint8Array(await bytesOf(archive, at, end));
  const head = new DataView(bytes.buffer);
  const start = ENTRY_HEAD + head.getUint16(26, true) + head.getUint16(28, true);
  const packed = bytes.subarray(start, start + packedSize);
  if (method !== 0) return inflate({ deflated: packed, crc, size });
  if ((await deflate(packed)).crc !== crc) throw new Error('Damaged');
  return packed;
}
