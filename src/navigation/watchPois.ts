import { pageCall } from '../phone/pageMessages.ts';
import type { WebPageHandle } from '../phone/WebPage.tsx';
import { getCachedPois } from './cachedPois.ts';

/** Shows the watch's points of interest on a map page. */
export async function showWatchPois(page: WebPageHandle | null): Promise<void> {
  const pois = await getCachedPois();
  if (!pois?.length) return;
  page?.run(pageCall('self', 'showPois', pois));
}
