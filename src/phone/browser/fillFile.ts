import { privateRoot } from './privateRoot.ts';
import { writeFailure } from './storageTrouble.ts';

type Pieces = Iterable<Blob | Uint8Array<ArrayBuffer>> | AsyncIterable<Uint8Array<ArrayBuffer>>;

/** Where files are filled before they are put in their place. What stays there is cleared away by a later start. */
export const BESIDE = '.writing';

/** Gives the file this content as a whole, or leaves it as it was. */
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

/** It stays until the next one is made, or a later start: no browser tells when a download has ended. */
const COPY = 'copy for download';

/** One file from pieces that may be larger than the memory. */
export async function gather(pieces: AsyncIterable<Uint8Array<ArrayBuffer>>): Promise<Blob> {
  const root = await privateRoot();
  // Safari before version 26 lets only workers write, and those only what they have as a whole.
  if (!root || !('createWritable' in FileSystemFileHandle.prototype)) return inMemory(pieces);
  const folder = await root.getDirectoryHandle(BESIDE, { create: true });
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
