import type { SqlStatement } from '../../phone/database.ts';
import type { ActivityRow } from './activityStore.ts';
import { run, runTogether } from './libraryDatabase.ts';

export type ActivityUidMatch = Pick<
  ActivityRow,
  'id' | 'updated_at' | 'gpx_path' | 'energy_kcal' | 'activity_type'
>;

const BY_UID = 'device = ? AND substr(date, 1, 16) = ?';

function partsOfUid(uid: string): [device: string, minute: string] | null {
  const at = uid.indexOf('|');
  return at < 0 ? null : [uid.slice(0, at), uid.slice(at + 1)];
}

/** Nothing in the app calls this yet. */
export async function getActivityByUid(uid: string): Promise<ActivityUidMatch | null> {
  const parts = partsOfUid(uid);
  if (!parts) return null;
  const [match] = await run<ActivityUidMatch>(
    `SELECT id, updated_at, gpx_path, energy_kcal, activity_type FROM activities WHERE ${BY_UID} LIMIT 1`,
    parts,
  );
  return match ?? null;
}

/** Nothing in the app calls this yet. */
export async function deleteActivitiesByUid(uid: string): Promise<void> {
  const parts = partsOfUid(uid);
  if (parts) await run(`DELETE FROM activities WHERE ${BY_UID}`, parts);
}

/** Stores a deletion, so that the user's other phones learn of it. */
export const sharedDeletion = (uid: string): SqlStatement => ({
  sql: 'INSERT OR IGNORE INTO talvor_deleted (uid) VALUES (?)',
  values: [uid],
});

export const addTalvorTombstone = (...uids: string[]): Promise<void> => runTogether(uids.map(sharedDeletion));

export async function getTalvorTombstones(): Promise<string[]> {
  return (await run<{ uid: string }>('SELECT uid FROM talvor_deleted')).map(({ uid }) => uid);
}

/** Forgets deletions that the user's other phones needn't learn of any more. */
export const forgetTalvorTombstones = (uids: readonly string[]): Promise<void> =>
  runTogether(uids.map((uid) => ({ sql: 'DELETE FROM talvor_deleted WHERE uid = ?', values: [uid] })));
