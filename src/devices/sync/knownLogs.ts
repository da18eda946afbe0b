import { listSmlFiles, siblingOf } from '../../library/files/activityFiles.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { preference, textList } from '../../phone/preferences.ts';

/** Ids of the logs that watches have given since the app began to remember them. */
const given = preference('watchLogsGiven.v2', textList, []);

/**
 * The logs that a watch needn't give again, because this phone or another already has them. If an outing only came as a
 * file, its log isn't among them: the watch may have more data.
 */
export async function readKnownLogs(): Promise<string[]> {
  const [rows, smlFiles, givenIds] = await Promise.all([getAllRecordings(), listSmlFiles(), given.get()]);
  const files = new Set(smlFiles);
  const wasGiven = ({ gpx_path, synced_at, updated_at }: ActivityRow) =>
    files.has(siblingOf(gpx_path, '.sml')) ||
    // Rows from another phone or a backup were changed before they came here.
    updated_at < synced_at;
  return [...new Set([...givenIds, ...rows.filter(wasGiven).map(({ id }) => id)])];
}

export const forgetGivenLogs = (): Promise<void> => given.clear();

export async function rememberGivenLogs(ids: ReadonlySet<string>): Promise<void> {
  await given.change((before) => [...new Set([...before, ...ids])]).catch(() => {});
}
