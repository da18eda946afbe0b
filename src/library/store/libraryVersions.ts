import type { Database, SqlStatement } from '../../phone/database.ts';

/**
 * What earlier versions of the app stored and no longer holds. Each step runs once, on a library that a version before its
 * own has left; a new one goes to the end with the next number. New columns need none: `schema.ts` adds them.
 */
const steps: readonly { version: number; statements: readonly SqlStatement[] }[] = [
  {
    version: 1,
    statements: [
      // What was read of the files lacks something: it holds until they are read again.
      { sql: 'UPDATE activity_metrics SET synced_at = -1' },
      // A watch's logs that looked like another outing of that day were barred: what no user has deleted, on whichever
      // phone, may come again. Other phones may have told the deletion in their own time zone.
      {
        sql: `DELETE FROM deleted_activities WHERE id GLOB '[12][0-9]*T[0-9]*' AND length(id) = 15 AND NOT EXISTS (
          SELECT 1 FROM talvor_deleted WHERE substr(uid, -2) = substr(id, 12, 2)
            AND abs(julianday(substr(uid, -16, 10)) - julianday(substr(id, 1, 4) || '-' || substr(id, 5, 2) || '-' || substr(id, 7, 2))) <= 1)`,
      },
    ],
  },
];

export async function databaseVersion(db: Database): Promise<number> {
  const [row] = await db.run<{ user_version: number }>('PRAGMA user_version');
  return row?.user_version ?? 0;
}

export async function passVersions(db: Database): Promise<void> {
  const left = await databaseVersion(db);
  for (const { version, statements } of steps) {
    if (version > left) await db.all([...statements, { sql: `PRAGMA user_version = ${version}` }]);
  }
}
