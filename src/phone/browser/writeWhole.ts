/**
 * The count that a file answered to a call. Where the browser has deleted the file meanwhile, private windows of Chromium
 * don't fail: they answer a count that can't be, and all else would be taken for an empty file or a full device.
 */
export function counted(count: number, most: number): number {
  if (count > most) throw new DOMException('The file is gone', 'NotFoundError');
  return count;
}

/** Writes at the start of an empty file. On a full device the browser may take only a part, and not say so. */
export function writeWhole(file: FileSystemSyncAccessHandle, bytes: Uint8Array): void {
  if (counted(file.write(bytes, { at: 0 }), bytes.length) < bytes.length) {
    throw new DOMException('No room left', 'QuotaExceededError');
  }
  file.flush();
}
