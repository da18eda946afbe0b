import { DAY_MS, localDate, utcDay } from '../../base/calendarDays.ts';
import { firstText, isRecord } from '../../phone/answers.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { json, preference, wholeNumber } from '../../phone/preferences.ts';
import {
  activitiesPath,
  getIntervalsIcuCredentials,
  intervalsRecords,
  isWithheld,
} from '../../services/intervalsClient.ts';
import { isImported, localId } from '../../services/intervalsIds.ts';
import { removingGear } from '../gear/activityGear.ts';
import { unlinkAfterAccountChange } from '../gear/gearAccount.ts';
import { importFromIntervals } from '../gear/gearMirror.ts';
import { noteRidesInLog } from '../gear/ridesInLog.ts';
import { deletionReader } from '../outings/deletedOutings.ts';
import { recordingOf, timeOfAll } from '../outings/recording.ts';
import { deleteOwnFiles } from '../outings/unusedFiles.ts';
import { isKnownSport } from '../sports/sportNames.ts';
import { type ActivityRow, getAllRecordings, getRecordingsBegun } from '../store/activityStore.ts';
import { talvorUid } from '../store/activityUid.ts';
import { isJunkActivity } from '../store/junk.ts';
import { loggedActivity } from '../store/loggedActivity.ts';
import { getTalvorTombstones } from '../store/talvorUids.ts';
import { blockingFromServer, getDeletedIds, getDeletedOutings } from './deletedActivities.ts';
import { getRecordingsAround, inTurn, settle, settleNow } from './settle.ts';
import { backfillIntervalsTracks } from './trackBackfill.ts';

export interface IntervalsImportResult {
  imported: number;
  skipped: number;
  /** How many of the skipped ones the service may not share. It only says that they exist. */
  withheld?: number;
}

const QUARTER_HOUR_MS = 900_000;
const FIRST_DAY = '2010-01-01';

const lastAutoSync = preference('intervals.autosync.last', wholeNumber, 0);
const lastFullImport = preference('intervals.autosync.fullImport.v4', wholeNumber, 0);

/** Makes the next background import fetch everything. */
export async function forgetImports(): Promise<void> {
  await lastAutoSync.clear();
  await lastFullImport.clear();
}

/**
 * Imports the service's activities since `oldest`. Without `oldest`, imports all of them, and deletes those that are
 * gone there. Their tracks take far longer, and are fetched by `backfillIntervalsTracks`.
 */
export const importActivitiesFromIntervals = async (oldest?: string): Promise<IntervalsImportResult> =>
  (await importSince(oldest)).result;

/** `isSomeGone`: an activity that the service had is missing from the latest ones. */
async function importSince(oldest?: string): Promise<{ result: IntervalsImportResult; isSomeGone: boolean }> {
  const from = /^\d{4}-\d{2}-\d{2}/.exec(oldest ?? '')?.[0] ?? FIRST_DAY;
  const now = phone().clock.now();
  // This morning's activities may have a date that UTC hasn't reached yet.
  const newest = [utcDay(now), localDate(now)].sort().at(-1);
  await unlinkAfterAccountChange();
  const all = await intervalsRecords(activitiesPath(from, newest), 'activities');
  const available = all.filter((remote) => !isWithheld(remote));
  const rows = available.filter(({ id }) => firstText(id)).map(loggedActivity);
  rows.sort((one, other) => recordingOf(one).startMs - recordingOf(other).startMs);
  const ids = new Set(all.map(({ id }) => localId(id)));
  const missing = await noteReported(ids);
  let imported = 0;
  for (let at = 0; at < rows.length; at += AT_ONCE) imported += await addLogged(rows.slice(at, at + AT_ONCE));
  const isSomeGone = await removeMissing(missing, ids.size, oldest && from);
  await noteRidesInLog(all, from, now);
  const withheld = all.length - available.length;
  const result = { imported, skipped: all.length - imported, ...(withheld && { withheld }) };
  return { result, isSomeGone };
}

/** Other changes to the library can run between two batches of this size. */
const AT_ONCE = 200;

/**
 * Stores each activity of the log as a row. In the list, a device's recording usually replaces it. Returns how many are
 * new in the list.
 */
const addLogged = (logged: readonly ActivityRow[]): Promise<number> =>
  inTurn()(async () => {
    const time = timeOfAll(logged.map(recordingOf));
    const around = await getRecordingsAround(time);
    // If the database was lost, an activity's track may still be here, without a time.
    const known = new Map([...(await getRecordingsBegun(0, 0)), ...around].map((row) => [row.id, row]));
    // Another phone may have shared the log's activity with its local time, but without the time zone.
    const shared = new Set(around.flatMap((row) => (isImported(row) ? [] : talvorUid(row.device, row.date))));
    const isDeleted = await readDeletions();
    const rows = logged.flatMap((row) => {
      const stored = known.get(row.id);
      if (stored) return updatedFromLog(stored, row) ?? [];
      const isJunk = isJunkActivity(row.duration_s, row.distance_m);
      return isJunk || shared.has(talvorUid(row.device, row.date)) || isDeleted(row) ? [] : row;
    });
    for (const row of rows) {
      const stored = known.get(row.id);
      // The file is deleted first. If the app is closed after that, the missing track is fetched again.
      if (stored?.gpx_path && !row.gpx_path) await deleteOwnFiles(stored);
    }
    const stored = await settleNow(time, around, { rows });
    return stored.filter(({ id, beside }) => !beside && !known.get(id)?.date).length;
  });

