import { listSmlFiles, siblingOf } from '../../library/files/activityFiles.ts';
import { type ActivityRow, getAllRecordings } from '../../library/store/activityStore.ts';
import { preference, textList } from '../../phone/preferences.ts';

/** Ids of the logs that watches have delivered since the app began to remember them. */
const delivered = preference('watchLogsGiven.v2', textList, []);

/**
 * The logs that a watch needn't deliver again, because this phone or another already has them. If an outing only came
 * as a file, its log isn't among them: the watch may have more data.
 */
export async function readKnownLogs(): Promise<string[]> {
  const [rows, smlFiles, deliveredIds] = await Promise.all([
    getAllRecordings(),
    listSmlFiles(),
    delivered.get(),
  ]);
  const files = new Set(smlFiles);
  const wasDelivered = ({ gpx_path, synced_at, updated_at }: ActivityRow) =>
    files.has(siblingOf(gpx_path, '.sml')) ||
    // Rows from another phone or a backup were changed before they came here.
    updated_at < synced_at;
  return [...new Set([...deliveredIds, ...rows.filter(wasDelivered).map(({ id }) => id)])];
}

export const forgetDeliveredLogs = (): Promise<void> => delivered.clear();

export async function rememberDeliveredLogs(ids: ReadonlySet<string>): Promise<void> {
  await delivered.change((before) => [...new Set([...before, ...ids])]).catch(() => {});
}
