import { either } from '../../base/language.ts';
import type { AreaBox } from './offlineRegions.ts';

/** Names an area by its middle. */
export const defaultName = ({ minLat, maxLat, minLon, maxLon }: AreaBox): string =>
  either(
    `Area ${((minLat + maxLat) / 2).toFixed(2)}, ${((minLon + maxLon) / 2).toFixed(2)}`,
    `Zone ${((minLat + maxLat) / 2).toFixed(2)}, ${((minLon + maxLon) / 2).toFixed(2)}`,
  );
