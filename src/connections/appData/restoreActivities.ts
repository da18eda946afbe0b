import { addTo } from '../../base/lists.ts';
import { activityFileStem } from '../../library/files/activityFiles.ts';
import { keepOutingsAway, readDeletions } from '../../library/import/deletedActivities.ts';
import { type Taken, takeRecording } from '../../library/import/takeRecording.ts';
import { readPresentOutings } from '../../library/outings/presentOutings.ts';
import { isVeryTime, recordingOf } from '../../library/outings/recording.ts';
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
  /** Of its files. */
  paths: readonly string[];
  /** That of the same id here, or of the same name on the user's own server. */
  known?: ActivityRow;
}

/**
 * Brings the rows and files that are missing here, some at a time, and tells how many stay away since they were deleted here.
 * Where that breaks off, the next try goes on. What this phone may have in another form enters by the library's door.
 */
export async function restoreActivities(
  readPortions: () => AsyncIterable<Answer[]>,
  files: FileRestorer,
): Promise<number> {
  // Where the last try broke off, some have no file yet.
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
    // Without a track, a FIT has the activity's own name.
    const stem = told.gpx_path ? stemOf(told.gpx_path) : activityFileStem(told.id);
    return { told, known, paths: filesOf.get(stem) ?? [] };
  };
  const isNear = ({ told, known }: Bundled) => !known && outings.near(recordingOf(told)).size > 0;
  const mayBeOther = (one: Bundled) =>
    one.paths.some(isTrack) &&
    (one.known
      ? one.known.gpx_path !== '' && (hasOtherTime(one.known, one.told) || !one.paths.every(files.isHere))
      : isNear(one) || isDeleted(one.told));
  /** Files come after their activities: those without one would become activities of their own. */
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
      // Its row tells more than its track.
      if (!one.known && (!taken || taken === 'junk')) await bringBack([one]);
    }
    stayDeleted += gone.length;
    files.leaveOut(all.flatMap(({ paths }) => paths));
  }
  return stayDeleted;
}

const isTrack = (path: string): boolean => path.endsWith('.gpx');

/** Not to be told by times that aren't known. */
function hasOtherTime(known: ActivityRow, told: ActivityRow): boolean {
  const [one, other] = [recordingOf(known), recordingOf(told)];
  return one.startMs > 0 && other.startMs > 0 && !isVeryTime(one, other);
}

/** What the library makes of the files. None where the track is damaged. */
async function takeBundled({ told, paths }: Bundled, files: FileRestorer): Promise<Taken | null> {
  const read = async (ending: string) => {
    const path = paths.find((one) => one.endsWith(ending));
    return path ? files.read(path) : null;
  };
  const [gpx, fit, sml] = [await read('.gpx'), await read('.fit'), await read('.sml')];
  if (!gpx) return null;
  const { taken } = await takeRecording({ id: told.id, gpx: new TextDecoder().decode(gpx), fit, sml, told });
  if (taken === 'new' || taken === 'more' || taken === 'beside') files.counts.files += paths.length;
  return taken;
}

/** By the rules by which phones that share a server tell each other; compared with the others once all are here. */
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
  // Earlier versions didn't compare it with others.
  beside: row.beside === undefined ? firstText(row.id) : firstText(row.beside),
  chosen_at: numberOr0(row.chosen_at),
  uid: firstText(row.uid),
});

/**
 * What was deleted on the other phone stays away here too, unless this one has it: to be called before the activities come,
 * which it may have taken back. The function returned ends the work once they are here.
 */
export async function restoreDeletions(
  db: Database,
  read: (table: string) => Promise<Answer[]>,
): Promise<() => Promise<void>> {
  const isHere = await readPresentOutings();
  const textsOf = async (table: string, column: string) =>
    (await read(table)).map((row) => firstText(row[column])).filter((text) => !isHere(text));
  // The user's server tells them again, and would delete what was taken back.
  await addTalvorTombstone(...(await textsOf('talvor_deleted', 'uid')));
  return async () => {
    await keepOutingsAway(await textsOf('deleted_outings', 'outing'));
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
