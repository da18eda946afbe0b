/** Writes at the start of an empty file. On a full device the browser may take only a part, and not say so. */
export function writeWhole(file: FileSystemSyncAccessHandle, bytes: Uint8Array): void {
  if (file.write(bytes, { at: 0 }) < bytes.length) {
    throw new DOMException('No room left', 'QuotaExceededError');
  }
  file.flush();
}
