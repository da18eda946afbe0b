/** What a backup holds: everything except what is named here, so that nothing added to the app later is forgotten. */

export const BUNDLE_FORMAT = 'talvor-appdata-backup';
/** Version 1 was a single JSON text. Version 2 is a ZIP archive, which may be larger than the memory. */
export const BUNDLE_VERSION = 2;

/** Names of files in the archive. */
export const HEAD = 'backup.json';
export const SETTINGS = 'settings.json';
/** A copy of the documents folder. Unpacking the archive gives the activities' own files. */
export const FILES = 'files/';
/** The file that holds a table of the library, with a line of JSON for each row. */
export const tableFile = (table: string): string => `library/${table}.jsonl`;
export const tableIn = (name: string): string | undefined => /^library\/(\w+)\.jsonl$/.exec(name)?.[1];

export interface BundleHead {
  format: typeof BUNDLE_FORMAT;
  version: number;
  /** Milliseconds. */
  createdAt: number;
  activities: number;
  gear: number;
  /** Figures that were computed from the files are valid only for this version of the database. */
  databaseVersion: number;
}

const beginsWithOneOf = (text: string, beginnings: readonly string[]) =>
  beginnings.some((beginning) => text.startsWith(beginning));

const SETTINGS_LEFT_OUT = new Set([
  // Made or fetched again when needed.
  'activity:longestSwims',
  'activity:zoneGroups',
  'activityList:opened',
  'coach.told',
  'intervals.told',
  'health.wellness',
  'library.corrected',
  'talvor:offlineRegions',
  'weather.namedPlace',
  // Each phone makes its own connections and remembers what it has exchanged.
  'glimra.sync.cfg',
  'intervals.autosync.fullImport.v4',
  'intervals.autosync.last',
  'intervals_no_track_v1',
  'strava.openSignIn',
  // What this phone is doing with a watch.
  'ambit.bleReconnect.v1',
  'ambit.interruptedWrite.v1',
  'ambit.seenWatches.v1',
  'ambit.selectedWatch.v1',
  'fit_reimport_generation_done',
  'fit_reimport_pending',
  'garmin_fits_told_v1',
  'garmin_mtp_seen_v2',
  'talvor_sml_last_status',
  // Notes on this phone's own backups.
  'backup.last',
  'backup.unfinishedRestore',
]);

/** Keys with these prefixes belong to a file, to a virtual device, or to the exchange with the user's server. */
const PREFIXES_LEFT_OUT = ['thumb_v1:', 'speedstats_v4:', 'virtualDesk:', 'talvor.sync.'];

export const isKeptSetting = (key: string): boolean =>
  !SETTINGS_LEFT_OUT.has(key) && !beginsWithOneOf(key, PREFIXES_LEFT_OUT);

/** Copies, unfinished work, orbits that are valid for a week, and the memory of virtual devices. */
const FILES_LEFT_OUT = ['exports/', 'damaged/', 'virtual-devices/', 'gpsorbit.bin', 'glonassorbit.bin'];

/** `path` is relative to the documents folder. */
export const isKeptFile = (path: string): boolean => !beginsWithOneOf(path, FILES_LEFT_OUT);

/** The folder of the activities' files, below the documents folder. */
export const ACTIVITIES = 'activities/';
