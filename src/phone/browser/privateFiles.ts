/*
 * Serves a file store by turning slash-separated paths into browser file handles, walking down
 * from the root folder by folder. Calls wait until the root is known, then go to the store chosen
 * for it. A write that can't replace a file in place fills a fresh one in a writing folder and
 * then moves it to its path. Writes to the same path take turns, but reads, moves and removals
 * don't wait for them.
 */
import { type FileStore, noSuchFile } from '../fileStore.ts';
import type { FileEntry, ListedFile } from '../files.ts';
import { memoryFiles } from '../memoryFiles.ts';
import { askToKeep } from './askToKeep.ts';
import type { Filled, Filling } from './fileWriter.ts';
import { fillFile, WRITING_FOLDER } from './fillFile.ts';
import { privateRoot } from './privateRoot.ts';
import { writeFailure } from './storageTrouble.ts';
import { texts } from './texts.ts';
import { touchFiles } from './touchFiles.ts';

type Folder = FileSystemDirectoryHandle;
type File = FileSystemFileHandle & { move(folder: Folder, name: string): Promise<void> };

const ASKED_AT_ONCE = 64;
/**
 * One hour since the file was last changed.
 */
const LEFT_OVER_MS = 3_600_000;

/** Files on the browser's private file system, or in memory if this page can't use it. */
export function browserFiles(): FileStore {
  const store = privateRoot().then((root) => (root ? privateFiles(root) : memoryFiles()));
  return {
    stat: async (path) => (await store).stat(path),
    makeFolder: async (path) => (await store).makeFolder(path),
    list: async (path) => (await store).list(path),
    sizesBelow: async (path) => (await store).sizesBelow(path),
    read: async (path, start, end) => (await store).read(path, start, end),
    write: async (path, bytes) => (await store).write(path, bytes),
    move: async (from, to) => (await store).move(from, to),
    remove: async (path) => (await store).remove(path),
  };
}

const isMissing = (error: unknown) => error instanceof Error && error.name === 'NotFoundError';
/**
 * The name exists, but as a folder where a file was asked for, or the other way round.
 */
const isOtherKind = (error: unknown) => error instanceof Error && error.name === 'TypeMismatchError';

/**
 * `/a//b.txt` gives the folder `a` and the name `b.txt`; an empty path gives no folders and an
 * empty name.
 */
function split(path: string): { folders: string[]; name: string } {
  const folders = path.split('/').filter(Boolean);
  return { folders, name: folders.pop() ?? '' };
}

function privateFiles(root: Folder): FileStore {
  const inTurn = turns();
  // Runs in the background, so the store is usable before the cleaning ends.
  removeLeftOvers(root);
  touchFiles(root);

  const folder = async (names: string[], create = false): Promise<Folder> => {
    let found = root;
    for (const name of names) found = await found.getDirectoryHandle(name, { create });
    return found;
  };
  // A path that leads through a file counts as missing too. Other errors pass unchanged.
  const existing = async <T>(path: string, action: () => Promise<T>): Promise<T> => {
    try {
      return await action();
    } catch (error) {
      throw isMissing(error) || isOtherKind(error) ? noSuchFile(path) : error;
    }
  };
  const fileAt = async (path: string): Promise<File> => {
    const { folders, name } = split(path);
    return (await folder(folders)).getFileHandle(name) as Promise<File>;
  };
  const stat = async (path: string): Promise<FileEntry | null> => {
    const { folders, name } = split(path);
    let parent: Folder;
    try {
      parent = await folder(folders);
      const { size } = await (await parent.getFileHandle(name)).getFile();
      return { name, path, isFolder: false, size };
    } catch (error) {
      if (isMissing(error)) return null;
      if (!isOtherKind(error)) throw error;
    }
    // The wrong kind was either the name itself, which is then a folder, or a file in the middle
    // of the path. Only the former opens as a folder; the latter gives null.
    return (await folder([...folders, name]).catch(() => null)) && { name, path, isFolder: true, size: 0 };
  };

  const write = (path: string, bytes: Uint8Array) =>
    inTurn(path, async () => {
      askToKeep();
      const { folders, name } = split(path);
      const parent = await folder(folders, true);
      const content = [bytes as Uint8Array<ArrayBuffer>];
      const old = await parent.getFileHandle(name).catch((error) => {
        if (isMissing(error)) return null;
        throw error;
      });
      // The browser itself writes to a temporary file first and then replaces the old one.
      if (old && 'createWritable' in old) return fillFile(old, content);
      const writingFolder = await folder([WRITING_FOLDER], true);
      // The random name keeps writers of different paths apart in the shared folder.
      const fresh = (await writingFolder.getFileHandle(crypto.randomUUID(), { create: true })) as File;
      try {
        // Workers run one at a time, whatever path they write for. This queue needs a key of its
        // own, because a turn that waited for another turn of its own path would never end.
        await ('createWritable' in fresh
          ? fillFile(fresh, content)
          : inTurn(WRITING_FOLDER, () => fillInWorker(fresh, bytes)));
        await put(fresh, parent, name, () => writingFolder.removeEntry(fresh.name));
      } catch (error) {
        // A failure to clean up is ignored, so that the caller gets the error that mattered.
        await writingFolder.removeEntry(fresh.name).catch(() => {});
        throw error;
      }
    }).catch((error) => {
      throw writeFailure(error);
    });

  const remove = (path: string) =>
    existing(path, async () => {
      const { folders, name } = split(path);
      await (await folder(folders)).removeEntry(name, { recursive: true });
    });

  const list = (path: string) =>
    existing(path, async () => {
      const entries: ListedFile[] = [];
      // The dummy name `-` is what `split` takes off, so `a/b/-` leaves the folders `a` and `b`,
      // and an empty path leaves the root.
      for await (const { name, kind } of (await folder(split(`${path}/-`).folders)).values())
        entries.push({ name, path: `${path}/${name}`, isFolder: kind === 'directory' });
      return entries;
    });

  const sizesBelow = (path: string) =>
    existing(path, async () => {
      const sizes = new Map<string, number>();
      // Shared by all levels of the walk. When the 64th question goes in, the list is emptied and
      // awaited: 150 files make two batches of 64, and the last 22 are awaited after the walk.
      const asked: Promise<void>[] = [];
      const note = async (own: string, file: File) => {
        const found = await file.getFile().catch((error) => {
          // It was deleted after it was listed.
          if (isMissing(error)) return null;
          throw error;
        });
        if (found) sizes.set(own, found.size);
      };
      const look = async (parent: Folder, above: string): Promise<void> => {
        for await (const entry of parent.values()) {
          const own = `${above}/${entry.name}`;
          if (entry.kind === 'directory') await look(entry as Folder, own);
          // Asking for 40,000 files at once would take hundreds of megabytes.
          else if (asked.push(note(own, entry as File)) === ASKED_AT_ONCE) await Promise.all(asked.splice(0));
        }
      };
      await look(await folder(split(`${path}/-`).folders), path);
      await Promise.all(asked);
      return sizes;
    });

  const move = async (from: string, to: string): Promise<void> => {
    const source = await stat(from);
    if (!source) throw noSuchFile(from);
    const { folders, name } = split(to);
    if (!source.isFolder)
      return put(await fileAt(from), await folder(folders, true), name, () => remove(from));
    // An existing target folder is kept, and the moved entries join what it holds. The source goes
    // last, so if a move fails halfway, the entries not yet moved are still there.
    await folder([...folders, name], true);
    for (const entry of await list(from)) await move(entry.path, `${to}/${entry.name}`);
    await remove(from);
  };

  return {
    stat,
    list,
    sizesBelow,
    write,
    move,
    remove,
    async makeFolder(path) {
      const { folders, name } = split(path);
      await folder([...folders, name], true);
    },
    read: (path, start = 0, end) =>
      existing(path, async () => {
        const file = await (await fileAt(path)).getFile();
        // `end` is exclusive, and without it the rest is read. A range beyond the end is cut: 8 to
        // 20 of a 10-byte file gives 2 bytes.
        return new Uint8Array(await file.slice(start, end).arrayBuffer());
      }),
  };
}

