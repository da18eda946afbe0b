import type { OnSyncProgress } from '../../../library/import/syncProgress.ts';
import { importRides, reportedImport } from '../importRides.ts';
import { connectBryton, isFitName, listFolder, readFile } from './brytonUsb.ts';

const ROOT = '';
const ID_START = 'bryton_';

export const brytonActivityId = (fileName: string): string => ID_START + fileName.replace(/\.fit$/i, '');

/** Imports the Aero 60's new rides into the library. */
export const syncBrytonRides = (onProgress: OnSyncProgress): Promise<number> =>
  reportedImport(onProgress, 'reading', async (report) => {
    await connectBryton();
    const names = (await listFolder(ROOT)).filter(isFitName).sort();
    const nameOf = new Map(names.map((name) => [brytonActivityId(name), name]));
    const rides = {
      ids: [...nameOf.keys()],
      read: (id: string) => readRide(nameOf.get(id)!),
      creator: 'dravik (Bryton Aero 60)',
    };
    return importRides(rides, (progress) => {
      if (progress.current < progress.total) report('writing', progress);
    });
  });

/** A single unreadable file is left for the next import. If the cable was pulled, the import fails instead. */
const readRide = (name: string): Promise<Uint8Array | null> =>
  readFile(name).catch(async (error) => {
    await listFolder(ROOT).catch(() => {
      throw error;
    });
    return null;
  });
