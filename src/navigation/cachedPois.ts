import type { Place } from '../base/geodesy.ts';
import { isRecord } from '../phone/answers.ts';
import { listOf } from '../phone/preferences.ts';
import { watchCache } from './watchCache.ts';

/** A point of interest on the watch. */
export interface WatchPoi extends Place {
  name: string;
}

const isPoi = (entry: unknown): entry is WatchPoi =>
  isRecord(entry) &&
  typeof entry.name === 'string' &&
  Number.isFinite(entry.lat) &&
  Number.isFinite(entry.lon);

export const cachedPois = watchCache('corvell:cachedPois', listOf(isPoi));

/** The POIs as last read from the watch; null if there is no copy. */
export const getCachedPois: () => Promise<WatchPoi[] | null> = cachedPois.get;
