/*
 * Reads and replaces the data screens of the bike computer as one block of bytes: the number of
 * pages, the length of the body, then for each page its number of fields and their codes. Reading
 * goes from a command through readBlock to decodePages. Writing checks and encodes the new layout,
 * makes sure that the present block can be decoded, sends the new one and compares it with what
 * the device then returns.
 */
import { sameBytes } from '../../../base/bytes.ts';
import { either } from '../../../base/language.ts';
import { sleep } from '../../../phone/clock.ts';
import { phone } from '../../../phone/phone.ts';
import { isDone } from './device.ts';
import { FIELD_NAMES } from './pageFields.ts';
import { command } from './transport.ts';

/** The codes of the fields on each data screen, in order. */
export type PageLayout = readonly (readonly number[])[];

export const MAX_PAGES = 30;
export const MIN_FIELDS = 2;
export const MAX_FIELDS = 8;
/** The device stores the length in one byte. */
const LARGEST_BODY = 255;
const HEAD = 2;

/**
 * Bytes after the stated length are ignored, but a body that is shorter than it throws, as does a
 * wrong number of pages.
 */
export function decodePages(block: Uint8Array): number[][] {
  if (block.length < HEAD) throw new Error('pages block too short');
  const [count = 0, length = 0] = block;
  const body = block.subarray(HEAD, HEAD + length);
  if (body.length < length) throw new Error(`pages block says ${length} bytes, has ${body.length}`);
  const pages: number[][] = [];
  for (let at = 0; at < length; ) {
    // In the body 02 10 11 02 20 21, the first page ends at 0 + 1 + 2 = 3 and the second at 3 + 1
    // + 2 = 6, which is the length and ends the loop.
    const end = at + 1 + body[at]!;
    if (end > length) throw new Error('truncated page');
    pages.push([...body.subarray(at + 1, end)]);
    at = end;
  }
  if (pages.length !== count) throw new Error(`pages block says ${count} pages, has ${pages.length}`);
  return pages;
}

/** Throws if the device would not accept the layout. */
function validatePages(layout: PageLayout): void {
  if (layout.length < 1 || layout.length > MAX_PAGES) throw new Error(`1..${MAX_PAGES} screens`);
  for (const [index, fields] of layout.entries()) {
    const screen = `screen ${index + 1}`;
    if (fields.length < MIN_FIELDS || fields.length > MAX_FIELDS) {
      throw new Error(`${screen}: ${MIN_FIELDS}..${MAX_FIELDS} fields`);
    }
    const unknown = fields.find((code) => !FIELD_NAMES.has(code));
    if (unknown !== undefined) throw new Error(`${screen}: unknown field code 0x${unknown.toString(16)}`);
  }
}

export function encodePages(layout: PageLayout): Uint8Array {
  validatePages(layout);
  const body = layout.flatMap((fields) => [fields.length, ...fields]);
  // A screen of 8 fields takes 9 bytes, so 28 of them make 252 and fit, while 30 make 270 and
  // don't, although 30 screens are allowed.
  if (body.length > LARGEST_BODY) {
    throw new Error(
      either(
        'These screens have too many fields for the C406. Remove some.',
        'Ces écrans ont trop de champs pour le C406. Retirez-en.',
      ),
    );
  }
  return Uint8Array.of(layout.length, body.length, ...body);
}

async function readBlock(): Promise<Uint8Array | null> {
  const reply = await command([0x40, 0x42], [0x40, 0x42]);
  // The block starts right after the status byte that isDone checks.
  return isDone(reply) ? reply.subarray(3) : null;
}

export async function readPages(): Promise<number[][]> {
  const block = await readBlock();
  if (!block)
    throw new Error(either('The C406 didn’t send its screens', 'Le C406 n’a pas envoyé ses écrans'));
  return decodePages(block);
}

const STORING = 2;
const STORING_MS = 1500;

/**
 * Returns the layout that the device has afterwards. Only reading it back shows whether the device took the new one.
 */
export async function writePages(layout: PageLayout): Promise<number[][]> {
  // Encoding comes first, so a layout outside the limits throws before any command is sent.
  const block = encodePages(layout);
  const current = await readBlock();
  if (!current)
    throw new Error(
      either('The screens of the C406 couldn’t be read', 'Les écrans du C406 n’ont pas pu être lus'),
    );
  // Only the check matters here: a present block that can't be decoded throws before it is
  // overwritten.
  decodePages(current);
  const reply = await command([0x40, 0x43, ...block], [0x40, 0x43], 8000);
  // No status throws here, because the comparison below decides. This one only delays the reading.
  if (reply?.[2] === STORING) await sleep(phone().clock, STORING_MS);
  const stored = await readBlock();
  if (!stored || !sameBytes(stored, block))
    throw new Error(
      either('The C406 didn’t accept the new screens', 'Le C406 n’a pas accepté les nouveaux écrans'),
    );
  return decodePages(stored);
}
