import { activityFileSizes } from '../../library/files/activityFiles.ts';
import { deletedOutings } from '../../library/outings/deletedOutings.ts';
import { recordingsByDay } from '../../library/outings/recordingsByDay.ts';
import { recordingOf } from '../../library/outings/sameOuting.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { hasZone } from '../../library/store/activityUid.ts';
import { getDeletedIds, getDeletedOutings, idOnServer } from '../../library/store/deletedActivities.ts';
import { fits, tracks } from './activityFileSync.ts';
import type { ToldRecording } from './activityRecord.ts';
import { named, takenNames } from './sharedNames.ts';
import type { ToldContent } from './tellsMore.ts';

/** A recording that came from the server, under its name there. */
type Copy = Pick<ToldRecording, 'uid' | 'content'>;

const withRecording = (row: ActivityRow) => ({ ...recordingOf(row), id: row.id });

/** The library as the server knows it: finds what another phone tells of. */
export async function readLibraryByName() {
  const [rows, ids, outings] = await Promise.all([getAllRecordings(), getDeletedIds(), getDeletedOutings()]);
  const deletedIds = new Set(ids);
  const deleted = deletedOutings(outings);
  const shared = await named(rows);
  const byId = new Map(rows.map((row) => [row.id, row]));
  const byUid = new Map(shared.map(({ row, uid }) => [uid, row]));
  const recordings = recordingsByDay(rows.map(withRecording));
  const copies = await readCopies(shared);

  /** What has the record's name here, unless it is another recording that began in that minute. */
  const namesakeOf = ({ uid, row }: ToldRecording): ActivityRow | undefined => {
    // A watch's own row has no device name, and so another uid than the same activity of other phones.
    const namesake = byUid.get(uid) ?? byId.get(row.id);
    const apartMs =
      namesake && hasZone(row.date) ? recordingOf(namesake).startMs - recordingOf(row).startMs : 0;
    return Math.abs(apartMs) < 1000 ? namesake : undefined;
  };

  return {
    byUid,
    /** By the activity's id. What isn't among them is this phone's own. */
    copies,
    has: (id: string): boolean => byId.has(id),
    /** The activity of that outing, and whether it is of the same start too. */
    find(told: ToldRecording): { local: ActivityRow | undefined; isNamesake: boolean } {
      const namesake = namesakeOf(told);
      const local = namesake ?? byId.get(recordings.find(recordingOf(told.row))?.id ?? '');
      return { local, isNamesake: namesake !== undefined };
    },
    isDeleted: (row: ActivityRow): boolean =>
      deletedIds.has(row.id) ||
      deletedIds.has(idOnServer(row)) ||
      deleted.find(recordingOf(row)) !== undefined,
    add({ uid, row, content }: ToldRecording): void {
      // Wall clocks and UTC can name two activities alike.
      while (byId.has(row.id)) row.id += '_';
      byId.set(row.id, row);
      byUid.set(uid, row);
      recordings.add(withRecording(row));
      copies.set(row.id, { uid, content });
    },
  };
}

async function readCopies(shared: Awaited<ReturnType<typeof named>>): Promise<Map<string, Copy>> {
  const taken = await takenNames.get();
  const here = await activityFileSizes();
  const [hasTrack, hasDeviceFile] = [await tracks.reader(here), await fits.reader(here)];
  const contentOf = (row: ActivityRow): ToldContent => ({
    ...recordingOf(row),
    hasTrack: hasTrack(row),
    hasDeviceFile: hasDeviceFile(row),
    trackBytes: here.get(row.gpx_path) ?? 0,
  });
  const copies = shared.filter(({ row }) => row.id in taken);
  return new Map(copies.map(({ row, uid }) => [row.id, { uid, content: contentOf(row) }]));
}
