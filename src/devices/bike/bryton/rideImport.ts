import { either } from '../../../base/language.ts';
import type { OnSyncProgress } from '../../../library/import/syncProgress.ts';
import { importRides, reportedImport } from '../importRides.ts';
import { connectBryton, detectBryton, isFitName, listFolder, readFile } from './brytonUsb.ts';

const ROOT = '';
const ID_START = 'bryton_';

export const brytonActivityId = (fileName: string): string => ID_START + fileName.replace(/\.fit$/i, '');

/** Imports the Aero 60's new rides into the library. */
export const syncBrytonRides = (onProgress: OnSyncProgress): Promise<number> =>
  reportedImport(onProgress, 'reading', async (report) => {
    try {
      await connectBryton();
      const names = (await listFolder(ROOT)).filter(isFitName).sort();
      const nameOf = new Map(names.map((name) => [brytonActivityId(name), name]));
      const rides = {
        ids: [...nameOf.keys()],
        read: (id: string) => readRide(nameOf.get(id)!),
        creator: 'dravik (Bryton Aero 60)',
      };
      return await importRides(rides, (progress) => {
        if (progress.current < progress.total) report('writing', progress);
      });
    } catch (error) {
      throw (await detectBryton()).plugged ? error : unplugged();
    }
  });

/** People read this once the Bryton is plugged in again: until then, its card is hidden. */
const unplugged = () =>
  new Error(
    either(
      'The Bryton was unplugged too early. Sync again to load the rest.',
      'Le Bryton a été débranché trop tôt. Relancez la synchronisation pour charger le reste.',
    ),
  );

/** A single unreadable file is left for the next import. If the cable was pulled, the import fails instead. */
const readRide = (name: string): Promise<Uint8Array | null> =>
  readFile(name).catch(async (error) => {
    await listFolder(ROOT).catch(() => {
      throw error;
    });
    return null;
  });
