import { settle } from '../../library/import/settle.ts';
import { recordingOf } from '../../library/outings/recording.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { talvorUid, textHash } from '../../library/store/activityUid.ts';
import { runTogether } from '../../library/store/libraryDatabase.ts';
import { phone } from '../../phone/phone.ts';

/**
 * A name stands for one track, for ever: "Ambit3 Peak|2024-05-01T07:30", or where that is taken the same with a hash of the
 * track. A recording that has grown is another track.
 */

/** Activities without a full start minute would all share one name: exchanging it would mix them up. */
export const isUsualName = (uid: string): boolean => /\|.{16}(:\d\d)?$/.test(uid);

export const isName = (uid: string): boolean => isUsualName(uid) || /\|.{16}~\w+$/.test(uid);

/**
 * Gives a name to each recording that has none, or one that another phone has deleted for its own of that minute. `taken`:
 * names that stand for others, of which the library needn't have any.
 */
export async function nameRecordings(deleted: ReadonlySet<string>, taken: readonly string[]): Promise<void> {
  const rows = await getAllRecordings();
  const used = new Set([...deleted, ...taken, ...rows.map(({ uid = '' }) => uid)]);
  const unnamed = rows.filter(
    ({ uid, device, date }) => (!uid || deleted.has(uid)) && isUsualName(talvorUid(device, date)),
  );
  // Of those that one device began in the same minute, the longest has the usual name.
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

/** It tells the track, or the start where there is none. */
async function otherNameOf({ device, date, gpx_path }: ActivityRow): Promise<string> {
  const hasTrack = gpx_path && (await phone().files.exists(gpx_path));
  const content = hasTrack ? new TextDecoder('latin1').decode(await phone().files.readBytes(gpx_path)) : date;
  return `${talvorUid(device, date)}~${textHash(content)}`;
}

/** Makes room under a name for the recording that the server has there. */
export async function rename(row: ActivityRow): Promise<void> {
  const uid = await otherNameOf(row);
  await settle(recordingOf(row), (around) => ({
    rows: around.flatMap((one) => (one.id === row.id ? { ...one, uid } : [])),
    // What another phone has told of this very track.
    gone: around.flatMap((one) => (one.uid === uid && !one.gpx_path ? one.id : [])),
  }));
}
