import { fillFile } from './fillFile.ts';

const OFTEN_MS = 240_000;

/**
 * A private window of Chromium drops all files of a page once nothing has touched any for ten minutes; an open one doesn't
 * count. So the open page reads one again and again.
 */
export function touchFiles(root: FileSystemDirectoryHandle): void {
  const touch = async () => {
    const file = await root.getFileHandle('.touched', { create: true });
    const content = await file.getFile();
    // Where only workers can write, private windows keep no files at all.
    if (!content.size && 'createWritable' in file) await fillFile(file, [Uint8Array.of(1)]);
    await content.arrayBuffer();
  };
  setInterval(() => touch().catch(() => {}), OFTEN_MS);
}
