import { fileStamp } from '../../base/dates.ts';
import { resultsInOrder } from '../../base/runs.ts';
import { getAllGear } from '../../library/gear/gearStore.ts';
import { getAllActivities } from '../../library/store/activityStore.ts';
import { getDb } from '../../library/store/libraryDatabase.ts';
import { databaseVersion } from '../../library/store/libraryVersions.ts';
import type { Database, SqlRow, SqlValue } from '../../phone/database.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import {
  BUNDLE_FORMAT,
  BUNDLE_VERSION,
  type BundleHead,
  FILES,
  HEAD,
  isKeptFile,
  isKeptSetting,
  SETTINGS,
  tableFile,
} from './bundleContent.ts';
import { isBundledTable } from './bundleRows.ts';
import { type PackedFile, pack, zipped } from './zipWriter.ts';

/** Puts everything that the app keeps into one file. */

/** Receives the progress. Returning false stops the work. */
export type OnStep = (done: number, total: number) => boolean;

/** Returns a function to call at each step. It throws `CANCELLED` once `onStep` returns false. */
export function stepsOf(total: number, onStep: OnStep): () => void {
  let done = 0;
  return () => {
    if (!onStep(done++, total)) throw new CodedError('CANCELLED');
  };
}

export interface SavedAppData {
  activities: number;
  gear: number;
  files: number;
  /** Files that exist but can't be read. */
  unreadable: number;
}

export const timestampName = (time: number = phone().clock.now()): string =>
  `dravik-data-${fileStamp(time)}.talvordata`;

/** Lets the user choose where to save the bundle. A cancelled dialog rejects with its code. */
export async function backupAppDataToFile(onStep: OnStep = () => true): Promise<SavedAppData> {
  const saved: SavedAppData = { activities: 0, gear: 0, files: 0, unreadable: 0 };
  await phone().fileDialogs.saveInPieces(timestampName(), buildAppDataBundle(saved, onStep));
  return saved;
}

/** Yields the archive in pieces and counts its content in `saved`. */
async function* buildAppDataBundle(
  saved: SavedAppData,
  onStep: OnStep,
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const createdAt = phone().clock.now();
  // The tables are read first, because a syncing watch writes files before their activities. A file without an activity
  // becomes one when it is restored, but an activity without its file would have lost its track.
  const tables = await readTables();
  const files = await keptFiles();
  saved.activities = (await getAllActivities()).length;
  saved.gear = (await getAllGear()).length;
  const head: BundleHead = {
    format: BUNDLE_FORMAT,
    version: BUNDLE_VERSION,
    createdAt,
    activities: saved.activities,
    gear: saved.gear,
    databaseVersion: await databaseVersion(await getDb()),
  };
  const texts: [name: string, text: string][] = [
    [HEAD, JSON.stringify(head)],
    [SETTINGS, JSON.stringify(await readSettings())],
    ...Array.from(tables, ([name, rows]): [string, string] => [tableFile(name), rows.join('\n')]),
  ];

  async function* packed(): AsyncGenerator<PackedFile> {
    for (const [name, text] of texts) yield pack(name, new TextEncoder().encode(text));
    const step = stepsOf(files.length, onStep);
    const packFile = async (path: string) => {
      step();
      const bytes = await readFile(path, () => saved.unreadable++);
      if (!bytes) return null;
      saved.files++;
      return pack(FILES + path, bytes as Uint8Array<ArrayBuffer>);
    };
    for await (const file of resultsInOrder(files, packFile)) if (file) yield file;
  }
  yield* zipped(packed(), new Date(createdAt));
}

/** Null for a file that was deleted meanwhile, and for one that exists but can't be read. */
async function readFile(path: string, onUnreadable: () => void): Promise<Uint8Array | null> {
  const { files } = phone();
  const full = `${files.documents}/${path}`;
  try {
    return await files.readBytes(full);
  } catch {
    if (await files.exists(full)) onUnreadable();
    return null;
  }
}

/** The files that belong in a backup, as paths below the documents folder. */
export async function keptFiles(): Promise<string[]> {
  const { documents, exists, list } = phone().files;
  const found: string[] = [];
  const look = async (folder: string): Promise<void> => {
    for (const { path, isFolder } of await list(folder)) {
      if (isFolder) await look(path);
      else found.push(path.slice(documents.length + 1));
    }
  };
  if (await exists(documents)) await look(documents);
  return found.filter(isKeptFile);
}

async function readSettings(): Promise<Record<string, string>> {
  const { preferences } = phone();
  const settings: Record<string, string> = {};
  for (const key of (await preferences.keys()).filter(isKeptSetting)) {
    const text = await preferences.getItem(key);
    if (text !== null) settings[key] = text;
  }
  return settings;
}

/** The rows of each table, as lines of JSON. */
async function readTables(): Promise<Map<string, string[]>> {
  const db = await getDb();
  const names = await db.run<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'");
  const tables = new Map<string, string[]>();
  for (const { name } of names) if (isBundledTable(name)) tables.set(name, await readRows(db, name));
  return tables;
}

/** Few enough to keep the screen responsive. */
const ROWS_AT_ONCE = 1000;
const PLACE = 'place in the table';

async function readRows(db: Database, table: string): Promise<string[]> {
  const lines: string[] = [];
  for (let last: SqlValue = 0; ; ) {
    const rows: SqlRow[] = await db.run(
      `SELECT rowid AS "${PLACE}", * FROM "${table}" WHERE rowid > ? ORDER BY rowid LIMIT ${ROWS_AT_ONCE}`,
      [last],
    );
    for (const { [PLACE]: place = 0, ...row } of rows) {
      lines.push(JSON.stringify(row));
      last = place;
    }
    if (rows.length < ROWS_AT_ONCE) return lines;
  }
}
