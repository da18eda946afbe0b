import { privateRoot } from './privateRoot.ts';
import { writeFailure } from './storageTrouble.ts';

type Pieces = Iterable<Blob | Uint8Array<ArrayBuffer>> | AsyncIterable<Uint8Array<ArrayBuffer>>;

/** Files are written in this folder before they are moved to their place. The next start of the app removes leftovers. */
export const WRITING_FOLDER = '.writing';

/** Writes the complete content to the file, or leaves the file as it was. */
export async function fillFile(file: FileSystemFileHandle, pieces: Pieces): Promise<void> {
  const stream = await file.createWritable();
  try {
    for await (const piece of pieces) await stream.write(piece);
    await stream.close();
  } catch (error) {
    await stream.abort().catch(() => {});
    throw error;
  }
}

/** This copy stays until the next one is made or the app starts again: no browser reports when a download has ended. */
const COPY = 'copy for download';

/** Joins pieces into one file, which may be larger than the memory. */
export async function gather(pieces: AsyncIterable<Uint8Array<ArrayBuffer>>): Promise<Blob> {
  const root = await privateRoot();
  // Before version 26, Safari lets only workers write, and only content that they have completely in memory.
  if (!root || !('createWritable' in FileSystemFileHandle.prototype)) return inMemory(pieces);
  const folder = await root.getDirectoryHandle(WRITING_FOLDER, { create: true });
  const removeCopy = () => folder.removeEntry(COPY).catch(() => {});
  await removeCopy();
  try {
    const file = await folder.getFileHandle(COPY, { create: true });
    await fillFile(file, pieces);
    return await file.getFile();
  } catch (error) {
    await removeCopy();
    throw writeFailure(error);
  }
}

async function inMemory(pieces: AsyncIterable<Uint8Array<ArrayBuffer>>): Promise<Blob> {
  const all: Uint8Array<ArrayBuffer>[] = [];
  for await (const piece of pieces) all.push(piece);
  return new Blob(all);
}
