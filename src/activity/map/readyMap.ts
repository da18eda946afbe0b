import { getMapProvider } from '../../maps/mapProvider.ts';
import { prepareWebPage } from '../../phone/pageFrames.ts';
import { buildActivityMapHtml } from './activityMapPage.ts';

/** Loads the map's page before an activity is opened. */
export async function prepareMap(isDark: boolean): Promise<void> {
  prepareWebPage(buildActivityMapHtml(await getMapProvider(), isDark));
}
