import { addTo } from '../../base/lists.ts';
import { activityFileStem } from '../../library/files/activityFiles.ts';
import { type AddOutcome, addRecording } from '../../library/import/addRecording.ts';
import { blockOutings, readDeletions } from '../../library/import/deletedActivities.ts';
import { readPresentOutings } from '../../library/outings/presentOutings.ts';
import { hasSameTimes, recordingOf } from '../../library/outings/recording.ts';
import { recordingsByDay } from '../../library/outings/recordingsByDay.ts';
import { type ActivityRow, getAllRecordings, markActivitySynced } from '../../library/store/activityStore.ts';
import { startMsOf } from '../../library/store/activityUid.ts';
import { addTalvorTombstone } from '../../library/store/talvorUids.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import type { Database } from '../../phone/database.ts';
import { documents } from '../../phone/fileStore.ts';
import { fileNameOf } from '../../phone/files.ts';
import { merged } from '../talvor/takeTold.ts';
import { ACTIVITIES } from './bundleContent.ts';
import { rewriteActivityPath, runAll } from './bundleRows.ts';
import type { FileRestorer } from './restoreFiles.ts';

/** The name that an activity's files share. */
const stemOf = (path: string) => fileNameOf(path).replace(/\.[^.]*$/, '');

/** An activity of the bundle. */
interface Bundled {
  told: ActivityRow;
  /** The paths of its files. */
  paths: readonly string[];
  /** The activity here with the same id, or with the same name on the user's own server. */
  known?: ActivityRow;
}

/**
 * Restores the rows and files that are missing here, in portions, and returns how many activities stay away because
 * they were deleted here. After an interruption, the next try continues. What this phone may already have in another
 * form goes through `addRecording`.
 */
export async function restoreActivities(
  readPortions: () => AsyncIterable<Answer[]>,
  files: FileRestorer,
): Promise<number> {
  // After an interrupted try, some activities have no file yet.
  const rowsHere = (await getAllRecordings()).map((row) =>
    files.isHere(ACTIVITIES + fileNameOf(row.gpx_path)) ? row : { ...row, gpx_path: '' },
  );
  const here = new Map(rowsHere.map((row) => [row.id, row]));
  const byName = new Map(rowsHere.map((row) => [row.uid || row.id, row]));
  const outings = recordingsByDay(rowsHere.map(recordingOf));
  const isDeleted = await readDeletions();
  const filesOf = new Map<string, string[]>();
  for (const path of files.waiting()) if (path.startsWith(ACTIVITIES)) addTo(filesOf, stemOf(path), path);

  const read = (bundled: Answer): Bundled => {
    const told = toldIn(rewriteActivityPath(bundled, `${documents}/activities`));
    const namesake = byName.get(told.uid ?? '');
    const known = here.get(told.id) ?? (namesake && !hasOtherTime(namesake, told) ? namesake : undefined);
    if (namesake) told.uid = '';
    // Without a track, the FIT file is named after the activity.
    const stem = told.gpx_path ? stemOf(told.gpx_path) : activityFileStem(told.id);
    return { told, known, paths: filesOf.get(stem) ?? [] };
  };
  const isNear = ({ told, known }: Bundled) => !known && outings.near(recordingOf(told)).size > 0;
  const mayBeOther = (one: Bundled) =>
    one.paths.some(isTrack) &&
    (one.known
      ? one.known.gpx_path !== '' && (hasOtherTime(one.known, one.told) || !one.paths.every(files.isHere))
      : isNear(one) || isDeleted(one.told));
  /** Writes files after their activities, because a file without an activity would become one. */
  const bringBack = async (all: readonly Bundled[]) => {
    await markActivitySynced(
      ...all.flatMap((one) => {
        if (one.known) return merging(one.known, one.told);
        return isNear(one) ? { ...one.told, beside: one.told.id } : one.told;
      }),
    );
    await files.restore(all.flatMap(({ known, paths }) => (known?.gpx_path ? [] : paths)));
  };

  let stayDeleted = 0;
  for await (const rows of readPortions()) {
    const all = rows.filter(({ id }) => id).map(read);
    const doubtful = all.filter(mayBeOther);
    const gone = all.filter((one) => !one.known && !doubtful.includes(one) && isDeleted(one.told));
    await bringBack(all.filter((one) => one.known || !(doubtful.includes(one) || gone.includes(one))));
    for (const one of doubtful) {
      const taken = await takeBundled(one, files);
      if (taken === 'deleted') gone.push(one);
      // The track isn't usable, but the row still describes the activity.
      if (!one.known && (!taken || taken === 'junk')) await bringBack([one]);
    }
    stayDeleted += gone.length;
    files.leaveOut(all.flatMap(({ paths }) => paths));
  }
  return stayDeleted;
}

