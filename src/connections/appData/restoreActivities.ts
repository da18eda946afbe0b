import { addTo } from '../../base/lists.ts';
import { activityFileStem, readGpxFile } from '../../library/files/activityFiles.ts';
import { mayTellMore } from '../../library/import/fullerFiles.ts';
import { meetRecording } from '../../library/import/grownRecording.ts';
import { readArrivals } from '../../library/outings/arrivals.ts';
import { readPresentOutings } from '../../library/outings/presentOutings.ts';
import { lengthOf, type Recording, recordingOf } from '../../library/outings/sameOuting.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { getDeletedIds, keepOutingsAway } from '../../library/store/deletedActivities.ts';
import { addTalvorTombstone } from '../../library/store/talvorUids.ts';
import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import type { Database, SqlStatement } from '../../phone/database.ts';
import { documents } from '../../phone/fileStore.ts';
import { fileNameOf } from '../../phone/files.ts';
import { ACTIVITIES } from './bundleContent.ts';
import { buildInsert, knownTable, rewriteActivityPath, runAll } from './bundleRows.ts';
import type { FileRestorer } from './restoreFiles.ts';

export interface RestoredActivities {
  /** New on this phone. */
  activities: number;
  /** Left out, since they were deleted here. */
  stayDeleted: number;
}

/** The name that an activity's files share. */
const stemOf = (path: string) => fileNameOf(path).replace(/\.[^.]*$/, '');

/**
 * Brings activities back some at a time, each with its files. Where that breaks off, the next try brings what is
 * missing. Files come after their activities: those without one would become activities of their own.
 */
export async function restoreActivities(
  db: Database,
  readPortions: () => AsyncIterable<Answer[]>,
  files: FileRestorer,
): Promise<RestoredActivities> {
  const table = await knownTable(db, 'activities');
  const here = new Map((await getAllRecordings()).map((row) => [row.id, row]));
  // Two recordings of one outing, as the other phone had them, both come back.
  const bundled = new Set<unknown>();
  for await (const rows of readPortions()) for (const { id } of rows) bundled.add(id);
  const arrivals = await readArrivals(({ id }) => !bundled.has(id));
  const present = await readArrivals();
  const deletedIds = new Set(await getDeletedIds());
  const filesOf = new Map<string, string[]>();
  for (const path of files.waiting()) if (path.startsWith(ACTIVITIES)) addTo(filesOf, stemOf(path), path);

  const restored = { activities: 0, stayDeleted: 0 };
  for await (const rows of readPortions()) {
    const statements: SqlStatement[] = [];
    const wanted: string[] = [];
    const fuller: string[][] = [];
    for (const row of rows) {
      const id = firstText(row.id);
      if (!id || !table) continue;
      const placed = rewriteActivityPath(row, `${documents}/activities`);
      const stems = new Set([activityFileStem(id), stemOf(firstText(placed.gpx_path))]);
      const own = [...stems].flatMap((stem) => filesOf.get(stem) ?? []);
      const known = here.get(id);
      const recording = recordingOf(told(row));
      const isOther = known && (isCut(known, recording) || (await hasOtherTrack(known, own, files)));
      if (!known) {
        const hasDeviceFile = own.some((path) => /\.(fit|sml)$/.test(path));
        const isDoubtful =
          present.overlapping(recording).some((other) => bundled.has(other.id) || isCut(other, recording)) ||
          // Who deleted one of two chose the other.
          (!deletedIds.has(id) && (await mayTellMore(present, recording, hasDeviceFile)));
        if (isDoubtful && (await meetRestored(own, files))) {
          files.leaveOut(own);
          continue;
        }
        const outing = await arrivals.find(recording);
        const isDeleted = outing === 'deleted' || (!outing && deletedIds.has(id));
        if (isDeleted) restored.stayDeleted++;
        if (outing || isDeleted) {
          files.leaveOut(own);
          continue;
        }
        restored.activities++;
      }
      if (isOther) {
        fuller.push(own);
        files.leaveOut(own);
      } else wanted.push(...own);
      // A training log's track tells no times: without the database, its activity has yet to get them.
      const hasOwnFigures = known?.gpx_path && known.date;
      const insert = buildInsert(table, placed, hasOwnFigures ? [...TRACK, ...FIGURES] : TRACK);
      if (insert) statements.push(insert, ...givingTrack(placed));
    }
    await runAll(db, statements);
    await files.restore(wanted);
    for (const paths of fuller) await meetRestored(paths, files);
  }
  return restored;
}

