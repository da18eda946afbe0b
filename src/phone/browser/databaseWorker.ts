import sqlite3InitModule, { type Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm';
import type { SqlRow, SqlStatement, SqlValue } from '../database.ts';
import { documents } from '../fileStore.ts';
import { runSql, runSqlTogether } from '../sqlHandle.ts';
import { type DatabaseFiles, databaseFiles } from './databaseFiles.ts';
import { salvage } from './salvage.ts';
import type { StorageTrouble } from './storageTrouble.ts';
import { untilItWorks } from './untilItWorks.ts';
import { writeWhole } from './writeWhole.ts';

/** `isKept` is false where the browser stores nothing for the page and the databases live in memory. */
export type Order = { id: number; name: string; isKept: boolean } & (
  | { sql: string; values?: readonly SqlValue[] }
  | { statements: readonly SqlStatement[] }
);

export type Report =
  | { id: number; rows: SqlRow[] }
  | { id: number; failure: string; isFull: boolean }
  /** Says which tab holds the databases. While it is another one, orders wait. */
  | { holder: 'other' | 'own' }
  /** A database can't be opened at the moment. Orders wait until it can. */
  | { trouble: StorageTrouble }
  /** The browser has deleted the databases while they were open. */
  | { gone: boolean }
  | { damaged: { name: string; copy: string; rows: number; wasInUse: boolean } };

const post = (report: Report) => postMessage(report);
// SQLite also tries a file system that isn't used here, and would warn at each start that it is missing.
Object.assign(globalThis, {
  sqlite3ApiConfig: {
    warn(...said: unknown[]) {
      if (!String(said[0]).includes('install OPFS')) console.warn(...said);
    },
  },
});
const loaded = sqlite3InitModule();
const open = new Map<string, SqliteDatabase>();
let files: DatabaseFiles | undefined;

// Runs one order after the other. Between two orders, the databases may pass to another tab.
let last: Promise<unknown> = Promise.resolve();
const inTurn = (work: () => Promise<unknown>) => {
  last = last.then(work).catch(console.error);
};

addEventListener('message', ({ data }: MessageEvent<Order | 'take'>) => {
  if (data === 'take') return takeOver();
  inTurn(() => carryOut(data));
  clearTimeout(quiet);
  quiet = setTimeout(() => inTurn(settle), QUIET_MS);
});

const QUIET_MS = 2000;
let quiet: ReturnType<typeof setTimeout> | undefined;

/**
 * Moves the latest changes from SQLite's log into the databases. Both are equally safe, but one damaged spot in the log
 * silently loses everything after it, while nearly all of a damaged database can be salvaged.
 */
async function settle() {
  for (const db of open.values()) {
    try {
      db.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    } catch {
      // On a full device the changes stay in the log. The next order reports any damage.
    }
  }
}

async function carryOut(order: Order) {
  const { id, name } = order;
  try {
    await hold();
    const run = (db: SqliteDatabase) => {
      if ('sql' in order) return runSql(db, order.sql, order.values);
      runSqlTogether(db, order.statements);
      return [];
    };
    const db = open.get(name) ?? (await openDatabase(order));
    if (await isGone(name)) return;
    try {
      post({ id, rows: run(db) });
    } catch (error) {
      if (!isDamage(error) || !files) throw error;
      post({ id, rows: run(await repair(name, db, true)) });
    }
  } catch (error) {
    lookedAt = 0;
    if (await isGone(name)) return;
    post({ id, failure: (error as Error).message, isFull: isFull(error) });
  }
}

const LOOK_AGAIN_MS = 10_000;
let lookedAt = 0;

/**
 * A browser that clears the app's data doesn't tell the open page, and silently drops its changes. The page has to be
 * reloaded, and its orders wait for that.
 */
async function isGone(name: string): Promise<boolean> {
  if (!files || !open.has(name) || Date.now() - lookedAt < LOOK_AGAIN_MS) return false;
  lookedAt = Date.now();
  const gone = await files.isGone(name);
  if (gone) post({ gone });
  return gone;
}

const resultCode = (error: unknown) => Number((error as { resultCode?: number }).resultCode ?? 0);

/** SQLITE_FULL, or the browser's own name for it. */
const isFull = (error: unknown) =>
  (resultCode(error) & 0xff) === 13 || (error as Error).name === 'QuotaExceededError';

/** SQLITE_CORRUPT and SQLITE_NOTADB, with their extended codes. */
const isDamage = (error: unknown) => [11, 26].includes(resultCode(error) & 0xff);

/** A database that can't be opened right now isn't empty: the app waits for it. */
async function openDatabase({ name, isKept }: Order): Promise<SqliteDatabase> {
  const sqlite = await loaded;
  if (!isKept) {
    const db = new sqlite.oo1.DB(':memory:');
    open.set(name, db);
    return db;
  }
  const attempt = async () => {
    files ??= databaseFiles(sqlite, await databasesFolder());
    await files.open(name);
    return connect(name, files);
  };
  return untilItWorks(attempt, (failure) =>
    post({ trouble: failure ? (isFull(failure) ? 'full' : 'shut') : null }),
  );
}

async function connect(name: string, { vfs, close }: DatabaseFiles): Promise<SqliteDatabase> {
  const { oo1 } = await loaded;
  const db = new oo1.DB({ filename: name, flags: 'c', vfs });
  try {
    db.exec(`PRAGMA locking_mode=exclusive; PRAGMA journal_mode=wal; PRAGMA temp_store=memory;
      PRAGMA cache_size=-16000; SELECT count(*) FROM sqlite_master`);
  } catch (error) {
    if (isDamage(error)) return repair(name, db, false);
    db.close();
    close(name);
    throw error;
  }
  open.set(name, db);
  return db;
}

async function databasesFolder(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  return root.getDirectoryHandle('Databases', { create: true });
}

/** Keeps the damaged file as a copy, and continues with what could be read from it. */
async function repair(name: string, damaged: SqliteDatabase, wasInUse: boolean): Promise<SqliteDatabase> {
  const { oo1, capi } = await loaded;
  open.delete(name);
  const fresh = new oo1.DB(':memory:');
  const rows = salvage(damaged, fresh);
  const isEmpty = !fresh.selectValue('SELECT count(*) FROM sqlite_master');
  const bytes = isEmpty ? new Uint8Array() : capi.sqlite3_js_db_export(fresh);
  fresh.close();
  damaged.close();
  let copy: string;
  try {
    copy = await putAside(name, files!.bytes(name));
    files!.replace(name, bytes);
  } catch (error) {
    // If there is no room for the copy, nothing is changed, and the next order tries again.
    files!.close(name);
    throw error;
  }
  const db = await connect(name, files!);
  post({ damaged: { name, copy, rows, wasInUse } });
  return db;
}

async function putAside(name: string, bytes: Uint8Array<ArrayBuffer>): Promise<string> {
  const folders = [documents.slice(1), 'damaged'];
  let folder = await navigator.storage.getDirectory();
  for (const part of folders) folder = await folder.getDirectoryHandle(part, { create: true });
  const copy = `${new Date().toISOString().replace(/\D/g, '').slice(0, 14)}-${name}`;
  const handle = await (await folder.getFileHandle(copy, { create: true })).createSyncAccessHandle();
  try {
    writeWhole(handle, bytes);
    handle.close();
  } catch (error) {
    handle.close();
    await folder.removeEntry(copy);
    throw error;
  }
  return `/${folders.join('/')}/${copy}`;
}

// Only one tab holds the databases. The browser's lock decides which, and another tab can ask for them over a channel.
const LOCK = 'databases';
const ANSWER_MS = 4000;
const tabs = new BroadcastChannel(LOCK);
let release: (() => void) | undefined;
let held: Promise<void> | undefined;

function hold(): Promise<void> {
  // Pages over plain http have neither locks nor lasting storage to protect.
  if (!navigator.locks) return Promise.resolve();
  held ??= new Promise((resolve) => {
    const lock = navigator.locks.request(LOCK, () => {
      post({ holder: 'own' });
      resolve();
      return new Promise<void>((done) => {
        release = done;
      });
    });
    tabs.postMessage('who');
    expectHold();
    // Where the browser blocks all storage for the page, it refuses the lock too.
    lock.catch(() => {
      clearTimeout(answerLimit);
      resolve();
    });
  });
  return held;
}

tabs.addEventListener('message', ({ data }) => {
  if (data === 'who' && release) tabs.postMessage('mine');
  if (data === 'mine' && held && !release) post({ holder: 'other' });
  if (data === 'give' && release) inTurn(handOver);
});

function takeOver() {
  tabs.postMessage('give');
  expectHold();
}

let answerLimit: ReturnType<typeof setTimeout> | undefined;

/** Phones suspend tabs that aren't visible. Such a tab may hold the databases and not answer. */
function expectHold() {
  clearTimeout(answerLimit);
  answerLimit = setTimeout(() => {
    if (!release) post({ holder: 'other' });
  }, ANSWER_MS);
}

async function handOver() {
  if (!release) return;
  for (const [name, db] of open) {
    db.close();
    files?.close(name);
  }
  open.clear();
  release();
  release = undefined;
  held = undefined;
  post({ holder: 'other' });
  // This tab gets the databases back when the other one is closed.
  hold();
}
