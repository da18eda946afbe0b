import { written } from '../../base/figures.ts';
import { fileStem } from '../../base/fileNames.ts';
import { either } from '../../base/language.ts';
import { firstLetters, shortName } from '../../base/letters.ts';
import { ownFile } from '../../base/ownFile.ts';
import { listGpxDirFiles, readGpxDirFile, writeGpxToSdCard } from '../../devices/garmin/garminStorage.ts';
import type { GarminCard } from '../../devices/garmin/linkedGarmin.ts';
import { aside } from '../asideWork.ts';
import type { RouteName } from './fittedGpx.ts';

/** The way of GPX files onto the memory card of a Garmin device. */

/** Cards take more, but no screen shows it. */
const LONGEST_NAME = 100;

/** Of a track, by model; no model shows less. */
export const mostTrackPoints = ({ model }: GarminCard): number =>
  /gpsmap\W*66/i.test(model) ? 20_000 : 10_000;

export interface OnCard {
  fileName: string;
  /** What isn't there as it was in the file; "" when all is. */
  note: string;
}

/** Puts a GPX file on a card, in as much detail as its device shows. */
export async function sendToCard(
  card: GarminCard,
  source: string | Uint8Array,
  name: RouteName,
): Promise<OnCard> {
  const mostPoints = mostTrackPoints(card);
  const { gpx, thinnedFrom, isTrack } = await aside('fittedGpx', source, name, mostPoints);
  const notes = [
    isTrack &&
      either(
        'Look for it among the device’s tracks: it is too long for its routes.',
        'Cherchez-le parmi les traces de l’appareil : il est trop long pour ses itinéraires.',
      ),
    thinnedFrom > 0 && thinnedText(thinnedFrom, mostPoints),
  ];
  return {
    fileName: await writeToCard(card.volumeIndex, name.name, gpx),
    note: notes.filter(Boolean).join(' '),
  };
}

export const thinnedText = (from: number, to: number): string =>
  either(
    `Of its ${written(from)} points it has the ${written(to)} that matter most: the device shows no more.`,
    `Sur ses ${written(from)} points, il garde les ${written(to)} plus importants : l’appareil n’en affiche pas plus.`,
  );

/**
 * Puts a GPX file on a card without touching what is there: another file of that name makes it "Name 2.gpx". Answers the
 * name.
 */
export async function writeToCard(volumeIndex: number, name: string, gpx: string): Promise<string> {
  const held = await listGpxDirFiles(volumeIndex);
  const stem = fileStem(name) || 'Route';
  let isThere = false;
  const fileName = await ownFile(
    held,
    (ending) => `${shortName(stem, LONGEST_NAME, firstLetters, ending)}.gpx`,
    async (file) => {
      const text = await readGpxDirFile(volumeIndex, file).catch(() => null);
      isThere = text === gpx;
      return isThere || text === '';
    },
  );
  if (!isThere) await writeGpxToSdCard(volumeIndex, fileName, gpx);
  return fileName;
}
