/** What a backup holds: everything but what is named here. So nothing that comes to the app later is forgotten. */

export const BUNDLE_FORMAT = 'talvor-appdata-backup';
/** 1 was a single JSON text. Since then a bundle is a ZIP archive, which may be larger than the memory. */
export const BUNDLE_VERSION = 2;

/** In the archive. */
export const HEAD = 'backup.json';
export const SETTINGS = 'settings.json';
/** The documents folder as it stands: whoever unpacks the archive finds the activities' own files there. */
export const FILES = 'files/';
/** A table of the library has a line of JSON for each row. */
export const tableFile = (table: string): string => `library/${table}.jsonl`;
export const tableIn = (name: string): string | undefined => /^library\/(\w+)\.jsonl$/.exec(name)?.[1];

export interface BundleHead {
  format: typeof BUNDLE_FORMAT;
  version: number;
  /** Milliseconds. */
  createdAt: number;
  activities: number;
  gear: number;
  /** What was read of the files holds for apps with this version of the database. */
  databaseVersion: number;
}

const beginsWithOneOf = (text: string, beginnings: readonly string[]) =>
  beginnings.some((beginning) => text.startsWith(beginning));

const SETTINGS_LEFT_OUT = new Set([
  // Made or fetched again when they are needed.
  'activity:longestSwims',
  'activity:zoneGroups',
  'activityList:opened',
  'coach.told',
  'intervals.told',
  'health.wellness',
  'talvor:offlineRegions',
  'weather.namedPlace',
  // Connections are made anew on each phone, and what was exchanged so far holds for this one.
  'glimra.sync.cfg',
  'intervals.autosync.fullImport.v4',
  'intervals.autosync.last',
  'intervals_no_track_v1',
  'strava.openSignIn',
  // What this phone has going on with a watch.
  'ambit.bleReconnect.v1',
  'ambit.interruptedWrite.v1',
  'ambit.seenWatches.v1',
  'ambit.selectedWatch.v1',
  'fit_reimport_generation_done',
  'fit_reimport_pending',
  'garmin_fits_told_v1',
  'garmin_mtp_seen_v2',
  'talvor_sml_last_status',
  // Of this phone's own backups.
  'backup.last',
  'backup.unfinishedRestore',
]);

/** Each followed by what it is of: a file, a virtual device, or any note on what was exchanged with the user's server. */
const FAMILIES_LEFT_OUT = ['thumb_v1:', 'speedstats_v4:', 'virtualDesk:', 'talvor.sync.'];

export const isKeptSetting = (key: string): boolean =>
  !SETTINGS_LEFT_OUT.has(key) && !beginsWithOneOf(key, FAMILIES_LEFT_OUT);

/** Copies of what is elsewhere, work under way, orbits that hold for a week, and the memory of virtual devices. */
const FILES_LEFT_OUT = ['exports/', 'damaged/', 'virtual-devices/', 'gpsorbit.bin', 'glonassorbit.bin'];

/** `path`: below the documents folder. */
export const isKeptFile = (path: string): boolean => !beginsWithOneOf(path, FILES_LEFT_OUT);

/** Where activities have their files, below the documents folder. */
export const ACTIVITIES = 'activities/';
