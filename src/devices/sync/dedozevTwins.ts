import { getAllActivities, getDeletedIds } from '../../library/store/activityStore.ts';
import { getDeviceInfo } from '../watch/connector.ts';
import { watchFamily } from '../watch/models.ts';

/** Whether the library has a new log, or had it until the user deleted it, under another id. */
export type IsKnownOtherwise = (id: string, distanceM: number) => boolean;

/**
 * A Dedozev tells when an outing began by the minute over the cable and by the second over Bluetooth, and so gives
 * it two ids. Another watch that was worn that minute has measured another distance.
 */
export async function findDedozevTwins(): Promise<IsKnownOtherwise> {
  const info = await getDeviceInfo().catch(() => null);
  if (watchFamily(info?.model) !== 'dedozev') return () => false;
  const [activities, deletedIds] = await Promise.all([getAllActivities(), getDeletedIds()]);
  return (id, distanceM) =>
    deletedIds.some((other) => isOtherClock(id, other)) ||
    activities.some(
      (other) => isOtherClock(id, other.id) && Math.abs(other.distance_m - distanceM) <= distanceM / 100,
    );
}

const DIGITS_TO_THE_MINUTE = '20260614T0747'.length;
const isByMinute = (id: string) => id.endsWith('00');

const isOtherClock = (id: string, other: string) =>
  isByMinute(id) !== isByMinute(other) && other.startsWith(id.slice(0, DIGITS_TO_THE_MINUTE));
