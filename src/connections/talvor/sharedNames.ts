import type { ActivityRow } from '../../library/store/activityStore.ts';
import { talvorUid, textHash, uidWithSecond } from '../../library/store/activityUid.ts';
import { preference, textsByKey } from '../../phone/preferences.ts';

/** An activity with the uid by which the server knows its recording. */
export interface SharedActivity {
  row: ActivityRow;
  uid: string;
}

/** Uids, by the ids of their activities, of recordings that came from the server: they keep their names. */
export const takenNames = preference('talvor.sync.taken', textsByKey, {});

/** The same of those whose usual name another recording has. */
export const otherNames = preference('talvor.sync.otherNames', textsByKey, {});

/** Of those that one device began in the same minute, the longest has the usual name; the others tell the second too. */
export async function named(rows: readonly ActivityRow[]): Promise<SharedActivity[]> {
  const settled = { ...(await takenNames.get()), ...(await otherNames.get()) };
  const uids = new Map(rows.flatMap(({ id }) => (settled[id] ? [[id, settled[id]] as const] : [])));
  const used = new Set(uids.values());
  for (const row of [...rows].sort((one, other) => other.duration_s - one.duration_s)) {
    if (uids.has(row.id)) continue;
    const usual = talvorUid(row.device, row.date);
    const uid = used.has(usual) ? uidWithSecond(row) : usual;
    used.add(uid);
    uids.set(row.id, uid);
  }
  return rows.map((row) => ({ row, uid: uids.get(row.id)! }));
}

/** A name that the recording has wherever it is: by its track, or by its start where it has none. */
export function otherNameOf({ device, date }: ActivityRow, track?: Uint8Array): string {
  const content = track ? new TextDecoder('latin1').decode(track) : date;
  return `${talvorUid(device, date)}~${textHash(content)}`;
}

/** Older versions of the app know nothing of such names. */
export const isOtherName = (uid: string): boolean => /\|.{16}~\w+$/.test(uid);
