import type { Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { counted, writeWhole } from './writeWhole.ts';

/** The endings of the files that SQLite keeps for a database. */
const ENDINGS = ['', '-journal', '-wal'];

type Handle = FileSystemSyncAccessHandle;

const sizeOf = (handle: Handle) => counted(handle.getSize(), Number.MAX_SAFE_INTEGER);

/** A structure in SQLite's own memory. Its fields start with "$". */
interface Struct {
  [field: `$${string}`]: unknown;
  pointer: number;
  dispose(): void;
}
type StructClass = (new (pointer?: number) => Struct) & { structInfo: { sizeof: number } };

export interface DatabaseFiles {
  readonly vfs: string;
  /**
   * Opens a database's files for SQLite, which can't wait for the browser and so reaches only files that are already
   * open. Rejects while somebody else has them: a page that was closed while busy keeps them for a few seconds.
   */
  open(name: string): Promise<void>;
  close(name: string): void;
  /** Whether the browser has deleted an open database. Whatever is written to it is then lost. */
  isGone(name: string): Promise<boolean>;
  /** The bytes of an open database as they are stored. */
  bytes(name: string): Uint8Array<ArrayBuffer>;
  /** Replaces the content of a database that SQLite has closed. */
  replace(name: string, bytes: Uint8Array): void;
}

/**
 * Lets SQLite work on plain files in one folder, which nobody else may have open. SQLite's own file pool
 * (`installOpfsSAHPoolVfs`) hides databases behind names and headers of its own. These plain files can be copied, and
 * salvaged when they are damaged.
 */
export function databaseFiles(sqlite: Sqlite3Static, folder: FileSystemDirectoryHandle): DatabaseFiles {
  const { capi, wasm } = sqlite;
  const handles = new Map<string, Handle>();
  const opened = new Map<number, Handle>();
  const vfs = 'private-files';

  const heap = (at: number, length: number) => wasm.heap8u().subarray(at, at + length);
  const nameAt = (pointer: number) => wasm.cstrToJs(pointer) ?? '';
  const attempt = (action: () => void, failure: number) => {
    try {
      action();
      return 0;
    } catch (error) {
      return (error as Error).name === 'QuotaExceededError' ? capi.SQLITE_FULL : failure;
    }
  };

  const structs = capi as unknown as Record<
    'sqlite3_io_methods' | 'sqlite3_vfs' | 'sqlite3_file',
    StructClass
  >;
  const io = new structs.sqlite3_io_methods();
  io.$iVersion = 1;
  const system = new structs.sqlite3_vfs(capi.sqlite3_vfs_find(null as never) as never);
  const own = new structs.sqlite3_vfs();
  own.$iVersion = 2;
  own.$szOsFile = structs.sqlite3_file.structInfo.sizeof;
  own.$mxPathname = 512;
  for (const field of ['$xRandomness', '$xSleep', '$xCurrentTime', '$xCurrentTimeInt64'] as const) {
    own[field] = system[field];
  }
  system.dispose();

  const ioMethods = {
    xCheckReservedLock(_file: number, out: number) {
      wasm.poke32(out, 0);
      return 0;
    },
    xClose(file: number) {
      const handle = opened.get(file);
      opened.delete(file);
      return attempt(() => handle?.flush(), capi.SQLITE_IOERR_CLOSE);
    },
    xDeviceCharacteristics: () => capi.SQLITE_IOCAP_UNDELETABLE_WHEN_OPEN,
    xFileControl: () => capi.SQLITE_NOTFOUND,
    xFileSize(file: number, out: number) {
      return attempt(() => wasm.poke64(out, BigInt(sizeOf(opened.get(file)!))), capi.SQLITE_IOERR_FSTAT);
    },
    xLock: () => 0,
    xRead(file: number, to: number, length: number, at: bigint) {
      let read = 0;
      const failed = attempt(() => {
        read = counted(opened.get(file)!.read(heap(to, length), { at: Number(at) }), length);
      }, capi.SQLITE_IOERR_READ);
      if (failed || read === length) return failed;
      heap(to + read, length - read).fill(0);
      return capi.SQLITE_IOERR_SHORT_READ;
    },
    xSectorSize: () => 4096,
    xSync: (file: number) => attempt(() => opened.get(file)!.flush(), capi.SQLITE_IOERR_FSYNC),
    xTruncate: (file: number, size: bigint) =>
      attempt(() => opened.get(file)!.truncate(Number(size)), capi.SQLITE_IOERR_TRUNCATE),
    xUnlock: () => 0,
    xWrite(file: number, from: number, length: number, at: bigint) {
      let written = 0;
      const failed = attempt(() => {
        written = counted(opened.get(file)!.write(heap(from, length), { at: Number(at) }), length);
      }, capi.SQLITE_IOERR_WRITE);
      return failed || (written === length ? 0 : capi.SQLITE_FULL);
    },
  };
  const vfsMethods = {
    // An empty file counts as missing: the handles stay open, so nothing can be deleted.
    xAccess(_vfs: number, name: number, _flags: number, out: number) {
      const handle = handles.get(nameAt(name));
      return attempt(() => wasm.poke32(out, handle && sizeOf(handle) ? 1 : 0), capi.SQLITE_IOERR_ACCESS);
    },
    xDelete: (_vfs: number, name: number) =>
      attempt(() => handles.get(nameAt(name))?.truncate(0), capi.SQLITE_IOERR_DELETE),
    xFullPathname: (_vfs: number, name: number, size: number, out: number) =>
      wasm.cstrncpy(out, name, size) < size ? 0 : capi.SQLITE_CANTOPEN,
    xGetLastError: () => 0,
    xOpen(_vfs: number, name: number, file: number, flags: number, outFlags: number) {
      const handle = handles.get(nameAt(name));
      if (!handle) return capi.SQLITE_CANTOPEN;
      opened.set(file, handle);
      const struct = new structs.sqlite3_file(file);
      struct.$pMethods = io.pointer;
      struct.dispose();
      if (outFlags) wasm.poke32(outFlags, flags);
      return 0;
    },
  };
  sqlite.vfs.installVfs({
    io: { struct: io as never, methods: ioMethods as never },
    vfs: { struct: own as never, methods: vfsMethods as never, name: vfs },
  });

  const close = (name: string) => {
    for (const ending of ENDINGS) {
      handles.get(name + ending)?.close();
      handles.delete(name + ending);
    }
  };
  return {
    vfs,
    close,
    async open(name) {
      try {
        for (const ending of ENDINGS) {
          const file = await folder.getFileHandle(name + ending, { create: true });
          handles.set(name + ending, await file.createSyncAccessHandle());
        }
      } catch (error) {
        close(name);
        throw error;
      }
    },
    isGone: (name) =>
      folder.getFileHandle(name).then(
        () => false,
        (error) => error.name === 'NotFoundError',
      ),
    bytes(name) {
      const handle = handles.get(name)!;
      const bytes = new Uint8Array(sizeOf(handle));
      handle.read(bytes, { at: 0 });
      return bytes;
    },
    replace(name, bytes) {
      for (const ending of ENDINGS) handles.get(name + ending)!.truncate(0);
      writeWhole(handles.get(name)!, bytes);
    },
  };
}
