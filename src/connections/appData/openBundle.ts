/*
 * Opens a backup of either format and presents both as an `AppDataBundle`. `openZip` decides the
 * way: an archive goes to `openArchive`, anything else is read as text by `openText`. Both check
 * the head with `expectKnown` before they look at the content, and throw a message for the user if
 * it doesn't fit. Settings, rows and files are handed out as functions, so damage in them shows
 * when they are called, not on opening. Paths and setting keys are filtered here, whereas the
 * fields of rows are passed on as they are.
 */
import { base64ToBytes } from '../../base/bytes.ts';
import { either } from '../../base/language.ts';
import { type Answer, asRecord, isRecord, numberOr0, records } from '../../phone/answers.ts';
import {
  ACTIVITIES,
  BUNDLE_FORMAT,
  BUNDLE_VERSION,
  FILES,
  HEAD,
  isKeptFile,
  isKeptSetting,
  SETTINGS,
  tableIn,
} from './bundleContent.ts';
import { ifDamaged, openZip, type ZipArchive, type ZippedFile } from './zipReader.ts';

type Portions = AsyncIterable<Answer[]>;

/** The backup in a picked file. It may be anybody's file, so its content isn't trusted. */
export interface AppDataBundle {
  /** Milliseconds; 0 if the file doesn't say. */
  createdAt: number;
  /**
   * An archive's own statement, not a count of its rows; 0 if it doesn't say. For version 1, the
   * rows are counted.
   */
  activities: number;
  gear: number;
  /**
   * 0 for version 1, or if the head doesn't say.
   */
  databaseVersion: number;
  /** False when the end of the file is missing. */
  isWhole: boolean;
  /** Stored texts by key. */
  settings(): Promise<ReadonlyMap<string, string>>;
  /** For each table, a function that reads its rows in portions and fails where the file is damaged. */
  tables: ReadonlyMap<string, () => Portions>;
  /** Functions that read the files, by path below the documents folder. */
  files: ReadonlyMap<string, () => Promise<Uint8Array>>;
}

/**
 * Rejects if the file isn't a backup or comes from a newer version. A file of version 1 is held in
 * memory as a whole.
 */
export async function openBundle(file: Blob): Promise<AppDataBundle> {
  const archive = await openZip(file);
  return archive ? openArchive(archive) : openText(await file.text());
}

async function openArchive({ files: packed, isWhole }: ZipArchive): Promise<AppDataBundle> {
  const files = withoutFolderAround(packed);
  const byName = new Map(files.map(({ name, read }) => [name, read]));
  // Undefined if the archive has no such entry; rejects if the entry is damaged.
  const textOf = async (name: string) => {
    const bytes = await byName.get(name)?.();
    return bytes && new TextDecoder().decode(bytes);
  };
  // A damaged head becomes an empty text, which `parse` reports as unreadable. A missing one
  // becomes `{}`, which parses but has no format, so `expectKnown` says that it isn't a backup.
  const head = expectKnown(parse((await textOf(HEAD).catch(ifDamaged(() => ''))) ?? '{}'));
  return {
    createdAt: numberOr0(head.createdAt),
    activities: numberOr0(head.activities),
    gear: numberOr0(head.gear),
    databaseVersion: numberOr0(head.databaseVersion),
    isWhole,
    // Missing settings give an empty map, but damaged ones reject, so that the caller can tell the
    // two apart.
    settings: async () => settingsIn(parse((await textOf(SETTINGS)) ?? '{}')),
    tables: new Map(
      files.flatMap(({ name, read }) => {
        // For example, `library/gear.jsonl` gives `gear`; entries that aren't tables give
        // undefined.
        const table = tableIn(name);
        return table ? [[table, () => rowsIn(read)] as const] : [];
      }),
    ),
    files: new Map(
      files.flatMap(({ name, read }) => {
        // Entries outside `files/` get an empty path, which `isSafePath` refuses, as it does the
        // entry of a folder, whose path ends with a slash.
        const path = name.startsWith(FILES) ? name.slice(FILES.length) : '';
        if (!isSafePath(path)) return [];
        return [[path, read] as const];
      }),
    ),
  };
}

/** A backup that was unpacked and packed again may hold everything inside a folder. */
function withoutFolderAround(files: readonly ZippedFile[]): readonly ZippedFile[] {
  // The added slash lets `backup.json` match as well as `my data/backup.json`, but not `my
  // data/._backup.json`.
  const heads = files.map(({ name }) => name).filter((name) => `/${name}`.endsWith(`/${HEAD}`));
  // The shortest name wins, because the documents may hold a `backup.json` of their own further
  // down. `my data/backup.json` gives the folder `my data/`.
  const folder = heads.toSorted((a, b) => a.length - b.length)[0]?.slice(0, -HEAD.length);
  // Empty if the head is at the top, undefined if there is none.
  if (!folder) return files;
  // Drops what lies beside the folder.
  return files.flatMap(({ name, read }) =>
    name.startsWith(folder) ? [{ name: name.slice(folder.length), read }] : [],
  );
}

