import type { ListName } from './listPreferences.ts';

export type SortKey = 'uploaded' | 'name' | 'distance' | 'ascent';

export interface SortableItem {
  name?: string;
  distanceM?: number;
  ascentM?: number;
  uploadedAt?: number;
}

const KEYS: Record<ListName, readonly SortKey[]> = {
  activities: ['uploaded', 'name', 'distance', 'ascent'],
  routes: ['name', 'distance', 'ascent'],
  pois: ['name'],
};

/** The sort keys that a list offers. */
export const sortKeysFor = (list: string): SortKey[] =>
  Object.hasOwn(KEYS, list) ? [...KEYS[list as ListName]] : [];

// Ignores case and accents.
const names = new Intl.Collator(undefined, { sensitivity: 'base' });

/** A sorted copy: names from A to Z, everything else from the largest or newest. */
export function sortItems<Item extends SortableItem>(items: readonly Item[], key: string): Item[] {
  if (key === 'name') return items.toSorted((a, b) => names.compare(a.name ?? '', b.name ?? ''));
  const field = key === 'distance' ? 'distanceM' : key === 'ascent' ? 'ascentM' : 'uploadedAt';
  return items.toSorted((a, b) => (b[field] ?? 0) - (a[field] ?? 0));
}
