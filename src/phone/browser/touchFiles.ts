import { fillFile } from './fillFile.ts';

const OFTEN_MS = 240_000;

/**
 * Reads a file every few minutes. A private window of Chromium drops all files of a page when none has been used for
 * ten minutes, even if one is open.
 */
export function touchFiles(root: FileSystemDirectoryHandle): void {
  const touch = async () => {
    const file = await root.getFileHandle('.touched', { create: true });
    const content = await file.getFile();
    // Where only workers can write, private windows store no files at all.
    if (!content.size && 'createWritable' in file) await fillFile(file, [Uint8Array.of(1)]);
    await content.arrayBuffer();
  };
  setInterval(() => touch().catch(() => {}), OFTEN_MS);
}
