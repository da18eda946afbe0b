import { DAY_MS, localDate } from '../../base/calendarDays.ts';
import { startMsOf } from '../store/activityUid.ts';
import { snapshotOf } from './gearPlan.ts';
import { type Gear, getAllGear } from './gearStore.ts';
import { madeAt } from './gearUsage.ts';

/** When the gear or part was entered here or bought; 0 if unknown. */
const newAt = (gear: Gear): number => madeAt(gear.id) || startMsOf(snapshotOf(gear)?.purchased ?? '');

/**
 * Whether a part was on its gear when an activity began. It counts from the day on which it was mounted. If it was
 * entered together with its gear, it was there from the start.
 */
export const wasMounted = (part: Gear, gear: Gear, startMs: number): boolean =>
  localDate(newAt(part)) <= localDate(startMs) || newAt(part) - newAt(gear) < DAY_MS;

/** The parts that gear had when an activity began. Without a start time, all parts that it has now. */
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
