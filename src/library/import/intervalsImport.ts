import { DAY_MS, localDate, utcDay } from '../../base/calendarDays.ts';
import { type Answer, firstText } from '../../phone/answers.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { preference, wholeNumber } from '../../phone/preferences.ts';
import {
  activitiesPath,
  getIntervalsIcuCredentials,
  intervalsRecords,
  isWithheld,
} from '../../services/intervalsClient.ts';
import { isImported, localId } from '../../services/intervalsIds.ts';
import { importFromIntervals } from '../gear/gearMirror.ts';
import { noteRidesInLog } from '../gear/ridesInLog.ts';
import { deletedOutings } from '../outings/deletedOutings.ts';
import { recordingsByDay } from '../outings/recordingsByDay.ts';
import { type Recording, recordingOf } from '../outings/sameOuting.ts';
import { isJunkActivity } from '../sports/sportNames.ts';
import {
  type ActivityRow,
  getAllRecordings,
  markActivitiesSynced,
  updateImportedActivity,
} from '../store/activityStore.ts';
import { talvorUid } from '../store/activityUid.ts';
import { getDeletedIds, getDeletedOutings, removeImportedActivity } from '../store/deletedActivities.ts';
import { getTalvorTombstones } from '../store/talvorUids.ts';
import { hasGrown, takeGrown } from './grownLogActivity.ts';
import { comparesInTurn, recordingFinder, rejectTwin, removeFiles } from './importedTwins.ts';
import { loggedActivity } from './loggedActivity.ts';
import { backfillIntervalsTracks } from './trackBackfill.ts';

export interface IntervalsImportResult {
  imported: number;
  skipped: number;
  /** Of those skipped: the service may tell no more of them than that they are there. */
  withheld?: number;
}

const QUARTER_HOUR_MS = 900_000;
const FIRST_DAY = '2010-01-01';

const lastAutoSync = preference('intervals.autosync.last', wholeNumber, 0);
const lastFullImport = preference('intervals.autosync.fullImport.v4', wholeNumber, 0);

/** The next background import brings everything. */
export async function forgetImports(): Promise<void> {
  await lastAutoSync.clear();
  await lastFullImport.clear();
}

/** Brings the service's activities since `oldest` into the library; without it all of them, pruning too. */
export async function importActivitiesFromIntervals(oldest?: string): Promise<IntervalsImportResult> {
  const from = /^\d{4}-\d{2}-\d{2}/.exec(oldest ?? '')?.[0] ?? FIRST_DAY;
  const now = phone().clock.now();
  // This morning's activities carry a day that UTC may not have reached yet.
  const newest = [utcDay(now), localDate(now)].sort().at(-1);
  const all = await intervalsRecords(activitiesPath(from, newest), 'activities');
  await noteRidesInLog(all, from, now);
  const remotes = all.filter((remote) => !isWithheld(remote));

  const result = await comparesInTurn()(async () => {
    const rows = await getAllRecordings();
    const importedRows = new Map(rows.filter(isImported).map((row) => [row.id, row]));
    const ownRecordingOf = recordingFinder(rows.filter((row) => !isImported(row)));
    if (oldest === undefined) await prune(importedRows, all);
    return takeOver(remotes, importedRows, ownRecordingOf);
  });
  await backfillIntervalsTracks(40).catch(() => {});
  const withheld = all.length - remotes.length;
  return withheld ? { imported: result.imported, skipped: result.skipped + withheld, withheld } : result;
}

const idNumber = (remote: Answer): number => Number(String(remote.id ?? '').replace(/\D/g, ''));

/** Removes rows that are gone from the service, unless the answer is suspiciously short. */
async function prune(importedRows: Map<string, ActivityRow>, remotes: readonly Answer[]): Promise<void> {
  if (remotes.length === 0 || remotes.length < importedRows.size / 2) return;
  const present = new Set(remotes.map(({ id }) => localId(id)));
  for (const row of [...importedRows.values()].filter(({ id }) => !present.has(id))) {
    await removeFiles(row);
    await removeImportedActivity(row);
    importedRows.delete(row.id);
  }
}

