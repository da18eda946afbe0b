import { writeWhole } from './writeWhole.ts';

/** Writes a private file for a page that can't do it itself. */
export interface Filling {
  folder: string;
  name: string;
  bytes: Uint8Array<ArrayBuffer>;
}

export type Filled = { failure: { name: string; message: string } | null };

const answer = (failure: Filled['failure']) => postMessage({ failure } satisfies Filled);

addEventListener('message', ({ data }: MessageEvent<Filling>) => {
  fill(data).then(
    () => answer(null),
    ({ name, message }: Error) => answer({ name, message }),
  );
});

async function fill({ folder, name, bytes }: Filling) {
  const root = await navigator.storage.getDirectory();
  const file = await (await root.getDirectoryHandle(folder)).getFileHandle(name);
  const handle = await file.createSyncAccessHandle();
  try {
    writeWhole(handle, bytes);
  } finally {
    handle.close();
  }
}
