/*
 * Tells `sharedFiles` how to exchange an activity's two files, the GPX track and the device's FIT
 * file: where progress is stored, where the file lies, how to recognise it and how to keep what
 * arrives. The FIT file's path derives from the track's, so a row needs its track first.
 */
import { siblingOf, writeFitFile } from '../../library/files/activityFiles.ts';
import { isFit } from '../../library/formats/fitRecords.ts';
import { decodeXml } from '../../library/formats/xmlText.ts';
import { attachTrack } from '../../library/import/attachTrack.ts';
import { setActivityTrack } from '../../library/store/activityStore.ts';
import { flag, preference, textList, textsByKey } from '../../phone/preferences.ts';
import { sharedFiles } from './sharedFiles.ts';
import { takenNames } from './sharedNames.ts';
import { giveWhole, judgeFit, shareAnew, toldByTrack } from './wholeRecordings.ts';

/**
 * `isOne` decodes only the first 5000 bytes, and accepts a root element with a namespace prefix
 * too, such as `<x:gpx >`.
 */
export const tracks = sharedFiles({
  format: 'gpx',
  onServer: preference('talvor.sync.blobsPushed', textList, []),
  missing: preference('talvor.sync.missingTracks', textsByKey, {}),
  notThere: preference('talvor.sync.lostTracks', textList, []),
  pathOf: ({ gpx_path }) => gpx_path,
  isOne: (bytes) => /<(?:[\w.-]+:)?gpx[\s>]/.test(decodeXml(bytes.subarray(0, 5000))),
  async keep(row, bytes) {
    const gpx = decodeXml(bytes);
    const told = await toldByTrack(row, gpx);
    await (told ? giveWhole({ row: told, gpx }) : attachTrack(row.id, gpx));
    return true;
  },
});

export const refusesFits = preference('talvor.sync.refusesFits', flag, false);

/** What devices gave: it alone tells power and much else. */
export const fits = sharedFiles({
  format: 'fit',
  onServer: preference('talvor.sync.fitsPushed', textList, []),
  missing: preference('talvor.sync.missingFits', textsByKey, {}),
  notThere: preference('talvor.sync.lostFits', textList, []),
  isRefused: refusesFits,
  // An empty track path stays empty instead of becoming the path of a FIT file.
  pathOf: ({ gpx_path }) => gpx_path && siblingOf(gpx_path, '.fit'),
  isOne: isFit,
  async keep(row, bytes) {
    const { id, gpx_path } = row;
    // Without a track, there is nothing yet that it could lie beside.
    if (!gpx_path) return false;
    const judged = await judgeFit(row, bytes);
    // Any verdict but 'same' ends with true and without writing the file beside this track. Only a
    // row listed in `takenNames` can be replaced by what the file holds, and `shareAnew` runs only
    // once `giveWhole` has succeeded.
    if (judged !== 'same') {
      const isCopy = id in (await takenNames.get());
      if (isCopy && judged !== 'lesser' && (await giveWhole(judged))) await shareAnew(judged);
      return true;
    }
    // A phone without room must still send what it has.
    const path = await writeFitFile(id, bytes, true).catch(() => null);
    // For its figures to be read anew.
    return Boolean(path) && setActivityTrack(id, gpx_path);
  },
});
