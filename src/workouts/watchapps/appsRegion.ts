import { concat, le16, le32, sameBytes, u16, u32 } from '../../base/bytes.ts';
import { decodeIso885915, nameField, readName } from '../../watchconfig/sportModes/region.ts';

/**
 * The region in which a watch keeps its apps. It holds their count, the offset of each app and of the end, and then the
 * apps. Each app has a type, a sport, a checksum, a name and its program.
 */

/** Every program begins with "IAMRULE" and a zero. */
export const MAGIC = Uint8Array.of(73, 65, 77, 82, 85, 76, 69, 0);
const NAME_LEN = 29;
const NAME_AT = 3;
const MAGIC_AT = NAME_AT + NAME_LEN;
const BODY_AT = MAGIC_AT + MAGIC.length;
const MOST_ENTRIES = 1000;

export interface AppsEntry {
  entryOffset: number;
  /** The watch's id of the sport that the app belongs to. */
  activityId: number;
  /** The stored checksum. */
  marker: number;
  name: string;
  /** The program without its magic. */
  binary: Uint8Array;
  /** The whole entry, from its type on. */
  rawBlock: Uint8Array;
}

export interface NewApp {
  /** With or without its magic. */
  binary: Uint8Array;
  activityId?: number;
  name?: string;
}

/** Returns the name as the watch returns it. */
export const nameOnWatch = (name: string): string =>
  readName(Uint8Array.from(nameField(name, NAME_LEN)), 0, NAME_LEN);

/** Returns the program without its magic. */
export const bodyOf = (program: Uint8Array): Uint8Array =>
  sameBytes(program.subarray(0, MAGIC.length), MAGIC) ? program.subarray(MAGIC.length) : program;

export function entryChecksum(body: Uint8Array): number {
  const program = concat(MAGIC, body);
  return program.reduce((sum, byte) => sum ^ byte, program.length & 0xff);
}

const headerLength = (count: number) => 4 + 4 * (count + 1);

/** Returns 0 when the bytes don't begin with a header. */
function entryCount(image: Uint8Array): number {
  const count = image.length < 4 ? 0 : u16(image, 0);
  return count <= MOST_ENTRIES && headerLength(count) <= image.length ? count : 0;
}

/** Returns the length of the image that begins with these bytes, or 0 when they don't begin one. */
export function appsUsedLength(bytes: Uint8Array): number {
  const count = entryCount(bytes);
  return count && u32(bytes, 4 + 4 * count);
}

/** Returns the apps in their order. The list is empty when the image is empty or any app is damaged. Never fails. */
export function decodeApps(image: Uint8Array): AppsEntry[] {
  const count = entryCount(image);
  const offsets = Array.from({ length: count + 1 }, (_, i) => u32(image, 4 + 4 * i));
  if (!count || offsets[0] !== headerLength(count)) return [];
  const entries = offsets.slice(0, count).map((start, i) => readEntry(image, start, offsets[i + 1]!));
  return entries.every((entry) => entry !== null) ? entries : [];
}

function readEntry(image: Uint8Array, start: number, end: number): AppsEntry | null {
  const rawBlock = image.slice(start, end);
  const spelled = MAGIC.length - 1;
  const magic = image.subarray(start + MAGIC_AT, start + MAGIC_AT + spelled);
  if (!sameBytes(magic, MAGIC.subarray(0, spelled))) return null;
  const name = rawBlock.subarray(NAME_AT, MAGIC_AT);
  const nameEnd = name.indexOf(0);
  return {
    entryOffset: start,
    activityId: rawBlock[1]!,
    marker: rawBlock[2]!,
    name: decodeIso885915(name.subarray(0, nameEnd < 0 ? NAME_LEN : nameEnd)),
    binary: rawBlock.slice(BODY_AT),
    rawBlock,
  };
}

/** Builds an image of these entries. */
export function rebuildAppsRegion(rawBlocks: readonly Uint8Array[]): Uint8Array {
  let end = headerLength(rawBlocks.length);
  const offsets = [end, ...rawBlocks.map(({ length }) => (end += length))];
  const count = rawBlocks.length;
  return concat(le16(count), le16(count ^ 2), offsets.flatMap(le32), ...rawBlocks);
}

/** Builds an image of the given entries, unchanged, with a new one at the end. */
export const buildAppsRegion = (rawBlocks: readonly Uint8Array[], app: NewApp, type = 0): Uint8Array =>
  rebuildAppsRegion([...rawBlocks, newBlock(app, type)]);

function newBlock({ binary, activityId = 0, name = 'App' }: NewApp, type: number): Uint8Array {
  return appsBlock(type, activityId, nameField(name, NAME_LEN), bodyOf(binary));
}

export const appsBlock = (
  type: number,
  activityId: number,
  name: ArrayLike<number>,
  body: Uint8Array,
): Uint8Array => concat([type, activityId, entryChecksum(body)], name, MAGIC, body);

export const nameFieldOf = ({ rawBlock }: AppsEntry): Uint8Array => rawBlock.subarray(NAME_AT, MAGIC_AT);