async function takeOver(
  remotes: readonly Answer[],
  importedRows: ReadonlyMap<string, ActivityRow>,
  ownRecordingOf: ReturnType<typeof recordingFinder>,
): Promise<IntervalsImportResult> {
  const fresh: ActivityRow[] = [];
  const isDeleted = await deletionReader();
  const seen = recordingsByDay();
  for (const remote of [...remotes].sort((a, b) => idNumber(a) - idNumber(b))) {
    if (!firstText(remote.id)) continue;
    const row = loggedActivity(remote);
    const recording = recordingOf(row);
    const isJunk = isJunkActivity(row.duration_s, row.distance_m);
    const stored = importedRows.get(row.id);
    const ownId = ownRecordingOf(row);
    if (ownId !== undefined || seen.find(recording)) {
      if (stored) await rejectTwin(stored, ownId);
      continue;
    }
    // Of what was lost with the database, its track is there at most.
    if (stored && !stored.date) fresh.push({ ...row, gpx_path: stored.gpx_path });
    else if (stored && hasGrown(stored, row)) await takeGrown(stored, row).catch(() => {});
    else if (stored) await refresh(stored, row, firstText(remote.type) !== '');
    else if (isJunk || isDeleted(row, recording)) continue;
    else fresh.push(row);
    if (!isJunk) seen.add(recording);
  }
  await markActivitiesSynced(fresh);
  return { imported: fresh.length, skipped: remotes.length - fresh.length };
}

/** What the user has deleted stays away, also if a watch told it. What was once taken for a double is judged anew. */
async function deletionReader() {
  const outings = deletedOutings(await getDeletedOutings());
  const [ids, uids] = [new Set(await getDeletedIds()), new Set(await getTalvorTombstones())];
  return ({ id, device, date }: ActivityRow, recording: Recording): boolean =>
    outings.find(recording) !== undefined || (ids.has(id) && uids.has(talvorUid(device, date)));
}

/** Takes an energy that was missing, and the sport when the service has another one. */
async function refresh(stored: ActivityRow, remote: ActivityRow, hasType: boolean): Promise<void> {
  const remoteEnergy = remote.energy_kcal ?? 0;
  const patch: Parameters<typeof updateImportedActivity>[1] = {};
  if (remoteEnergy > 0 && !stored.energy_kcal) patch.energy_kcal = remoteEnergy;
  if (hasType && remote.activity_type !== stored.activity_type) {
    patch.activity_type = remote.activity_type;
    // So that phones which have the activity from this one take the new sport too.
    patch.updated_at = stored.updated_at + 1;
  }
  const { start_ms, end_ms } = remote;
  if (start_ms && (start_ms !== stored.start_ms || end_ms !== stored.end_ms))
    Object.assign(patch, { start_ms, end_ms });
  if (Object.keys(patch).length) await updateImportedActivity(stored.id, patch);
}

/** As after the loss of the database, when only the tracks are left. */
const lacksDates = async (): Promise<boolean> =>
  (await getAllRecordings()).some((row) => isImported(row) && !row.date);

const autoSync = perPhone(() => ({ isRunning: false }));

/** The background import: at most every quarter of an hour, everything once a day. True when it ran. */
export async function runIntervalsAutoSync(): Promise<boolean> {
  if (autoSync().isRunning) return false;
  autoSync().isRunning = true;
  try {
    if (!(await getIntervalsIcuCredentials())) return false;
    const now = phone().clock.now();
    if (now - (await lastAutoSync.get()) < QUARTER_HOUR_MS) return false;
    await lastAutoSync.set(now);
    if (now - (await lastFullImport.get()) >= DAY_MS || (await lacksDates())) {
      await importActivitiesFromIntervals();
      await lastFullImport.set(now);
    } else {
      await importActivitiesFromIntervals(localDate(now - 30 * DAY_MS));
    }
    await importFromIntervals({ keepLocalEdits: true }).catch(() => {});
    return true;
  } finally {
    autoSync().isRunning = false;
  }
}