/** Moves a file. Chromium before version 124 refuses that, so its content is written to the new place instead. */
async function put(file: File, parent: Folder, name: string, removeOld: () => Promise<void>): Promise<void> {
  try {
    await file.move(parent, name);
  } catch (error) {
    // Copying can't help if something is missing, or if this page can't write to files directly.
    if (!('createWritable' in file) || isMissing(error)) throw error;
    // True only if the name was surely free. Any other error gives false, so that a failed copy
    // doesn't delete a file that was there before.
    const isNew = await parent.getFileHandle(name).then(() => false, isMissing);
    try {
      await fillFile(await parent.getFileHandle(name, { create: true }), [await file.getFile()]);
    } catch (failure) {
      if (isNew) await parent.removeEntry(name).catch(() => {});
      throw failure;
    }
    // The old file goes only once its content is in the new place.
    await removeOld();
  }
}

/** Safari before version 26 lets only workers write. */
async function fillInWorker({ name }: File, bytes: Uint8Array): Promise<void> {
  const worker = new Worker(new URL('./fileWriter.ts', import.meta.url), { type: 'module' });
  try {
    const { failure } = await new Promise<Filled>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = () => reject(new Error(texts.browserTooOld));
      // The worker gets the file's folder and name rather than its handle. The bytes are copied,
      // not transferred, so the caller's array stays usable.
      worker.postMessage({ folder: WRITING_FOLDER, name, bytes } as Filling);
    });
    // Rebuilt with its name, because callers tell errors apart by that.
    if (failure) throw new DOMException(failure.message, failure.name);
  } finally {
    worker.terminate();
  }
}

/**
 * Removes what an app that died during a write left behind. Recent files stay, because another tab may be writing right
 * now.
 */
async function removeLeftOvers(root: Folder) {
  try {
    const writingFolder = await root.getDirectoryHandle(WRITING_FOLDER);
    for await (const entry of writingFolder.values()) {
      const { lastModified } = await (entry as File).getFile();
      if (Date.now() - lastModified > LEFT_OVER_MS) await writingFolder.removeEntry(entry.name);
    }
  } catch {
    // Nothing was left, or the next start removes it.
  }
}

/** Makes writers of the same path wait for each other. */
function turns() {
  // Holds the end of the latest work for each path; a newcomer starts after it.
  const last = new Map<string, Promise<unknown>>();
  return <T>(path: string, work: () => Promise<T>): Promise<T> => {
    const turn = (last.get(path) ?? Promise.resolve()).then(work);
    // Swallows the failure, so that a failed write doesn't stop the next one. The caller still
    // gets it through `turn`.
    const ended = turn
      .catch(() => {})
      .then(() => {
        // If another writer has queued up meanwhile, the entry is already theirs and must stay, or
        // the next one wouldn't wait for them.
        if (last.get(path) === ended) last.delete(path);
      });
    last.set(path, ended);
    return turn;
  };
}
