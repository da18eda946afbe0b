import { type ActivityRow, getDb } from './activityStore.ts';

export type ActivityUidMatch = Pick<
  ActivityRow,
  'id' | 'updated_at' | 'gpx_path' | 'energy_kcal' | 'activity_type'
>;

const BY_UID = 'device = ? AND substr(date, 1, 16) = ?';

function partsOfUid(uid: string): [device: string, minute: string] | null {
  const at = uid.indexOf('|');
  return at < 0 ? null : [uid.slice(0, at), uid.slice(at + 1)];
}

export async function getActivityByUid(uid: string): Promise<ActivityUidMatch | null> {
  const parts = partsOfUid(uid);
  if (!parts) return null;
  const [match] = await (await getDb()).run<ActivityUidMatch>(
    `SELECT id, updated_at, gpx_path, energy_kcal, activity_type FROM activities WHERE ${BY_UID} LIMIT 1`,
    parts,
  );
  return match ?? null;
}

export async function deleteActivitiesByUid(uid: string): Promise<void> {
  const parts = partsOfUid(uid);
  if (parts) await (await getDb()).run(`DELETE FROM activities WHERE ${BY_UID}`, parts);
}

export async function addTalvorTombstone(...uids: string[]): Promise<void> {
  const sql = 'INSERT OR IGNORE INTO talvor_deleted (uid) VALUES (?)';
  await (await getDb()).all(uids.map((uid) => ({ sql, values: [uid] })));
}

export async function getTalvorTombstones(): Promise<string[]> {
  return (await (await getDb()).run<{ uid: string }>('SELECT uid FROM talvor_deleted')).map(({ uid }) => uid);
}