/** A bundle of version 1. */
function openText(text: string): AppDataBundle {
  const bundle = expectKnown(parse(text));
  const { tables, files } = bundle;
  if (!isRecord(tables) || !Array.isArray(files)) throw notOurFile();
  return {
    createdAt: numberOr0(bundle.createdAt),
    activities: records(tables.activities).length,
    gear: records(tables.gear).filter(({ deleted }) => !deleted).length,
    databaseVersion: 0,
    isWhole: true,
    settings: async () => settingsIn(bundle.extras),
    tables: new Map(Object.entries(tables).map(([name, rows]) => [name, () => portionsOf(records(rows))])),
    files: new Map(
      records(files).flatMap(({ name, enc, data }) => {
        // Version 1 gives bare file names, all meant for the activities' folder: `ride 1%.gpx`
        // becomes `activities/ride 1%.gpx`. The check comes after joining, so `../` in a name is
        // caught.
        const path = `${ACTIVITIES}${name}`;
        if (typeof name !== 'string' || typeof data !== 'string' || !isSafePath(path)) return [];
        const read = async () => (enc === 'base64' ? base64ToBytes(data) : new TextEncoder().encode(data));
        return [[path, read] as const];
      }),
    ),
  };
}

/**
 * Whether a path stays inside the documents folder and belongs in a backup. Names that start with a dot lead out of the
 * folder, or are a computer's own notes on it.
 */
const isSafePath = (path: string): boolean =>
  path.split('/').every((part) => /^[^.\\\0][^\\\0]{0,199}$/.test(part)) && isKeptFile(path);

/**
 * Applies the same rule as `isKeptSetting` gives for backups, so a file can't bring in settings
 * that belong to one phone.
 */
const settingsIn = (value: unknown): Map<string, string> =>
  new Map(
    Object.entries(asRecord(value)).filter(
      (entry): entry is [string, string] => typeof entry[1] === 'string' && isKeptSetting(entry[0]),
    ),
  );

const ROWS_AT_ONCE = 500;

/**
 * 1200 items give portions of 500, 500 and 200; an empty list gives none.
 */
async function* portionsOf<Item>(items: readonly Item[]): AsyncGenerator<Item[]> {
  for (let at = 0; at < items.length; at += ROWS_AT_ONCE) yield items.slice(at, at + ROWS_AT_ONCE);
}

/**
 * Unpacks the whole table first, so damaged bytes fail before any row is handed out. Lines are
 * parsed portion by portion, so a bad line fails after the portions before it.
 */
async function* rowsIn(read: () => Promise<Uint8Array>): Portions {
  const lines = new TextDecoder()
    .decode(await read())
    .split('\n')
    .filter(Boolean);
  for await (const some of portionsOf(lines)) yield records(some.map((line) => JSON.parse(line)));
}

const isRestorableBundle = (head: unknown): head is Answer =>
  isRecord(head) &&
  head.format === BUNDLE_FORMAT &&
  typeof head.version === 'number' &&
  head.version <= BUNDLE_VERSION;

/**
 * Tells a newer backup from a foreign file, because an update helps only with the first. A version
 * that isn't a number, such as `'1'`, counts as foreign.
 */
function expectKnown(head: unknown): Answer {
  if (isRestorableBundle(head)) return head;
  if (isRecord(head) && head.format === BUNDLE_FORMAT && numberOr0(head.version) > BUNDLE_VERSION) {
    throw new Error(
      either(
        'This backup comes from a newer version of the app. Update the app, then restore it.',
        'Cette sauvegarde vient d’une version plus récente de l’app. Mettez l’app à jour, puis restaurez-la.',
      ),
    );
  }
  throw notOurFile();
}

const wrongFile = (english: string, french: string) =>
  new Error(
    either(
      `${english} The names of backups begin with “dravik-data”.`,
      `${french} Le nom des sauvegardes commence par « dravik-data ».`,
    ),
  );

const notOurFile = () =>
  wrongFile(
    'This file is not a dravik app-data backup.',
    'Ce fichier n’est pas une sauvegarde des données de dravik.',
  );

/**
 * For texts whose failure the user should read about. `rowsIn` doesn't use it, so a bad row gives
 * the plain syntax error.
 */
function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw wrongFile(
      'This file could not be read as a dravik backup.',
      'Ce fichier n’a pas pu être lu comme une sauvegarde de dravik.',
    );
  }
}
