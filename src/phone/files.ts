import type { OnProgress } from './http.ts';

export interface ListedFile {
  name: string;
  path: string;
  isFolder: boolean;
}

export interface FileEntry extends ListedFile {
  /** Bytes; 0 for a folder. */
  size: number;
}

/** Error code of a write that failed because the device is full. The phone itself tells the user. */
export const STORAGE_FULL = 'STORAGE_FULL';

/** The last part of a path. */
export const fileNameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

export interface DownloadResult {
  status: number;
  /** Lower case, without parameters; "" if the answer has none. */
  contentType: string;
}

/**
 * The app's private files. Paths are absolute plain texts without a trailing "/"; percent signs aren't encoded. A write
 * takes effect completely or not at all, even if the app dies in the middle of it.
 */
export interface Files {
  readonly documents: string;
  readonly caches: string;
  exists(path: string): Promise<boolean>;
  /** Creates missing parents too. Does nothing if the folder exists. */
  makeFolder(path: string): Promise<void>;
  list(path: string): Promise<ListedFile[]>;
  /** The size in bytes of each file in a folder and its subfolders, by path. Opens every file: thousands take seconds. */
  sizesBelow(path: string): Promise<Map<string, number>>;
  /** Null if nothing is there. */
  stat(path: string): Promise<FileEntry | null>;
  readText(path: string): Promise<string>;
  readBytes(path: string): Promise<Uint8Array>;
  /** Reads at most `length` bytes from `offset` on, or fewer if the file ends earlier. */
  readPart(path: string, length: number, offset?: number): Promise<Uint8Array>;
  readBase64(path: string): Promise<string>;
  writeText(path: string, text: string): Promise<void>;
  writeBytes(path: string, bytes: Uint8Array): Promise<void>;
  writeBase64(path: string, base64: string): Promise<void>;
  /** `to` must not exist. */
  move(from: string, to: string): Promise<void>;
  /** Replaces `to`. */
  copy(from: string, to: string): Promise<void>;
  /** Removes a file, or a folder with everything in it. Rejects if there is none. */
  remove(path: string): Promise<void>;
  /** Writes the answer's body whatever its status. Rejects if there was no answer. */
  download(
    address: string,
    path: string,
    headers?: Record<string, string>,
    onProgress?: OnProgress,
  ): Promise<DownloadResult>;
}