const FIGURES = ['date', 'start_ms', 'end_ms', 'duration_s', 'distance_m', 'd_plus'] as const;

/** Updates a stored activity from the log. Null if nothing has changed. */
function updatedFromLog(stored: ActivityRow, logged: ActivityRow): ActivityRow | null {
  const row: ActivityRow = {
    ...stored,
    ...Object.fromEntries(FIGURES.map((name) => [name, logged[name]])),
    activity_type: isKnownSport(logged.activity_type) ? logged.activity_type : stored.activity_type,
    energy_kcal: logged.energy_kcal || stored.energy_kcal,
    device: stored.device || logged.device,
  };
  const names = [...FIGURES, 'activity_type', 'energy_kcal', 'device'] as const;
  if (names.every((name) => row[name] === stored[name])) return null;
  // It was cut or joined in the log, so it has another track there.
  const isOther =
    stored.date && Math.abs(row.distance_m - stored.distance_m) > Math.max(50, row.distance_m / 100);
  // With the later time, phones that got the activity from this one adopt the new values.
  return { ...row, updated_at: stored.updated_at + 1, gpx_path: isOther ? '' : stored.gpx_path };
}

/** Returns a function that says whether the user has deleted an activity, even a watch's recording of it. */
async function readDeletions() {
  const isOutingDeleted = deletionReader(await getDeletedOutings());
  const [ids, uids] = [new Set(await getDeletedIds()), new Set(await getTalvorTombstones())];
  return (row: ActivityRow): boolean =>
    isOutingDeleted(recordingOf(row)) || (ids.has(row.id) && uids.has(talvorUid(row.device, row.date)));
}

interface ReportedIds {
  athleteId: string;
  ids: string[];
}

/** The activities that the account had. After a change of account, those that are missing weren't deleted there. */
const reportedIds = preference<ReportedIds>(
  'intervals.told',
  json((value): value is ReportedIds => isRecord(value) && Array.isArray(value.ids)),
  { athleteId: '', ids: [] },
);

/**
 * Returns the ids that the account had before and no longer has. Stores the new ids before the import: if it is
 * interrupted, deletions of what it has already imported are still noticed.
 */
async function noteReported(ids: ReadonlySet<string>): Promise<Set<string>> {
  const { athleteId = '' } = (await getIntervalsIcuCredentials()) ?? {};
  const before = await reportedIds.get();
  const missing = before.athleteId === athleteId ? before.ids.filter((id) => !ids.has(id)) : [];
  await reportedIds.set({ athleteId, ids: [...missing, ...ids] });
  return new Set(missing);
}

/**
 * Removes activities that are gone from the service, unless its answer is suspiciously short. With `firstDay`, removes
 * nothing, and returns whether some are gone.
 */
async function removeMissing(
  missing: ReadonlySet<string>,
  reportedCount: number,
  firstDay?: string,
): Promise<boolean> {
  if (!missing.size) return false;
  const rows = firstDay
    ? await getRecordingsBegun(Date.parse(firstDay) + DAY_MS, phone().clock.now())
    : await getAllRecordings();
  const gone = rows.filter(({ id }) => missing.has(id));
  const isSomeGone = gone.length > 0 && gone.length <= reportedCount;
  if (firstDay || !isSomeGone) return isSomeGone;
  for (const row of gone) {
    const statements = [blockingFromServer(row), removingGear(row.id)];
    // The files are deleted first, because a track that is left behind would become an activity again.
    await deleteOwnFiles(row).catch(() => {});
    await settle(recordingOf(row), { gone: [row.id], statements });
  }
  return false;
}

/**
 * Whether activities of the log lack their date. This happens when the database was lost and only the tracks are left.
 */
const lacksDates = async (): Promise<boolean> =>
  (await getRecordingsBegun(0, 0)).some((row) => isImported(row) && !row.date);

const autoSync = perPhone(() => ({ isRunning: false }));

/**
 * Runs the background import at most once every quarter of an hour, and imports everything once a day. Returns whether
 * it ran.
 */
export async function runIntervalsAutoSync(): Promise<boolean> {
  if (autoSync().isRunning) return false;
  autoSync().isRunning = true;
  try {
    if (!(await getIntervalsIcuCredentials())) return false;
    const now = phone().clock.now();
    if (now - (await lastAutoSync.get()) < QUARTER_HOUR_MS) return false;
    const isDue = now - (await lastFullImport.get()) >= DAY_MS || (await lacksDates());
    if (isDue || (await importSince(localDate(now - 30 * DAY_MS))).isSomeGone) {
      await importActivitiesFromIntervals();
      await lastFullImport.set(now);
    }
    await importFromIntervals({ keepLocalEdits: true }).catch(() => {});
    await backfillIntervalsTracks().catch(() => {});
    // Stored last, so that the next start tries again if the app is closed before the end.
    await lastAutoSync.set(now);
    return true;
  } finally {
    autoSync().isRunning = false;
  }
}
