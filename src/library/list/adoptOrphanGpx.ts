import { shared } from '../../base/runs.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { listGpxFiles, pathOfGpx } from '../files/activityFiles.ts';
import { readTrackFile } from '../formats/trackFile.ts';
import { idOfTrack, joinLogDoubles } from '../import/logTracks.ts';
import { settleRest } from '../import/settle.ts';
import { takeRecording } from '../import/takeRecording.ts';
import { ACTIVITY_PAGE, getTrackNames } from '../store/activityStore.ts';

/**
 * Takes each track file without an activity into the library, as after a closed app or a lost database, and tells how much may
 * have changed in the list. `onPage` hears of each page's worth.
 */
export const adoptOrphanGpx = shared(async (onPage: () => void = () => {}): Promise<number> => {
  await takeReplacement().catch(() => {});
  let count = (await joinLogDoubles()) + (await settleRest());
  const [paths, known] = [await listGpxFiles(), await getTrackNames()];
  for (const path of paths.filter((one) => !known.has(fileNameOf(one)))) {
    const id = idOfTrack(fileNameOf(path).slice(0, -'.gpx'.length));
    // What can't be read stays where it is.
    const file = await readTrackFile(path)
      .then((gpx) => takeRecording({ id, gpx, path }))
      .catch(() => null);
    if (file?.taken === 'new' && ++count % ACTIVITY_PAGE === 0) onPage();
  }
  return count;
});

/** Earlier versions laid the files of a recording ready before they gave them the place of others. */
async function takeReplacement(): Promise<void> {
  const { files } = phone();
  const folder = `${files.documents}/replacement`;
  if (!(await files.exists(folder))) return;
  const isReady = await files.exists(`${folder}/ready.json`);
  for (const ending of isReady ? ['.fit', '.sml', '.gpx'] : []) {
    const path = `${folder}/activity${ending}`;
    if (await files.exists(path)) await files.move(path, pathOfGpx(`replacement${ending}`));
  }
  await files.remove(folder);
}
