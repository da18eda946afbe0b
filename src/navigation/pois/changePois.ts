import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import { firstBytes } from '../../base/letters.ts';
import { addPoi } from '../../devices/watch/connector.ts';
import { storedLatin } from '../../devices/watch/legacyFields.ts';
import { isAmbit12 } from '../../devices/watch/models.ts';
import { type JobPhase, reportedJob } from '../../devices/watch/reportedJob.ts';
import { expectShownWatch, shownWatch } from '../../devices/watch/shownWatch.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { watchPart } from '../../devices/watch/watchParts.ts';
import { LINK_LOST, writeWhole } from '../../devices/watch/wholeWrites.ts';
import type { DeviceInfo } from '../../phone/modules/ambitUsb.ts';
import { codeOf } from '../../phone/nativeModules.ts';
import { cachedPois, type WatchPoi } from '../cachedPois.ts';
import { buildPoiList, isEmptyEntry, type PoiListEntry, poiEntries, poisToKeep } from './poiList.ts';
import { readPoisFromWatch } from './readPois.ts';

export type PoiAddProgress = JobPhase<'writing'> | { phase: 'done' };

/** The watch's "Waypoint". */
export const USUAL_POI_TYPE = 17;

/** Bytes in UTF-8. */
const LONGEST_NAME = 47;

/** The name as the watch stores it. */
export const poiNameOn = (watch: DeviceInfo | null, name: string): string =>
  (isAmbit12(watch) ? storedLatin(name) : firstBytes(name, LONGEST_NAME).trim()) || 'POI';

/** In degrees: twice the smallest step of the watch. */
const SAME_PLACE = 2e-7;

const isAt = (poi: WatchPoi, lat: number, lon: number): boolean =>
  Math.abs(poi.lat - lat) < SAME_PLACE && Math.abs(poi.lon - lon) < SAME_PLACE;

/**
 * Adds a place to those on the watch, unless it is already there: an earlier attempt may have lost the link just after
 * the write. Never rejects: the outcome is the last thing reported.
 */
export const addPoiToWatch = (
  name: string,
  lat: number,
  lon: number,
  onProgress: (progress: PoiAddProgress) => void,
  type = USUAL_POI_TYPE,
  serial = shownWatch(),
): Promise<void> =>
  reportedJob(
    onProgress,
    'writing',
    either('The POI couldn’t be added', 'Le POI n’a pas pu être ajouté'),
    async () => {
      const watch = await expectShownWatch(serial);
      const kept = poiNameOn(watch, name);
      const held = await readPoisFromWatch().catch(() => []);
      const isThere = held.some((poi) => poi.name === kept && isAt(poi, lat, lon));
      // The type of a place on the watch can't be read.
      if (!isThere || type !== USUAL_POI_TYPE) await addPoi(kept, lat, lon, type);
      await cachedPois.clear();
      if (!isAmbit12(watch) && (await isLost(lat, lon))) {
        throw new Error(
          either(
            `The watch didn’t store “${name}”: the name is too long.`,
            `La montre n’a pas enregistré « ${name} » : ce nom est trop long.`,
          ),
        );
      }
      onProgress({ phase: 'done' });
    },
  );

/**
 * Whether the watch lost the POI. If a name is too long for it, it reports no error but stores an empty entry, which is
 * removed here.
 */
async function isLost(lat: number, lon: number): Promise<boolean> {
  const before = await watchPart('POIs')
    .read(0, 0)
    .catch(() => new Uint8Array());
  const entries = poiEntries(before);
  const isThere = ({ poi }: PoiListEntry) => !!poi && isAt(poi, lat, lon);
  if (!entries.some(isEmptyEntry) || entries.some(isThere)) return false;
  const { keep } = poisToKeep(entries, []);
  await writeWhole([{ part: 'POIs', image: buildPoiList(before, keep), before }]).catch(() => {});
  return true;
}

export interface PoiRemoveResult {
  /** How many POIs are left on the watch. */
  left: number;
  /** How many empty entries were removed too. */
  emptyCleared: number;
  backupPath: string;
}

/** Overwrites the list only if it hasn't changed since it was read, and restores it when the write fails. */
export const removePoisFromWatch = (
  pois: readonly WatchPoi[],
  serial = shownWatch(),
): Promise<PoiRemoveResult> =>
  linkedJob(async () => {
    try {
      return await removeNow(pois, serial);
    } finally {
      await cachedPois.clear();
    }
  });

async function removeNow(pois: readonly WatchPoi[], serial: string): Promise<PoiRemoveResult> {
  const watch = await expectShownWatch(serial);
  if (isAmbit12(watch)) throw new Error(t.poiRemoveLegacy);
  const before = await watchPart('POIs').read(0, 0);
  const { keep, empty } = poisToKeep(poiEntries(before), pois);
  try {
    const [backupPath = ''] = await writeWhole([{ part: 'POIs', image: buildPoiList(before, keep), before }]);
    console.log(`[pois] copy saved before removing: ${backupPath}`);
    return { left: keep.length, emptyCleared: empty, backupPath };
  } catch (error) {
    if (codeOf(error) === 'POI_LIST_CHANGED') throw new Error(t.poiRemoveChanged);
    throw codeOf(error) === LINK_LOST ? error : new Error(t.poiRemoveFailedRestored(messageOf(error)));
  }
}
