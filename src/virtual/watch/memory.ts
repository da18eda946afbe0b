import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';

const PAGE = 4096;

/** A watch's whole memory as one address space. Bytes that were never written read as 0xFF. */
export interface FlatMemory {
  read(address: number, length: number): Uint8Array;
  write(address: number, bytes: Uint8Array): void;
  /** Erases from this address to the end of its page. */
  erase(address: number): void;
  /** The written pages by number, as text that can be stored. */
  pages(): Record<string, string>;
}

export function createMemory(kept: Record<string, string> = {}): FlatMemory {
  const pages = new Map(Object.entries(kept).map(([page, text]) => [Number(page), base64ToBytes(text)]));

  /** Calls `part` for each part of the range that is within one page. */
  const walk = (
    address: number,
    length: number,
    part: (page: number, from: number, at: number, size: number) => void,
  ) => {
    for (let at = 0; at < length; ) {
      const from = (address + at) % PAGE;
      const size = Math.min(PAGE - from, length - at);
      part(Math.floor((address + at) / PAGE), from, at, size);
      at += size;
    }
  };

  const memory: FlatMemory = {
    read(address, length) {
      const bytes = new Uint8Array(length).fill(0xff);
      walk(address, length, (page, from, at, size) => {
        const written = pages.get(page);
        if (written) bytes.set(written.subarray(from, from + size), at);
      });
      return bytes;
    },
    write(address, bytes) {
      walk(address, bytes.length, (page, from, at, size) => {
        const written = pages.get(page) ?? new Uint8Array(PAGE).fill(0xff);
        written.set(bytes.subarray(at, at + size), from);
        pages.set(page, written);
      });
    },
    erase: (address) => memory.write(address, new Uint8Array(PAGE - (address % PAGE)).fill(0xff)),
    pages: () => Object.fromEntries([...pages].map(([page, bytes]) => [page, bytesToBase64(bytes)])),
  };
  return memory;
}
