/**
 * Checks the byte count that a file call returned. If the browser has deleted the file meanwhile, Chromium's private
 * windows don't fail but return an impossible count, which would look like an empty file or a full device.
 */
export function counted(count: number, most: number): number {
  if (count > most) throw new DOMException('The file is gone', 'NotFoundError');
  return count;
}

/** Writes to an empty file. On a full device, the browser may write only a part and not report it. */
export function writeWhole(file: FileSystemSyncAccessHandle, bytes: Uint8Array): void {
  if (counted(file.write(bytes, { at: 0 }), bytes.length) < bytes.length) {
    throw new DOMException('No room left', 'QuotaExceededError');
  }
  file.flush();
}
