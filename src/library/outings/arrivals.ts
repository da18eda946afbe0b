import { type ActivityRow, getAllRecordings } from '../store/activityStore.ts';
import { getDeletedOutings } from '../store/deletedActivities.ts';
import { deletedOutings } from './deletedOutings.ts';
import { recordingsByDay } from './recordingsByDay.ts';
import { isSameOuting, likeness, type Recording, recordingOf } from './sameOuting.ts';
import { isOfOuting } from './wholeTime.ts';

export type Arrivals = Awaited<ReturnType<typeof readArrivals>>;

/**
 * For whoever brings recordings of a device: tells which outings the library has, or had until the user deleted them. A
 * recording that came cut is no reason to refuse the whole one: `meetRecording` is asked first. What a training log told
 * doesn't count: the recording takes its place. `isOther` may leave out more.
 */
export async function readArrivals(isOther: (row: ActivityRow) => boolean = () => true) {
  const [rows, deletedTexts] = await Promise.all([getAllRecordings(), getDeletedOutings()]);
  const stored = recordingsByDay<Recording & { row?: ActivityRow }>(
    rows
      .filter(isOther)
      .map((row) => ({ ...recordingOf(row), row }))
      .filter(({ isLogged }) => !isLogged),
  );
  const deleted = deletedOutings(deletedTexts);
  return {
    /** With its row, where there is one already. */
    add: (recording: Recording, row?: ActivityRow) => stored.add({ ...recording, row }),
    /** Activities with a track whose time has something in common with the recording's. */
    overlapping: (recording: Recording): ActivityRow[] =>
      [...stored.near(recording)].flatMap(({ row, ...other }) =>
        row?.gpx_path && likeness(other, recording) !== 'different' ? row : [],
      ),
    async find(recording: Recording): Promise<'exists' | 'deleted' | null> {
      for (const other of stored.near(recording)) {
        const isSame = other.row ? await isOfOuting(other.row, recording) : isSameOuting(other, recording);
        if (isSame) return 'exists';
      }
      return deleted.find(recording) ? 'deleted' : null;
    },
  };
}
