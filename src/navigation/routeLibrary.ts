import { createQueue } from '../base/runs.ts';
import { perPhone, phone } from '../phone/phone.ts';
import { inWorker } from './inWorker.ts';
import {
  entryOf,
  gpxPath,
  indexIn,
  newId,
  type RouteFigures,
  type RouteLibraryEntry,
  readIndex,
  withCurrentAscent,
  writeIndex,
} from './libraryIndex.ts';

export type { RouteFigures, RouteLibraryEntry } from './libraryIndex.ts';

/** The routes that the user imports or plans. They are kept on the phone, whichever device they are sent to. */

/** Changes run one at a time, because each one reads the whole index and writes it back. */
const inTurn = perPhone(createQueue);

/** Saves a text or a whole file. If the library already has it, the existing entry takes the new name. */
export function saveToLibrary(
  name: string,
  gpx: string | Uint8Array,
  figures: RouteFigures,
): Promise<{ id: string; existed: boolean }> {
  return inTurn()(async () => {
    const { hash, bytes } = await inWorker('storedGpx', gpx);
    const entries = await readIndex();
    const same = entries.find((entry) => entry.hash === hash);
    if (same) {
      if (name && name !== same.name) await writeIndex(renamed(entries, same.id, name));
      return { id: same.id, existed: true };
    }
    const id = newId(phone().clock.now());
    await phone().files.writeBytes(gpxPath(id), bytes);
    await writeIndex([...entries, entryOf(id, name, hash, figures)]);
    return { id, existed: false };
  });
}

/**
 * Adds the routes in another library's index, whose files are already in our folder. Existing routes stay as
 * they are.
 */
export async function listRestoredRoutes(index: string): Promise<void> {
  await inTurn()(async () => {
    const entries = await readIndex();
    const known = new Set(entries.flatMap(({ id, hash }) => [id, hash]));
    const fresh = (indexIn(index) ?? []).filter(({ id, hash }) => !known.has(id) && !known.has(hash));
    if (fresh.length) await writeIndex([...entries, ...fresh]);
  });
}

/** Newest first. */
export const listLibrary = (): Promise<RouteLibraryEntry[]> =>
  inTurn()(async () =>
    (await withCurrentAscent(await readIndex())).toSorted((a, b) => b.created - a.created),
  );

export const getLibraryGpx = (id: string): Promise<string> => phone().files.readText(gpxPath(id));

export async function renameLibraryRoute(id: string, name: string): Promise<void> {
  const next = name.trim();
  if (!next) return;
  await inTurn()(async () => {
    const entries = await readIndex();
    if (entries.some((entry) => entry.id === id)) await writeIndex(renamed(entries, id, next));
  });
}

export async function deleteLibraryRoute(id: string): Promise<void> {
  await inTurn()(async () => {
    await writeIndex((await readIndex()).filter((entry) => entry.id !== id));
    await phone()
      .files.remove(gpxPath(id))
      .catch(() => {});
  });
}

const renamed = (entries: readonly RouteLibraryEntry[], id: string, name: string): RouteLibraryEntry[] =>
  entries.map((entry) => (entry.id === id ? { ...entry, name } : entry));
