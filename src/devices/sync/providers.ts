import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import {
  DEDOZEV_TRACKLOG_BASE,
  DEDOZEV_TRACKLOG_SIZE,
  decodeTrackLogToActivities,
} from '../../navigation/dedozev/trackLog.ts';
import { decodeDeviceHistory } from '../../navigation/dedozev/travelHistory.ts';
import { flag, preference } from '../../phone/preferences.ts';
import * as watch from '../watch/connector.ts';
import { modelNamedIn } from '../watch/models.ts';
import { syncWatchSteps } from './readDailySteps.ts';

/** The source of a watch's logs for one sync. Functions that the device doesn't support are missing. */
export interface DeviceProvider {
  deviceName: string;
  /** Each sync gets all logs, and stores those again that differ from the stored ones. */
  refreshExisting?: boolean;
  connect(): Promise<watch.WatchConnection>;
  disconnect(): Promise<void>;
  /** One GPX text per log. */
  getLogs(knownIds: readonly string[]): Promise<string[]>;
  onSyncProgress(listener: (progress: { current: number; total: number }) => void): () => void;
  /** Base64 FIT files, in the order of the last result of `getLogs`. */
  getLogFits?(): Promise<(string | null)[]>;
  /** Paths of the SML files, in the same order. */
  getLogSmlFiles?(folder: string, modeNames?: Record<string, string>): Promise<string[]>;
  /** How many logs were marked as synced on the watch. */
  markSyncedLogs?(count: number): Promise<number>;
  /** How many days were read. */
  syncDailySteps?(): Promise<number>;
  /** Reads the wearer's heart rates and build, which other features need. Never rejects. */
  readWearer?(): Promise<void>;
  setClock?(): Promise<void>;
}

/** Loaded only when needed: the start screen imports this file, but not the tables of all settings. */
const readWearer = async () => (await import('../../watchconfig/settings/watchSettings.ts')).readWearer();

export const ambitDeviceProvider: DeviceProvider = {
  deviceName: 'Suunto Ambit',
  connect: watch.connect,
  disconnect: watch.disconnect,
  getLogs: watch.getLogs,
  onSyncProgress: watch.onSyncProgress,
  getLogFits: watch.getLogFits,
  getLogSmlFiles: watch.getLogSmlFiles,
  markSyncedLogs: (count) => markReadLogsSynced(count),
  syncDailySteps: syncWatchSteps,
  readWearer,
  setClock: watch.setDateTime,
};

/** The link is already open, and stays open. */
export const ambitBleDeviceProvider: DeviceProvider = {
  ...ambitDeviceProvider,
  deviceName: 'Suunto Ambit (BLE)',
  connect: watch.bleConnection,
  disconnect: async () => {},
  markSyncedLogs: (count) => markReadLogsSynced(count, ' (BLE, unverified)'),
};

/** This watch keeps one track for everything. Its history says where an outing begins and ends. */
export const dedozevDeviceProvider: DeviceProvider = {
  deviceName: 'Suunto Dedozev',
  refreshExisting: true,
  connect: watch.connect,
  disconnect: watch.disconnect,
  async getLogs() {
    const region = await watch.readRegion(DEDOZEV_TRACKLOG_BASE, DEDOZEV_TRACKLOG_SIZE);
    return decodeTrackLogToActivities(region, await readOutings());
  },
  onSyncProgress: () => () => {},
  setClock: watch.setDateTime,
  readWearer,
};

/**
 * Without the outings, the whole log would become one activity that lasts for days. It is better to import nothing now,
 * and everything next time.
 */
async function readOutings() {
  const read = async () => {
    const history = decodeDeviceHistory(await watch.readDeviceHistoryRaw());
    if (history) return history.sessions;
    throw new Error(
      either(
        'The watch didn’t say when its activities began. Please try again.',
        'La montre n’a pas dit quand ses activités ont commencé. Veuillez réessayer.',
      ),
    );
  };
  return read().catch(read);
}

const MARK_SYNCED_STORAGE_KEY = 'corvell:markSynced';
const markSynced = preference(MARK_SYNCED_STORAGE_KEY, flag, false);
export const isMarkSyncedEnabled = markSynced.get;
export const setMarkSyncedEnabled = markSynced.keep;

/** Never rejects. Returns 0 if the watch isn't known to support the mark. */
export async function markReadLogsSynced(count: number, tag = ''): Promise<number> {
  if (count <= 0) return 0;
  const info = await watch.getDeviceInfo().catch(() => null);
  const support = resolveMarkSyncedSupport(`${info?.model ?? ''} ${info?.name ?? ''}`, info?.fwVersion ?? '');
  if (!support.supported) {
    console.log(`[mark-synced]${tag} skipped: ${support.reason}`);
    return 0;
  }
  try {
    const marked = await watch.markReadLogsSynced();
    console.log(`[mark-synced]${tag} marked ${marked} move(s) on the watch`);
    return marked;
  } catch (error) {
    console.log(`[mark-synced]${tag} failed: ${messageOf(error)}`);
    return 0;
  }
}

export type MarkSyncedSupport = { supported: true } | { supported: false; reason: string };

/** `identity` names the watch: its codename, its product name or both. */
export function resolveMarkSyncedSupport(identity: string, fwVersion: string): MarkSyncedSupport {
  const from = modelNamedIn(identity)?.marksLogsFrom;
  if (!from) {
    return { supported: false, reason: `mark-synced not known for this watch (${identity || 'unknown'})` };
  }
  if (isAtLeast(fwVersion, from)) return { supported: true };
  return {
    supported: false,
    reason: `firmware ${fwVersion || '?'} predates the GEN4 mark-synced support (>= ${from.join('.')})`,
  };
}

function isAtLeast(version: string, minimum: readonly number[]): boolean {
  const parts = version.split('.').map((part) => Number.parseInt(part, 10) || 0);
  for (const [index, wanted] of minimum.entries()) {
    const part = parts[index] ?? 0;
    if (part !== wanted) return part > wanted;
  }
  return true;
}
