import { getAllActivities } from '../../library/store/activityStore.ts';
import { getDeletedIds } from '../../library/store/deletedActivities.ts';
import { getDeviceInfo } from '../watch/connector.ts';
import { watchFamily } from '../watch/models.ts';

/** A log that a watch gave. */
export interface LogToStore {
  id: string;
  distanceM: number;
  durationS: number;
}

/** Whether the library has a new log, or had it until the user deleted it, under another id. */
export type IsKnownOtherwise = (log: LogToStore) => boolean;

/**
 * A Dedozev gives an outing's start by the second or by the minute, and older activities are named after the first
 * position, which may come minutes later: one outing can have two ids. Another watch that was worn meanwhile has
 * measured another distance.
 */
export async function findDedozevTwins(): Promise<IsKnownOtherwise> {
  const info = await getDeviceInfo().catch(() => null);
  if (watchFamily(info?.model) !== 'dedozev') return () => false;
  const [activities, deletedIds] = await Promise.all([getAllActivities(), getDeletedIds()]);
  return (log) =>
    deletedIds.some((other) => isByMinute(log.id) !== isByMinute(other) && beginsWithin(other, log)) ||
    activities.some(
      (other) =>
        beginsWithin(other.id, log) && Math.abs(other.distance_m - log.distanceM) <= log.distanceM / 100,
    );
}

const isByMinute = (id: string) => id.endsWith('00');

/** From the log's first minute to its end. */
function beginsWithin(otherId: string, { id, durationS }: LogToStore): boolean {
  const [start, other] = [startOf(id), startOf(otherId)];
  return other >= start - (start % 60_000) && other <= start + durationS * 1000;
}

/** Milliseconds; not a number for ids that name no time. */
const startOf = (id: string): number =>
  Date.parse(id.replace(/^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)$/, '$1-$2-$3T$4:$5:$6Z'));
