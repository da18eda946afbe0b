import { settle } from '../../library/import/settle.ts';
import { recordingOf } from '../../library/outings/recording.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { hasZone, talvorUid, textHash } from '../../library/store/activityUid.ts';
import { runTogether } from '../../library/store/libraryDatabase.ts';
import { phone } from '../../phone/phone.ts';

/**
 * A name belongs to one track forever: "Ambit3 Peak|2024-05-01T07:30" or, if that is taken, the same with a hash of the
 * track. A recording that has grown is another track.
 */

/** False without a full start minute: such activities would all share one name, and an exchange would mix them up. */
export const isUsualName = (uid: string): boolean => /\|.{16}(:\d\d)?$/.test(uid);

export const isName = (uid: string): boolean => isUsualName(uid) || /\|.{16}~\w+$/.test(uid);

/**
 * Gives a name to each recording that has none, or whose name another phone has used for a recording that it deleted.
 * While a device's recording awaits its track, it keeps its name, because the server has the track under that name.
 * `taken`: names that belong to other recordings, even if they aren't in the library.
 */
export async function nameRecordings(deleted: ReadonlySet<string>, taken: readonly string[]): Promise<void> {
  const rows = await getAllRecordings();
  const used = new Set([...deleted, ...taken, ...rows.map(({ uid = '' }) => uid)]);
  const unnamed = rows.filter(
    ({ uid, device, date, gpx_path }) =>
      (!uid || (deleted.has(uid) && (gpx_path || !hasZone(date)))) && isUsualName(talvorUid(device, date)),
  );
  // If a device began several recordings in the same minute, the longest gets the usual name.
  unnamed.sort((one, other) => other.duration_s - one.duration_s);
  for (const row of unnamed) {
    const usual = talvorUid(row.device, row.date);
    row.uid = used.has(usual) ? await otherNameOf(row) : usual;
    used.add(row.uid);
  }
  await nameAll(unnamed);
}

export const nameAll = (rows: readonly ActivityRow[]): Promise<void> =>
  runTogether(
    rows.map(({ id, uid = '' }) => ({
      sql: 'UPDATE activities SET uid = ? WHERE id = ?',
      values: [uid, id],
    })),
  );

/** The usual name with a hash of the track, or of the start if there is no track. */
async function otherNameOf({ device, date, gpx_path }: ActivityRow): Promise<string> {
  const hasTrack = gpx_path && (await phone().files.exists(gpx_path));
  const content = hasTrack ? new TextDecoder('latin1').decode(await phone().files.readBytes(gpx_path)) : date;
  return `${talvorUid(device, date)}~${textHash(content)}`;
}

/** Renames a recording, because the server has another one under its name. */
export async function rename(row: ActivityRow): Promise<void> {
  const uid = await otherNameOf(row);
  await settle(recordingOf(row), (around) => ({
    rows: around.flatMap((one) => (one.id === row.id ? { ...one, uid } : [])),
    // The row that another phone reported for this same track.
    gone: around.flatMap((one) => (one.uid === uid && !one.gpx_path ? one.id : [])),
  }));
}
