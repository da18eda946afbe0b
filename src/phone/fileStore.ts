import { base64ToBytes, bytesToBase64 } from '../base/bytes.ts';
import type { FileEntry, Files, ListedFile } from './files.ts';
import type { Http } from './http.ts';

/** The part of the file system that differs between hosts. */
export interface FileStore {
  stat(path: string): Promise<FileEntry | null>;
  makeFolder(path: string): Promise<void>;
  list(path: string): Promise<ListedFile[]>;
  sizesBelow(path: string): Promise<Map<string, number>>;
  /** All bytes, or those from `start` up to, but not including, `end`. */
  read(path: string, start?: number, end?: number): Promise<Uint8Array>;
  /** Writes the whole file or nothing. Creates missing parent folders. */
  write(path: string, bytes: Uint8Array): Promise<void>;
  move(from: string, to: string): Promise<void>;
  remove(path: string): Promise<void>;
}

export const documents = '/Documents';
export const caches = '/Caches';

export const noSuchFile = (path: string) => new Error(`No such file or folder: ${path}`);

export function filesOver(store: FileStore, http: Http): Files {
  return {
    documents,
    caches,
    exists: async (path) => (await store.stat(path)) !== null,
    stat: store.stat,
    makeFolder: store.makeFolder,
    list: store.list,
    sizesBelow: store.sizesBelow,
    readText: async (path) => new TextDecoder().decode(await store.read(path)),
    readBytes: (path) => store.read(path),
    readPart: (path, length, offset = 0) => store.read(path, offset, offset + length),
    readBase64: async (path) => bytesToBase64(await store.read(path)),
    writeText: (path, text) => store.write(path, new TextEncoder().encode(text)),
    writeBytes: store.write,
    writeBase64: async (path, base64) => store.write(path, base64ToBytes(base64)),
    async move(from, to) {
      if (await store.stat(to)) throw new Error(`Something is already there: ${to}`);
      await store.move(from, to);
    },
    copy: async (from, to) => store.write(to, await store.read(from)),
    remove: store.remove,
    async download(address, path, headers, onProgress) {
      const response = await http({ url: address, headers, onProgress });
      await store.write(path, await response.bytes());
      const [contentType = ''] = (response.headers['content-type'] ?? '').split(';');
      return { status: response.status, contentType: contentType.trim().toLowerCase() };
    },
  };
}
