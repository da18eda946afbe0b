import { either } from '../../base/language.ts';
import type { AreaBox } from './offlineRegions.ts';

export const countText = (count: number): string => count.toLocaleString('en');

export function megabytesText(bytes: number, decimalsBelow = 10): string {
  const megabytes = bytes / 1_000_000;
  return `${megabytes.toFixed(megabytes < decimalsBelow ? 1 : 0)} MB`;
}

/** Names an area by its middle. */
export const defaultName = ({ minLat, maxLat, minLon, maxLon }: AreaBox): string =>
  either(
    `Area ${((minLat + maxLat) / 2).toFixed(2)}, ${((minLon + maxLon) / 2).toFixed(2)}`,
    `Zone ${((minLat + maxLat) / 2).toFixed(2)}, ${((minLon + maxLon) / 2).toFixed(2)}`,
  );
