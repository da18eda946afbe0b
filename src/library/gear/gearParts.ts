import { DAY_MS, localDate } from '../../base/calendarDays.ts';
import { startMsOf } from '../store/activityUid.ts';
import { snapshotOf } from './gearPlan.ts';
import { type Gear, getAllGear } from './gearStore.ts';
import { madeAt } from './gearUsage.ts';

/** 0 where nobody knows. */
const newAt = (gear: Gear): number => madeAt(gear.id) || startMsOf(snapshotOf(gear)?.purchased ?? '');

/**
 * Whether a part was on its gear when an activity began: from the day on which it was mounted. Whoever enters a bike together
 * with its chain has ridden both before.
 */
export const wasMounted = (part: Gear, gear: Gear, startMs: number): boolean =>
  localDate(newAt(part)) <= localDate(startMs) || newAt(part) - newAt(gear) < DAY_MS;

/** What an activity that began then wears of a gear's parts; without a time, all that are there now. */
export function partsOf(all: readonly Gear[], gearId: string, startMs: number): Gear[] {
  const gear = all.find(({ id }) => id === gearId);
  return all.filter(
    (part) =>
      gear &&
      part.parentId === gearId &&
      !part.retired &&
      !part.deleted &&
      (!startMs || wasMounted(part, gear, startMs)),
  );
}

export async function withParts(gearIds: readonly string[], startMs: number): Promise<string[]> {
  const all = await getAllGear();
  return gearIds.flatMap((id) => [id, ...partsOf(all, id, startMs).map((part) => part.id)]);
}
