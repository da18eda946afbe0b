import { written } from '../../base/figures.ts';
import { fileStem } from '../../base/fileNames.ts';
import { either } from '../../base/language.ts';
import { firstLetters, shortName } from '../../base/letters.ts';
import { ownFile } from '../../base/ownFile.ts';
import { listGpxDirFiles, readGpxDirFile, writeGpxToSdCard } from '../../devices/garmin/garminStorage.ts';
import type { GarminCard } from '../../devices/garmin/linkedGarmin.ts';
import { inWorker } from '../inWorker.ts';
import type { RouteName } from './fittedGpx.ts';

/** Writes GPX files to the memory card of a Garmin device. */

/** Cards allow longer names, but no screen shows them. */
const LONGEST_NAME = 100;

/** The most points of a track that the model shows. No model shows fewer than the default. */
export const mostTrackPoints = ({ model }: GarminCard): number =>
  /gpsmap\W*66/i.test(model) ? 20_000 : 10_000;

export interface OnCard {
  fileName: string;
  /** Says what had to be changed in the file; "" if nothing. */
  note: string;
}

/** Writes a GPX file to a card, with as much detail as the device shows. */
export async function sendToCard(
  card: GarminCard,
  source: string | Uint8Array,
  name: RouteName,
): Promise<OnCard> {
  const mostPoints = mostTrackPoints(card);
  const { gpx, thinnedFrom, isTrack } = await inWorker('fittedGpx', source, name, mostPoints);
  const notes = [
    isTrack &&
      either(
        'It is too long for a route, so the device lists it under its tracks.',
        'Il est trop long pour un itinéraire : vous le trouverez parmi les traces de l’appareil.',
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
    `It was reduced from ${written(from)} to ${written(to)} points, the most that the device shows.`,
    `Il a été réduit de ${written(from)} à ${written(to)} points, le maximum que l’appareil affiche.`,
  );

/**
 * Writes a GPX file to a card without overwriting anything: if another file has its name, it becomes "Name 2.gpx".
 * Returns the name.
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
