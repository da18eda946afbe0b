import { severalAtOnce } from '../../base/runs.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import { hasZone } from '../../library/store/activityUid.ts';
import { noteStop, resumeOrder } from './resumeOrder.ts';

type Named = ActivityRow & { uid: string };

/** The recording that was asked about last is stored under this name. */
const IN_TURN = 'missing';
const AT_ONCE = 8;

/**
 * The recordings that came from another phone, or from a backup, and still lack their track. A device always delivers
 * one, but an activity from a training log may have none. `files`: the activity files that are here.
 */
export const recordingsWithoutTrack = (
  rows: readonly ActivityRow[],
  files: ReadonlyMap<string, number>,
): Named[] => rows.filter((row): row is Named => !!row.uid && hasZone(row.date) && !files.has(row.gpx_path));

/**
 * Asks the server for missing tracks that no phone reports any more. The server may have them again, for example because
 * its owner has found the lost files. Each exchange asks for a few in turn, and for more as long as some arrive.
 */
export async function fetchMissing(
  missing: readonly Named[],
  fetchTrack: (row: Named) => Promise<boolean>,
): Promise<void> {
  const rows = await resumeOrder(IN_TURN, missing);
  let hasArrived = true;
  for (let at = 0; hasArrived && at < rows.length; at += AT_ONCE) {
    hasArrived = false;
    const part = rows.slice(at, at + AT_ONCE);
    await severalAtOnce(part, async (row) => {
      if (await fetchTrack(row)) hasArrived = true;
    });
    await noteStop(IN_TURN, part.at(-1)?.uid);
  }
}
