import { concat, le32 } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { latinField, textBytes } from './byteParts.ts';
import type { VirtualWatch } from './virtualWatch.ts';

/** The program that a watch runs while it has no firmware or gets a new one. */

const MAGIC = textBytes('SFI2ST');
const TEXT = 16;
const HEADER = MAGIC.length + 2 * TEXT + 8;

/** Builds an image: magic bytes, model, version, the program's length and checksum, and the program. */
export function firmwareImage(codename: string, version: string, programSize = 200_000): Uint8Array {
  const program = Uint8Array.from({ length: programSize }, (_, at) => (at * 31 + (at >> 8) * 7) & 255);
  return concat(
    MAGIC,
    latinField(codename, TEXT),
    latinField(version, TEXT),
    le32(program.length),
    le32(sumOf(program)),
    program,
  );
}

interface Bootloader {
  /** Receives the next piece of an image. The first one has to contain the complete header. */
  take(chunk: Uint8Array): void;
  /** Installs the received program, and returns its version. */
  commit(): string;
}

export function createBootloader({ model }: VirtualWatch): Bootloader {
  let image = new Uint8Array();
  const refuse = (reason: string) =>
    new Error(
      either(`The watch refused this firmware: ${reason}.`, `La montre a refusé ce firmware : ${reason}.`),
    );
  const textAt = (at: number) => String.fromCharCode(...image.subarray(at, at + TEXT)).replace(/\0+$/, '');
  const numberAt = (at: number) => new DataView(image.buffer).getUint32(at, true);

  return {
    take(chunk) {
      const isFirst = image.length === 0;
      image = concat(image, chunk);
      if (!isFirst) return;
      if (image.length < HEADER || MAGIC.some((byte, at) => image[at] !== byte)) {
        throw refuse(either('it isn’t firmware', 'ce n’en est pas un'));
      }
      const codename = textAt(MAGIC.length);
      if (codename !== model.codename)
        throw refuse(either('it is for another model', 'il est pour un autre modèle'));
    },
    commit() {
      const program = image.subarray(HEADER);
      const [length, sum] = [numberAt(HEADER - 8), numberAt(HEADER - 4)];
      if (program.length !== length || sumOf(program) !== sum)
        throw refuse(either('it is damaged', 'il est endommagé'));
      return textAt(MAGIC.length + TEXT);
    },
  };
}

const sumOf = (bytes: Uint8Array): number => bytes.reduce((sum, byte) => (sum * 33 + byte) >>> 0, 5381);
