import type { OnProgress } from './http.ts';

export interface FileEntry {
  name: string;
  path: string;
  isFolder: boolean;
  /** Bytes; 0 for a folder. */
  size: number;
}

/** Code of the failure of a write when the device is full. The phone itself tells the user. */
export const STORAGE_FULL = 'STORAGE_FULL';

/** The last part of a path. */
export const fileNameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

export interface DownloadResult {
  status: number;
  /** Lower case, without parameters; "" when the answer tells none. */
  contentType: string;
}

/**
 * The app's private files. Paths are absolute plain texts without a trailing "/", percent signs and all.
 * A write appears whole or not at all, also when the app dies in the middle of it.
 */
export interface Files {
  readonly documents: string;
  readonly caches: string;
  exists(path: string): Promise<boolean>;
  /** Makes missing parents too; an existing folder is fine. */
  makeFolder(path: string): Promise<void>;
  list(path: string): Promise<FileEntry[]>;
  /** None when nothing is there. */
  stat(path: string): Promise<FileEntry | null>;
  readText(path: string): Promise<string>;
  readBytes(path: string): Promise<Uint8Array>;
  /** At most `length` bytes from `offset` on; a shorter file gives what it has. */
  readPart(path: string, length: number, offset?: number): Promise<Uint8Array>;
  readBase64(path: string): Promise<string>;
  writeText(path: string, text: string): Promise<void>;
  writeBytes(path: string, bytes: Uint8Array): Promise<void>;
  writeBase64(path: string, base64: string): Promise<void>;
  /** `to` must not exist. */
  move(from: string, to: string): Promise<void>;
  /** Replaces `to`. */
  copy(from: string, to: string): Promise<void>;
  /** A file, or a folder with all in it; rejects when missing. */
  remove(path: string): Promise<void>;
  /** Writes the answer's body whatever its status; rejects when no answer came. */
  download(
    address: string,
    path: string,
    headers?: Record<string, string>,
    onProgress?: OnProgress,
  ): Promise<DownloadResult>;
}
