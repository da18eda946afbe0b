import { fileStamp } from '../../base/dates.ts';
import { SEEN_KEY } from '../../devices/bike/importDedup.ts';
import { getDb } from '../../library/store/activityStore.ts';
import type { SqlRow } from '../../phone/database.ts';
import { documents } from '../../phone/fileStore.ts';
import { phone } from '../../phone/phone.ts';
import { saveFileAs } from '../../phone/userFiles.ts';
import { PLAN_KEY } from '../../workouts/plan/planStore.ts';
import { isSafeIdent } from './bundleRows.ts';

/** All that the app itself knows, in one file: the database, the activities' files, the plan. */

export const BUNDLE_FORMAT = 'talvor-appdata-backup';
export const BUNDLE_VERSION = 1;

export interface BundledFile {
  name: string;
  enc: 'utf8' | 'base64';
  data: string;
}

export interface AppDataBundle {
  format: typeof BUNDLE_FORMAT;
  version: number;
  createdAt: number;
  tables: Record<string, SqlRow[]>;
  files: BundledFile[];
  /** Stored preferences as they stand. */
  extras: Record<string, string>;
}

export const ACTIVITIES_FOLDER = `${documents}/activities`;
export const BUNDLED_PREFERENCES: readonly string[] = [PLAN_KEY, SEEN_KEY];

const INTERNAL_TABLES = ['sqlite_sequence', 'sqlite_stat1', 'sqlite_stat4', 'android_metadata'];
export const isBundledTable = (name: string): boolean => isSafeIdent(name) && !INTERNAL_TABLES.includes(name);

export async function buildAppDataBundle(): Promise<AppDataBundle> {
  return {
    format: BUNDLE_FORMAT,
    version: BUNDLE_VERSION,
    createdAt: phone().clock.now(),
    tables: await readTables(),
    files: await readActivityFiles(),
    extras: await readExtras(),
  };
}

async function readTables(): Promise<AppDataBundle['tables']> {
  const db = await getDb();
  const names = await db.run<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'");
  const tables: AppDataBundle['tables'] = {};
  for (const { name } of names) {
    if (isBundledTable(name)) tables[name] = await db.run(`SELECT * FROM "${name}"`);
  }
  return tables;
}

async function readActivityFiles(): Promise<BundledFile[]> {
  const { files } = phone();
  const bundled: BundledFile[] = [];
  for (const { name, path, isFolder } of (await files.exists(ACTIVITIES_FOLDER))
    ? await files.list(ACTIVITIES_FOLDER)
    : []) {
    if (isFolder) continue;
    if (name.endsWith('.gpx')) bundled.push({ name, enc: 'utf8', data: await files.readText(path) });
    if (name.endsWith('.fit')) bundled.push({ name, enc: 'base64', data: await files.readBase64(path) });
  }
  return bundled;
}

async function readExtras(): Promise<Record<string, string>> {
  const extras: Record<string, string> = {};
  for (const key of BUNDLED_PREFERENCES) {
    const text = await phone()
      .preferences.getItem(key)
      .catch(() => null);
    if (text) extras[key] = text;
  }
  return extras;
}

export const timestampName = (time: number = phone().clock.now()): string =>
  `dravik-data-${fileStamp(time)}.talvordata`;

/** Lets the user put the bundle where they like; their cancel comes out as a failure with its code. */
export async function backupAppDataToFile(): Promise<{ activities: number; gear: number; files: number }> {
  const { files } = phone();
  const bundle = await buildAppDataBundle();
  const name = timestampName();
  const path = `${files.caches}/${name}`;
  await files.writeText(path, JSON.stringify(bundle));
  try {
    await saveFileAs(path, name, 'application/json');
  } finally {
    files.remove(path).catch(() => {});
  }
  const { activities, gear } = bundle.tables;
  return { activities: activities?.length ?? 0, gear: gear?.length ?? 0, files: bundle.files.length };
}
