import type { ListActivity } from './metrics.ts';

let shown: readonly ListActivity[] = [];

/** The list as it was when one of its activities was opened: the way to the ones before and after it. */
export function setActivityList(items: readonly ListActivity[]): void {
  shown = [...items];
}

/** Before and after in the order of the list; both null for an activity that wasn't in it. */
export function neighbors(id: string): { prev: ListActivity | null; next: ListActivity | null } {
  const at = shown.findIndex((item) => item.id === id);
  if (at < 0) return { prev: null, next: null };
  return { prev: shown[at - 1] ?? null, next: shown[at + 1] ?? null };
}
