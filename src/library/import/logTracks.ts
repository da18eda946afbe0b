import { localId } from '../../services/intervalsIds.ts';
import { activityFileStem } from '../files/activityFiles.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';

/** Tracks of activities that a training log told: their files are named after its ids, in letters that files may have. */

const MARK = activityFileStem(localId(''));

/** The id of the activity that a track file of that name belongs to. */
export const idOfTrack = (name: string): string =>
  name.startsWith(MARK) ? localId(name.slice(MARK.length)) : name;

/** Earlier versions took such a file for an activity of its own, beside the log's. Tells how many there were. */
export async function joinLogDoubles(): Promise<number> {
  const doubles = await run<{ id: string }>('SELECT id FROM activities WHERE substr(id, 1, ?) = ?', [
    MARK.length,
    MARK,
  ]);
  if (!doubles.length) return 0;
  await runTogether(
    doubles.flatMap(({ id }) => [
      { sql: 'UPDATE OR IGNORE activities SET id = ? WHERE id = ?', values: [idOfTrack(id), id] },
      { sql: 'DELETE FROM activities WHERE id = ?', values: [id] },
      // What the log tells of the gear's kilometres has them.
      {
        sql: `UPDATE activity_gear_multi SET removed = 1, assigned_at = assigned_at + 1
          WHERE activity_id = ? AND removed = 0`,
        values: [id],
      },
    ]),
  );
  return doubles.length;
}
