import { listSmlFiles, siblingOf } from '../../library/files/activityFiles.ts';
import { type ActivityRow, getAllActivities, getAllSyncedIds } from '../../library/store/activityStore.ts';
import { preference, textList } from '../../phone/preferences.ts';

/** Ids of the logs that watches have given since the app remembers it. */
const given = preference('watchLogsGiven.v1', textList, []);

/**
 * The logs that a watch needn't give. Of an outing that came here as a file, it may have more: such a log is asked for once.
 */
export async function readKnownLogs(): Promise<string[]> {
  const [ids, rows, smlFiles, givenIds] = await Promise.all([
    getAllSyncedIds(),
    getAllActivities(),
    listSmlFiles(),
    given.get(),
  ]);
  const read = new Set([...smlFiles, ...givenIds]);
  const isFromFile = ({ id, gpx_path, synced_at, updated_at }: ActivityRow) =>
    gpx_path !== '' &&
    // What another phone or a backup told was changed before it came here.
    updated_at === synced_at &&
    !read.has(siblingOf(gpx_path, '.sml')) &&
    !read.has(id);
  const fromFiles = new Set(rows.filter(isFromFile).map(({ id }) => id));
  return ids.filter((id) => !fromFiles.has(id));
}

export async function rememberGivenLogs(ids: ReadonlySet<string>): Promise<void> {
  await given.change((before) => [...new Set([...before, ...ids])]).catch(() => {});
}
