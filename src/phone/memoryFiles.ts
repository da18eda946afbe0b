import { type FileStore, noSuchFile } from './fileStore.ts';
import { type FileEntry, fileNameOf } from './files.ts';

const parentOf = (path: string) => path.slice(0, path.lastIndexOf('/'));

export function memoryFiles(): FileStore {
  const folder = Symbol('folder');
  const nodes = new Map<string, Uint8Array | typeof folder>();

  const entry = (path: string): FileEntry | null => {
    const node = nodes.get(path);
    if (node === undefined) return null;
    const isFolder = node === folder;
    return { name: fileNameOf(path), path, isFolder, size: isFolder ? 0 : node.length };
  };
  const makeFolder = (path: string) => {
    if (!path) return;
    if (nodes.has(path) && nodes.get(path) !== folder) throw new Error(`A file is in the way: ${path}`);
    makeFolder(parentOf(path));
    if (!nodes.has(path)) nodes.set(path, folder);
  };
  const existing = (path: string) => {
    const node = nodes.get(path);
    if (node === undefined) throw noSuchFile(path);
    return node;
  };
  const below = (path: string) => [...nodes.keys()].filter((other) => other.startsWith(`${path}/`));

  const folderAt = (path: string) => {
    if (existing(path) !== folder) throw new Error(`Not a folder: ${path}`);
    return below(path).map((other) => entry(other)!);
  };

  return {
    stat: async (path) => entry(path),
    makeFolder: async (path) => makeFolder(path),
    list: async (path) =>
      folderAt(path)
        .filter((other) => parentOf(other.path) === path)
        .map(({ size: _, ...listed }) => listed),
    sizesBelow: async (path) =>
      new Map(folderAt(path).flatMap((one) => (one.isFolder ? [] : [[one.path, one.size]]))),
    async read(path, start, end) {
      const node = existing(path);
      if (node === folder) throw new Error(`Not a file: ${path}`);
      return node.slice(start, end);
    },
    async write(path, bytes) {
      if (nodes.get(path) === folder) throw new Error(`A folder is in the way: ${path}`);
      makeFolder(parentOf(path));
      nodes.set(path, bytes.slice());
    },
    async move(from, to) {
      existing(from);
      makeFolder(parentOf(to));
      for (const path of [from, ...below(from)]) {
        nodes.set(to + path.slice(from.length), nodes.get(path)!);
        nodes.delete(path);
      }
    },
    async remove(path) {
      existing(path);
      for (const gone of [path, ...below(path)]) nodes.delete(gone);
    },
  };
}
