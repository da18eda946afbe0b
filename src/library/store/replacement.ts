import { createQueue } from '../../base/runs.ts';
import type { Database, SqlStatement } from '../../phone/database.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { pathOfGpx, siblingOf } from '../files/activityFiles.ts';
import { forgetThumbnail } from '../list/thumbnails.ts';
import type { ActivityRow } from './activityStore.ts';

/**
 * Gives an activity other files, and the figures that go with them, whole or not at all. All is laid ready first, and last
 * of all a note that it is: from then on it is carried out, if need be when the library is next opened.
 */

const folder = () => `${phone().files.documents}/replacement`;
const notePath = () => `${folder()}/ready.json`;

const ENDINGS = ['.fit', '.sml', '.gpx'] as const;
type Ending = (typeof ENDINGS)[number];

/** What becomes of the activity's row. What isn't named here stays as it is. */
export type ReplacedFigures = Pick<
  ActivityRow,
  | 'id'
  | 'synced_at'
  | 'date'
  | 'duration_s'
  | 'distance_m'
  | 'd_plus'
  | 'activity_type'
  | 'energy_kcal'
  | 'start_ms'
  | 'end_ms'
>;

interface Note extends ReplacedFigures {
  /** The name of the activity's GPX file, which it keeps. */
  name: string;
  /** Of the files that are laid ready. The activity loses the others. */
  endings: Ending[];
}

const inTurn = perPhone(createQueue);

/** `name`: of the activity's GPX file. */
export const replaceRecording = (
  db: Database,
  name: string,
  figures: ReplacedFigures,
  contents: Partial<Record<Ending, Uint8Array>>,
): Promise<void> =>
  inTurn()(async () => {
    // What an earlier one left undone.
    await carryOut(db);
    await layReady(name, figures, contents);
    await carryOut(db);
  });

async function layReady(
  name: string,
  figures: ReplacedFigures,
  contents: Partial<Record<Ending, Uint8Array>>,
): Promise<void> {
  const { files } = phone();
  const endings = ENDINGS.filter((ending) => contents[ending]);
  for (const ending of endings) await files.writeBytes(folder() + readyName(ending), contents[ending]!);
  const note: Note = { ...figures, name, endings };
  await files.writeText(notePath(), JSON.stringify(note));
}

const readyName = (ending: Ending) => `/activity${ending}`;

/** Does what is laid ready, and clears away what was left half way before. Each step may be done twice. */
export async function carryOut(db: Database): Promise<void> {
  const { files } = phone();
  if (!(await files.exists(folder()))) return;
  const note = await readNote();
  if (note) {
    const gpxPath = pathOfGpx(note.name);
    for (const ending of ENDINGS)
      await place(ending, ending === '.gpx' ? gpxPath : siblingOf(gpxPath, ending), note.endings);
    await forgetThumbnail(gpxPath);
    await db.all([
      { sql: 'UPDATE activities SET gpx_path = ? WHERE id = ?', values: [gpxPath, note.id] },
      ...replacingFigures(note),
    ]);
    // First: without the files beside it, it would take away those in their places.
    await files.remove(notePath());
  }
  await files.remove(folder());
}

async function place(ending: Ending, path: string, endings: readonly Ending[]): Promise<void> {
  const { files } = phone();
  const ready = folder() + readyName(ending);
  const isReady = await files.exists(ready);
  // Placed already, before the app was closed.
  if (!isReady && endings.includes(ending)) return;
  if (await files.exists(path)) await files.remove(path);
  if (isReady) await files.move(ready, path);
}

/** None where the app was closed before all was ready. */
async function readNote(): Promise<Note | null> {
  const { files } = phone();
  if (!(await files.exists(notePath()))) return null;
  const text = await files.readText(notePath());
  try {
    const note: Note = JSON.parse(text);
    return note.name.endsWith('.gpx') && note.endings.includes('.gpx') ? note : null;
  } catch {
    return null;
  }
}

/** The gear that the activity was credited to has done as much; by the later time, other phones hear of it. */
export const replacingFigures = (figures: ReplacedFigures): SqlStatement[] => [
  {
    sql: `UPDATE activities SET synced_at = ?, updated_at = ?, date = ?, duration_s = ?, distance_m = ?, d_plus = ?,
      activity_type = ?, energy_kcal = ?, start_ms = ?, end_ms = ? WHERE id = ?`,
    values: [
      figures.synced_at,
      figures.synced_at,
      figures.date,
      figures.duration_s,
      figures.distance_m,
      figures.d_plus,
      figures.activity_type,
      figures.energy_kcal,
      figures.start_ms ?? null,
      figures.end_ms || null,
      figures.id,
    ],
  },
  {
    sql: `UPDATE activity_gear_multi SET distance_m = ?, time_s = ?, assigned_at = assigned_at + 1
      WHERE activity_id = ? AND removed = 0`,
    values: [figures.distance_m, figures.duration_s, figures.id],
  },
];
