import { either } from '../../base/language.ts';
import { getDb } from '../../library/store/activityStore.ts';
import { asRecord, isRecord, records } from '../../phone/answers.ts';
import type { Database, SqlRow, SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';
import { pickGpxFile } from '../../phone/userFiles.ts';
import {
  ACTIVITIES_FOLDER,
  type AppDataBundle,
  BUNDLE_FORMAT,
  BUNDLE_VERSION,
  BUNDLED_PREFERENCES,
  isBundledTable,
} from './appDataBundle.ts';
import { buildInsert, rewriteActivityPath } from './bundleRows.ts';

/** Brings a bundle's content into this app, beside and over what is there. */

export interface RestoredAppData {
  activities: number;
  gear: number;
  files: number;
  /** Into which at least one row came. */
  tables: number;
}

export async function restoreAppDataFromFile(): Promise<RestoredAppData> {
  const text = await phone().files.readText(await pickGpxFile());
  let bundle: unknown;
  try {
    bundle = JSON.parse(text);
  } catch {
    throw new Error(
      either(
        'This file could not be read as a dravik backup.',
        'Ce fichier n’a pas pu être lu comme sauvegarde de dravik.',
      ),
    );
  }
  return applyAppDataBundle(bundle);
}

export const isRestorableBundle = (value: unknown): value is AppDataBundle =>
  isRecord(value) &&
  value.format === BUNDLE_FORMAT &&
  typeof value.version === 'number' &&
  value.version <= BUNDLE_VERSION &&
  typeof value.tables === 'object' &&
  value.tables !== null &&
  Array.isArray(value.files);

/** Preferences and files have to be written; a row that this database doesn't take is left out. */
export async function applyAppDataBundle(bundle: unknown): Promise<RestoredAppData> {
  if (!isRestorableBundle(bundle))
    throw new Error(
      either(
        'This file is not a dravik app-data backup.',
        'Ce fichier n’est pas une sauvegarde des données de dravik.',
      ),
    );
  const db = await getDb();
  await restoreExtras(bundle);
  const files = await restoreFiles(bundle);
  const counts = new Map<string, number>();
  for (const [table, rows] of Object.entries(bundle.tables)) {
    if (isBundledTable(table)) counts.set(table, await insertAll(db, statementsFor(table, rows)));
  }
  return {
    activities: counts.get('activities') ?? 0,
    gear: counts.get('gear') ?? 0,
    files,
    tables: [...counts.values()].filter((count) => count > 0).length,
  };
}

async function restoreExtras({ extras }: AppDataBundle): Promise<void> {
  for (const [key, value] of Object.entries(asRecord(extras))) {
    if (BUNDLED_PREFERENCES.includes(key) && typeof value === 'string') {
      await phone().preferences.setItem(key, value);
    }
  }
}

/** A name alone, that stays in the folder. */
const isPlainName = (name: unknown): name is string =>
  typeof name === 'string' && name !== '' && name !== '.' && !/[/\\]|\.\./.test(name);

async function restoreFiles({ files: bundled }: AppDataBundle): Promise<number> {
  const { files } = phone();
  await files.makeFolder(ACTIVITIES_FOLDER);
  let written = 0;
  for (const { name, enc, data } of records(bundled)) {
    if (!isPlainName(name) || typeof data !== 'string') continue;
    const path = `${ACTIVITIES_FOLDER}/${name}`;
    await (enc === 'base64' ? files.writeBase64(path, data) : files.writeText(path, data));
    written++;
  }
  return written;
}

const statementsFor = (table: string, rows: unknown): SqlStatement[] =>
  records(rows).flatMap((row) => {
    const placed = table === 'activities' ? rewriteActivityPath(row as SqlRow, ACTIVITIES_FOLDER) : row;
    return buildInsert(table, placed) ?? [];
  });

const TOGETHER = 500;

/** Many rows at once take a hundredth of the time; where one of them fails, each goes alone. */
async function insertAll(db: Database, statements: readonly SqlStatement[]): Promise<number> {
  let count = 0;
  for (let at = 0; at < statements.length; at += TOGETHER) {
    const some = statements.slice(at, at + TOGETHER);
    try {
      await db.all(some);
      count += some.length;
    } catch {
      for (const { sql, values } of some) {
        const isTaken = await db.run(sql, values).then(
          () => true,
          () => false,
        );
        if (isTaken) count++;
      }
    }
  }
  return count;
}
