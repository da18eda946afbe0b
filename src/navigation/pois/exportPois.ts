import { either } from '../../base/language.ts';
import { type JobPhase, reportedJob } from '../../devices/watch/reportedJob.ts';
import { phone } from '../../phone/phone.ts';
import type { WatchPoi } from '../cachedPois.ts';
import { placesGpx } from '../placesGpx.ts';
import { gpxFileName, saveGpx } from '../savedGpx.ts';
import { readPoisFromWatch } from './readPois.ts';

export type PoiExportProgress = JobPhase<'reading'> | { phase: 'done'; count: number };

export async function exportSinglePoiToGpx(poi: WatchPoi): Promise<void> {
  await saveGpx(gpxFileName(poi.name, 'poi'), placesGpx([poi]));
}

/**
 * All places on the watch in one file. Never rejects: the outcome is the last thing reported.
 * Nothing in the app calls this yet.
 */
export const exportPoisToGpx = (onProgress: (progress: PoiExportProgress) => void): Promise<void> =>
  reportedJob(
    onProgress,
    'reading',
    either('The POIs couldn’t be exported', 'Les POI n’ont pas pu être exportés'),
    async () => {
      const pois = await readPoisFromWatch();
      if (!pois.length) {
        throw new Error(either('The watch has no POIs to export', 'La montre n’a aucun POI à exporter'));
      }
      await saveGpx(`pois_${phone().clock.now()}.gpx`, placesGpx(pois));
      onProgress({ phase: 'done', count: pois.length });
    },
  );
