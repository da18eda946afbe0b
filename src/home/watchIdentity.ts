/*
 * Reads a newly linked watch's identity and, from a Dedozev watch, its travel history and tracked
 * log. Failed reads become null, so one of them doesn't keep Home from showing the rest.
 */
import { type DedozevDeviceLog, decodeDeviceLog, realTrackPoints } from '../devices/sync/dedozevLog.ts';
import {
  type DeviceInfo,
  getDeviceInfo,
  readDeviceHistoryRaw,
  readDeviceLogRaw,
} from '../devices/watch/connector.ts';
import { rememberWatch } from '../devices/watch/seenWatches.ts';
import { type DeviceHistory, decodeDeviceHistory } from '../navigation/dedozev/travelHistory.ts';
import { isDedozev } from './homeState.ts';

/** What Home reads from a watch when it links it. Each function returns null for what it can't read. */

export async function readIdentity(): Promise<DeviceInfo | null> {
  const watch = await getDeviceInfo().catch(() => null);
  // Only a watch that has identified itself is remembered. This isn't covered by the catch above,
  // so a failure to store it rejects.
  if (watch) await rememberWatch(watch);
  return watch;
}

/** For a watch that doesn't identify itself. */
export const nameOnly = (name: string): DeviceInfo => ({
  name,
  model: '',
  serial: '',
  fwVersion: '',
  hwVersion: '',
  battery: -1,
});

export async function readTravelHistory(watch: DeviceInfo | null): Promise<DeviceHistory | null> {
  // Other watches are ruled out before anything is sent to them.
  if (!isDedozev(watch)) return null;
  try {
    return decodeDeviceHistory(await readDeviceHistoryRaw());
  } catch {
    return null;
  }
}

export async function readTrackedLog(watch: DeviceInfo | null): Promise<DedozevDeviceLog | null> {
  if (!isDedozev(watch)) return null;
  try {
    const log = decodeDeviceLog(await readDeviceLogRaw());
    // A log that decodes but has no real track points counts as no log.
    return log && realTrackPoints(log).length > 0 ? log : null;
  } catch {
    return null;
  }
}
