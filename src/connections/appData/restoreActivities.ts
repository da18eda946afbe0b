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
import { merged } from '../talvor/receiveRecordings.ts';
import { ACTIVITIES } from './bundleContent.ts';
import { rewriteActivityPath, runAll } from './bundleRows.ts';
import type { FileRestorer } from './restoreFiles.ts';

/** The name that an activity's files share. */
const stemOf = (path: string) => fileNameOf(path).replace(/\.[^.]*$/, '');

/** An activity of the bundle. */
interface Bundled {
  saved: ActivityRow;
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
    const saved = savedRow(rewriteActivityPath(bundled, `${documents}/activities`));
    const namesake = byName.get(saved.uid ?? '');
    const known = here.get(saved.id) ?? (namesake && !hasOtherTime(namesake, saved) ? namesake : undefined);
    if (namesake) saved.uid = '';
    // Without a track, the FIT file is named after the activity.
    const stem = saved.gpx_path ? stemOf(saved.gpx_path) : activityFileStem(saved.id);
    return { saved, known, paths: filesOf.get(stem) ?? [] };
  };
  const isNearOther = ({ saved, known }: Bundled) => !known && outings.near(recordingOf(saved)).size > 0;
  const needsComparison = (one: Bundled) =>
    one.paths.some(isTrack) &&
    (one.known
      ? one.known.gpx_path !== '' && (hasOtherTime(one.known, one.saved) || !one.paths.every(files.isHere))
      : isNearOther(one) || isDeleted(one.saved));
  /** Writes files after their activities, because a file without an activity would become one. */
  const restore = async (all: readonly Bundled[]) => {
    await markActivitySynced(
      ...all.flatMap((one) => {
        if (one.known) return mergedRows(one.known, one.saved);
        return isNearOther(one) ? { ...one.saved, beside: one.saved.id } : one.saved;
      }),
    );
    await files.restore(all.flatMap(({ known, paths }) => (known?.gpx_path ? [] : paths)));
  };

  let stayDeleted = 0;
  for await (const rows of readPortions()) {
    const all = rows.filter(({ id }) => id).map(read);
    const doubtful = all.filter(needsComparison);
    const gone = all.filter((one) => !one.known && !doubtful.includes(one) && isDeleted(one.saved));
    await restore(all.filter((one) => one.known || !(doubtful.includes(one) || gone.includes(one))));
    for (const one of doubtful) {
      const outcome = await addBundled(one, files);
      if (outcome === 'deleted') gone.push(one);
      // The track isn't usable, but the row still describes the activity.
      if (!one.known && (!outcome || outcome === 'junk')) await restore([one]);
    }
    stayDeleted += gone.length;
    files.leaveOut(all.flatMap(({ paths }) => paths));
  }
  return stayDeleted;
}

const isTrack = (path: string): boolean => path.endsWith('.gpx');

/** False when one of the times isn't known. */
function hasOtherTime(known: ActivityRow, saved: ActivityRow): boolean {
  const [one, other] = [recordingOf(known), recordingOf(saved)];
  return one.startMs > 0 && other.startMs > 0 && !hasSameTimes(one, other);
}

/** Hands the files to the library and returns what became of them. Null if the track is damaged. */
async function addBundled({ saved, paths }: Bundled, files: FileRestorer): Promise<AddOutcome | null> {
  const read = async (ending: string) => {
    const path = paths.find((one) => one.endsWith(ending));
    return path ? files.read(path) : null;
  };
  const [gpx, fit, sml] = [await read('.gpx'), await read('.fit'), await read('.sml')];
  if (!gpx) return null;
  const { outcome } = await addRecording({
    id: saved.id,
    gpx: new TextDecoder().decode(gpx),
    fit,
    sml,
    reported: saved,
  });
  if (outcome === 'new' || outcome === 'more' || outcome === 'beside') files.counts.files += paths.length;
  return outcome;
}

/** Merges two rows as phones that share a server do. The result is compared with other recordings once all are here. */
function mergedRows(known: ActivityRow, saved: ActivityRow): ActivityRow[] {
  const row = merged(known, saved);
  const { gpx_path, synced_at } = known.gpx_path ? known : saved;
  return row === known && gpx_path === known.gpx_path
    ? []
    : [{ ...row, gpx_path, synced_at, beside: row.id }];
}

const savedRow = (row: Answer): ActivityRow => ({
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
