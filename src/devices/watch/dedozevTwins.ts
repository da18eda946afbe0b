import { getAllSyncedIds } from '../../library/store/activityStore.ts';
import { getDeviceInfo } from './connector.ts';

const SAME_START_MS = 180_000;

/**
 * A Dedozev tells when an outing began by the minute over the cable and by the second over Bluetooth, and so gives
 * it two ids. The answer tells whether the library has, or had, the outing under its other id.
 */
export async function findDedozevTwins(): Promise<(id: string) => boolean> {
  const info = await getDeviceInfo().catch(() => null);
  if (info?.model !== 'Hoopoe') return () => false;
  const known = (await getAllSyncedIds()).map((id) => ({ startMs: startOf(id), isByMinute: isByMinute(id) }));
  return (id) =>
    known.some(
      (other) =>
        other.isByMinute !== isByMinute(id) && Math.abs(other.startMs - startOf(id)) <= SAME_START_MS,
    );
}

const isByMinute = (id: string) => id.endsWith('00');

/** Not a number for an id that tells no time. */
const startOf = (id: string) =>
  Date.parse(id.replace(/^(\d{4})(\d\d)(\d\d)T(\d\d)(\d\d)(\d\d)$/, '$1-$2-$3T$4:$5:$6Z'));