const LEAST_MORE_MS = 60_000;

/** Whether the activity here may be a part of the recording: of one file, read too early, the whole may have come later. */
const isCut = (row: ActivityRow, whole: Recording): boolean =>
  row.gpx_path !== '' && lengthOf(whole) - lengthOf(recordingOf(row)) >= LEAST_MORE_MS;

const fileOf = async (paths: readonly string[], ending: string, files: FileRestorer) => {
  const path = paths.find((one) => one.endsWith(ending));
  return path ? files.read(path) : null;
};

/** The device's file of another track than the activity has here would tell of another outing, or of half of it. */
async function hasOtherTrack({ gpx_path }: ActivityRow, paths: readonly string[], files: FileRestorer) {
  if (!gpx_path || paths.every(files.isHere)) return false;
  const [gpx, own] = [await fileOf(paths, '.gpx', files), await readGpxFile(gpx_path).catch(() => '')];
  return gpx !== null && own !== '' && new TextDecoder().decode(gpx) !== own;
}

/** Gives the whole recording the place of a part of it that is here. False where nothing here is of that recording. */
async function meetRestored(paths: readonly string[], files: FileRestorer): Promise<boolean> {
  const gpx = await fileOf(paths, '.gpx', files);
  if (!gpx) return false;
  const [fit, sml] = [await fileOf(paths, '.fit', files), await fileOf(paths, '.sml', files)];
  const met = await meetRecording(await readArrivals(), { gpx: new TextDecoder().decode(gpx), fit, sml });
  if (met?.isReplaced) files.counts.files += [gpx, fit, sml].filter(Boolean).length;
  return met !== null;
}

/** An activity's track here is at least as good, and what was read from it goes by this version. */
const TRACK = ['gpx_path', 'synced_at'];
/** They go with the track. */
const FIGURES = ['date', 'start_ms', 'end_ms', 'duration_s', 'distance_m', 'd_plus'];

const told = (row: Answer) => ({
  date: firstText(row.date),
  start_ms: numberOr0(row.start_ms) || undefined,
  end_ms: numberOr0(row.end_ms),
  duration_s: numberOr0(row.duration_s),
  distance_m: numberOr0(row.distance_m),
  activity_type: firstText(row.activity_type),
});

/** For an activity that has come here without its track. */
function givingTrack({ id, gpx_path, synced_at }: Answer): SqlStatement[] {
  if (!gpx_path) return [];
  return [
    {
      sql: "UPDATE activities SET gpx_path = ?, synced_at = ? WHERE id = ? AND gpx_path = ''",
      values: [firstText(gpx_path), numberOr0(synced_at), firstText(id)],
    },
  ];
}

/** What was deleted on the other phone stays away here too, unless this one has it. */
export async function restoreDeletions(
  db: Database,
  read: (table: string) => Promise<Answer[]>,
): Promise<void> {
  const isHere = await readPresentOutings();
  const textsOf = async (table: string, column: string) =>
    (await read(table)).map((row) => firstText(row[column])).filter((text) => !isHere(text));
  await keepOutingsAway(await textsOf('deleted_outings', 'outing'));
  await addTalvorTombstone(...(await textsOf('talvor_deleted', 'uid')));
  await runAll(
    db,
    (await read('deleted_activities')).map(({ id, deleted_at }) => ({
      sql: `INSERT OR IGNORE INTO deleted_activities (id, deleted_at)
        SELECT ?, ? WHERE NOT EXISTS (SELECT 1 FROM activities WHERE id = ?)`,
      values: [firstText(id), numberOr0(deleted_at), firstText(id)],
    })),
  );
}

/** Tracks that were still to become activities, and those of activities that are deleted. */
export async function restoreStrayFiles(files: FileRestorer): Promise<void> {
  const deleted = new Set((await getDeletedIds()).map(activityFileStem));
  const stray = files.waiting();
  const isGone = (path: string) => path.startsWith(ACTIVITIES) && deleted.has(stemOf(path));
  files.leaveOut(stray.filter(isGone));
  await files.restore(stray.filter((path) => !isGone(path)));
}
