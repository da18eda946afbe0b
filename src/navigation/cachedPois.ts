import { json } from '../phone/preferences.ts';
import { watchCache } from './watchCache.ts';

/** A point of interest on the watch. */
export interface WatchPoi {
  name: string;
  /** Degrees (WGS84). */
  latitude: number;
  longitude: number;
}

const isList = (value: unknown): value is WatchPoi[] => Array.isArray(value);

export const cachedPois = watchCache('corvell:cachedPois', json(isList));

/** As last read from the watch; null when none were. */
export const getCachedPois: () => Promise<WatchPoi[] | null> = cachedPois.get;
