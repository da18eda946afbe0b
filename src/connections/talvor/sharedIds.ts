import { type Answer, firstText, numberOr0 } from '../../phone/answers.ts';
import type { Database, SqlStatement } from '../../phone/database.ts';
import { phone } from '../../phone/phone.ts';

type Table = 'gear' | 'gear_reminder';

/** The other places that hold the id of gear. */
const gearReferences = [
  'UPDATE gear SET parent_id = ?, updated_at = ? WHERE parent_id = ?',
  'UPDATE gear_reminder SET gear_id = ?, updated_at = ? WHERE gear_id = ?',
];
const gearPairs = ['gear_assignment_multi', 'activity_gear_multi'];

/** Prefers the id from the phone that created the entry. An imported copy of gear has the id from intervals.icu. */
function idToKeep(one: string, other: string, remoteId: string): string {
  if (one === remoteId) return other;
  return other === remoteId || one < other ? one : other;
}

/**
 * Phones that also share intervals.icu may have the same entry under different ids. Gives ours the pulled record's id
 * if that is the one to keep. Returns false if it isn't, and the record is to be ignored.
 */
export async function agreeOnId(db: Database, table: Table, id: string, record: Answer): Promise<boolean> {
  const remoteId = firstText(record.remote_id);
  if (!remoteId || numberOr0(record.deleted)) return true;
  const isReminder = table === 'gear_reminder';
  const [twin] = await db.run<{ id: string }>(
    `SELECT id FROM ${table} WHERE remote_id = ? AND id <> ? AND deleted = 0 ${isReminder ? 'AND gear_id = ?' : ''}`,
    [remoteId, id, ...(isReminder ? [firstText(record.gear_id)] : [])],
  );
  if (!twin) return true;
  if (idToKeep(id, twin.id, remoteId) !== id) return false;
  await db.all(renaming(table, twin.id, id));
  return true;
}

function renaming(table: Table, from: string, to: string): SqlStatement[] {
  const now = phone().clock.now();
  const moving = [
    ...gearReferences.map((sql) => ({ sql, values: [to, now, from] })),
    ...gearPairs.map((pairs) => ({
      sql: `UPDATE OR REPLACE ${pairs} SET gear_id = ? WHERE gear_id = ?`,
      values: [to, from],
    })),
  ];
  return [
    { sql: `UPDATE OR IGNORE ${table} SET id = ? WHERE id = ?`, values: [to, from] },
    ...(table === 'gear' ? moving : []),
    // This deletion makes the other phones forget the old id.
    table === 'gear'
      ? { sql: 'INSERT OR REPLACE INTO gear (id, deleted, updated_at) VALUES (?, 1, ?)', values: [from, now] }
      : {
          sql: "INSERT OR REPLACE INTO gear_reminder (id, gear_id, deleted, updated_at) VALUES (?, '', 1, ?)",
          values: [from, now],
        },
  ];
}
