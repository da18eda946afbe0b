import { shared } from '../../base/runs.ts';
import { fileNameOf } from '../../phone/files.ts';
import { localId } from '../../services/intervalsIds.ts';
import { activityFileStem, listGpxFiles } from '../files/activityFiles.ts';
import { readTrackFile } from '../formats/trackFile.ts';
import { addRecording, isNewInList } from '../import/addRecording.ts';
import { settleRest } from '../import/settle.ts';
import { getTrackNames } from '../store/activityStore.ts';

/**
 * Takes each track file without an activity into the library, as after a closed app or a lost database. Returns how
 * many activities in the list may have changed.
 */
export const adoptOrphanGpx = shared(async (): Promise<number> => {
  let count = await settleRest();
  const [paths, known] = [await listGpxFiles(), await getTrackNames()];
  for (const path of paths.filter((one) => !known.has(fileNameOf(one)))) {
    const id = idOfTrack(fileNameOf(path).slice(0, -'.gpx'.length));
    // Files that can't be read stay where they are.
    const file = await readTrackFile(path)
      .then((gpx) => addRecording({ id, gpx, path }))
      .catch(() => null);
    if (isNewInList(file?.outcome)) count++;
  }
  return count;
});

const LOGGED = activityFileStem(localId(''));

/** Tracks from a training log are named after its ids, in characters that file names can have. */
const idOfTrack = (name: string): string =>
  name.startsWith(LOGGED) ? localId(name.slice(LOGGED.length)) : name;
