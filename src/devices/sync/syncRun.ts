import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { clearSmlTmp, SML_TMP_DIR } from '../../library/files/activityFiles.ts';
import { isNewInList } from '../../library/import/addRecording.ts';
import { clearDeletedActivities } from '../../library/import/deletedActivities.ts';
import {
  type OnSyncProgress,
  progressReporter,
  type SyncProgress,
} from '../../library/import/syncProgress.ts';
import { phone } from '../../phone/phone.ts';
import { preference, text } from '../../phone/preferences.ts';
import { withTimeout } from '../../phone/withTimeout.ts';
import { getDeviceInfo } from '../watch/connector.ts';
import { readKnownLogs, rememberDeliveredLogs } from './knownLogs.ts';
import { ambitDeviceProvider, type DeviceProvider, isMarkSyncedEnabled } from './providers.ts';
import { readCustomModeNames } from './sportModeNames.ts';
import { storeLog, type WatchLogs } from './storeLog.ts';

export interface SyncOptions {
  /** Reads every log again, even those of activities that the user deleted. */
  forceRefresh?: boolean;
  /** Reads every log again, to get the FIT copies. */
  reimportForFit?: boolean;
}

const MODE_NAMES_LIMIT_MS = 8000;

const lastStatus = preference('talvor_sml_last_status', text, '');

/** Keeps one line about the last sync, for troubleshooting. */
const saveSmlStatus = (line: string): Promise<void> =>
  lastStatus.keep(`${new Date(phone().clock.now()).toISOString()}  ${line}`);

/**
 * Brings the watch's new logs into the library, and returns how many activities were stored. Reports an error if the
 * link can't be opened or the logs can't be read. Throws if they can't be stored.
 */
export async function runSync(
  onProgress: OnSyncProgress,
  provider: DeviceProvider = ambitDeviceProvider,
  options: SyncOptions = {},
): Promise<number> {
  const report = progressReporter(onProgress);

  report('connecting');
  let deviceName: string;
  try {
    deviceName = (await provider.connect()).name;
  } catch (error) {
    report('error', { error: messageOf(error) || either('Connection failed', 'Échec de la connexion') });
    return 0;
  }

  let end: Partial<SyncProgress>;
  try {
    end = await transferLogs(provider, deviceName, options, (phase, rest) =>
      report(phase, { deviceName, ...rest }),
    );
  } finally {
    await provider.disconnect().catch(() => {});
  }
  report(end.error === undefined ? 'done' : 'error', { deviceName, ...end });
  return end.newCount ?? 0;
}

type Report = (phase: SyncProgress['phase'], rest?: Partial<SyncProgress>) => void;

async function transferLogs(
  provider: DeviceProvider,
  deviceName: string,
  { forceRefresh = false, reimportForFit = false }: SyncOptions,
  report: Report,
): Promise<Partial<SyncProgress>> {
  const status: string[] = [];
  report('fetching');
  if (forceRefresh) await clearDeletedActivities();
  const knownIds = forceRefresh || reimportForFit ? [] : await readKnownLogs();

  let logs: WatchLogs;
  try {
    logs = await readLogs(provider, knownIds, status, report);
  } catch (error) {
    return {
      error:
        messageOf(error) || either('The activities couldn’t be read', 'Les activités n’ont pas pu être lues'),
    };
  }
  await doSideJobs(provider, logs.gpx.length);

  const total = logs.gpx.length;
  const delivered = new Set<string>();
  let newCount = 0;
  let smlWritten = 0;
  report('writing', { total });
  try {
    for (let index = 0; index < total; index++) {
      report('writing', { current: index + 1, total, newCount });
      const stored = await storeLog(logs, index, deviceName);
      if (stored) delivered.add(stored.logId);
      if (!isNewInList(stored?.outcome)) continue;
      newCount++;
      if (logs.sml[index]) smlWritten++;
    }
  } finally {
    await rememberDeliveredLogs(delivered);
  }
  await clearSmlTmp();

  status.push(`smlWritten=${smlWritten}`, `newMoves=${newCount}`);
  await saveSmlStatus(status.join(' ; '));
  return { current: total, total, newCount };
}

/** Throws if the logs can't be read. Their FIT and SML files may be missing. */
async function readLogs(
  provider: DeviceProvider,
  knownIds: string[],
  status: string[],
  report: Report,
): Promise<WatchLogs> {
  const stopListening = provider.onSyncProgress(({ current, total }) =>
    report('fetching', { current, total }),
  );
  const gpx = await provider.getLogs(knownIds).finally(stopListening);
  const fits = await readFits(provider);
  const fitCount = fits?.filter(Boolean).length ?? 0;
  status.push(`logs=${gpx.length}`, `fits=${fitCount}`);
  const sml = await readSmlFiles(provider, status);
  // Throws if the watch is gone, because the activities would lack their files for good.
  if (gpx.length > 0 && (!fits || !sml)) await getDeviceInfo();
  return { gpx, fits: fits ?? [], sml: sml ?? [] };
}

/** Null if the watch failed to deliver them. */
async function readFits(provider: DeviceProvider): Promise<(string | null)[] | null> {
  const { getLogFits } = provider;
  if (!getLogFits) return [];
  try {
    // Tries twice: these logs aren't read again, and their activities need the data in the FIT files.
    return await getLogFits().catch(() => getLogFits());
  } catch (error) {
    console.log('[sync] native FIT fetch failed, will fall back to GPX->FIT on export:', messageOf(error));
    return null;
  }
}

/** Null if the watch failed to deliver them. */
async function readSmlFiles(provider: DeviceProvider, status: string[]): Promise<string[] | null> {
  if (!provider.getLogSmlFiles) {
    status.push('this device provider has NO getLogSmlFiles');
    return [];
  }
  let names: Record<string, string> = {};
  try {
    names = await withTimeout(readCustomModeNames(), MODE_NAMES_LIMIT_MS, 'sport-mode names');
    status.push(`modeNames=${Object.keys(names).length}`);
  } catch (error) {
    status.push(`modeNames FAILED: ${messageOf(error)}`);
  }

  let paths: string[] | null = null;
  try {
    paths = await provider.getLogSmlFiles(SML_TMP_DIR, names);
  } catch (error) {
    status.push(`getLogSmlFiles FAILED: ${messageOf(error)}`);
    try {
      paths = await provider.getLogSmlFiles(SML_TMP_DIR, {});
      status.push('retry without names OK');
    } catch (again) {
      status.push(`retry FAILED: ${messageOf(again)}`);
    }
  }
  status.push(`smlFiles=${paths?.length ?? 0} nonEmpty=${paths?.filter(Boolean).length ?? 0}`);
  return paths;
}

/** If one of these fails, the logs must still be stored. */
async function doSideJobs(provider: DeviceProvider, logCount: number): Promise<void> {
  if (provider.markSyncedLogs && (await isMarkSyncedEnabled())) {
    try {
      await provider.markSyncedLogs(logCount);
    } catch (error) {
      console.log('[mark-synced] write-back failed, moves still returned:', messageOf(error));
    }
  }
  if (provider.setClock) {
    try {
      await provider.setClock();
      console.log("[clock] watch clock set to the phone's time");
    } catch (error) {
      console.log('[clock] watch clock not set, sync goes on:', messageOf(error));
    }
  }
  const days = (await provider.syncDailySteps?.()) ?? 0;
  if (days > 0) console.log(`[steps] ${days} day(s) of steps read from the watch`);
  await provider.readWearer?.();
}