const isTrack = (path: string): boolean => path.endsWith('.gpx');

/** False when one of the times isn't known. */
function hasOtherTime(known: ActivityRow, told: ActivityRow): boolean {
  const [one, other] = [recordingOf(known), recordingOf(told)];
  return one.startMs > 0 && other.startMs > 0 && !hasSameTimes(one, other);
}

/** Hands the files to the library and returns what became of them. Null if the track is damaged. */
async function takeBundled({ told, paths }: Bundled, files: FileRestorer): Promise<AddOutcome | null> {
  const read = async (ending: string) => {
    const path = paths.find((one) => one.endsWith(ending));
    return path ? files.read(path) : null;
  };
  const [gpx, fit, sml] = [await read('.gpx'), await read('.fit'), await read('.sml')];
  if (!gpx) return null;
  const { outcome } = await addRecording({
    id: told.id,
    gpx: new TextDecoder().decode(gpx),
    fit,
    sml,
    reported: told,
  });
  if (outcome === 'new' || outcome === 'more' || outcome === 'beside') files.counts.files += paths.length;
  return outcome;
}

/** Merges two rows as phones that share a server do. The result is compared with other recordings once all are here. */
function merging(known: ActivityRow, told: ActivityRow): ActivityRow[] {
  const row = merged(known, told);
  const { gpx_path, synced_at } = known.gpx_path ? known : told;
  return row === known && gpx_path === known.gpx_path
    ? []
    : [{ ...row, gpx_path, synced_at, beside: row.id }];
}

const toldIn = (row: Answer): ActivityRow => ({
  id: firstText(row.id),
  synced_at: numberOr0(row.synced_at),
  gpx_path: firstText(row.gpx_path),
  date: firstText(row.date),
  duration_s: numberOr0(row.duration_s),
  distance_m: numberOr0(row.distance_m),
  d_plus: numberOr0(row.d_plus),
  activity_type: firstText(row.activity_type),
  device: firstText(row.device),
  updated_at: numberOr0(row.updated_at),
  energy_kcal: numberOr0(row.energy_kcal),
  start_ms: numberOr0(row.start_ms) || startMsOf(firstText(row.date)),
  end_ms: numberOr0(row.end_ms),
  // Earlier versions didn't compare activities with each other.
  beside: row.beside === undefined ? firstText(row.id) : firstText(row.beside),
  chosen_at: numberOr0(row.chosen_at),
  uid: firstText(row.uid),
});

/**
 * Keeps away what was deleted on the other phone, unless this phone has it. Call it before the activities are restored,
 * because the other phone may have brought back some that it had deleted. Call the returned function after them.
 */
export async function restoreDeletions(
  db: Database,
  read: (table: string) => Promise<Answer[]>,
): Promise<() => Promise<void>> {
  const isHere = await readPresentOutings();
  const textsOf = async (table: string, column: string) =>
    (await read(table)).map((row) => firstText(row[column])).filter((text) => !isHere(text));
  // Otherwise the user's server would report these deletions again, and delete what was brought back.
  await addTalvorTombstone(...(await textsOf('talvor_deleted', 'uid')));
  return async () => {
    await blockOutings(await textsOf('deleted_outings', 'outing'));
    await runAll(
      db,
      (await read('deleted_activities')).map(({ id, deleted_at }) => ({
        sql: `INSERT OR IGNORE INTO deleted_activities (id, deleted_at)
          SELECT ?, ? WHERE NOT EXISTS (SELECT 1 FROM activities WHERE id = ?)`,
        values: [firstText(id), numberOr0(deleted_at), firstText(id)],
      })),
    );
  };
}
