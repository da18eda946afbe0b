import { perPhone } from '../../phone/phone.ts';
import type { ListActivity } from './metrics.ts';

const snapshot = perPhone(() => ({ items: [] as readonly ListActivity[] }));

/** The list as it was when one of its activities was opened: the way to the ones before and after it. */
export function setActivityList(items: readonly ListActivity[]): void {
  snapshot().items = [...items];
}

/** Before and after in the order of the list; both null for an activity that wasn't in it. */
export function neighbors(id: string): { prev: ListActivity | null; next: ListActivity | null } {
  const { items } = snapshot();
  const at = items.findIndex((item) => item.id === id);
  if (at < 0) return { prev: null, next: null };
  return { prev: items[at - 1] ?? null, next: items[at + 1] ?? null };
}
