import { messageOf, showError } from '../app/errors.ts';
import { t } from '../app/texts/texts.ts';
import { detectAttachedDeviceType } from '../devices/watch/connector.ts';
import { isUnderWay } from '../devices/watch/reportedJob.ts';
import type { Clock } from '../phone/clock.ts';
import { importFromWatch, startExchange, syncGarminActivities } from './backgroundJobs.ts';
import type { DeviceLoop } from './deviceLoop.ts';
import { type HomeState, type HomeStore, initialHomeState, isDeviceBusy } from './homeState.ts';

const LATEST_FILES = 10;
const UNPLUG_CHECK_MS = 2000;

/** The two ways to import activities from a Garmin device. */
export function createGarminActions(
  state: HomeStore,
  clock: Clock,
  { stopSearchTimers, recheck }: Pick<DeviceLoop, 'stopSearchTimers' | 'recheck'>,
) {
  /** Whether another device was connected while one was being read. */
  let isOneWaiting = false;

  /**
   * A tap does nothing while any device is busy. The automatic sync after linking waits only for another Garmin sync.
   */
  async function handleGarminSync({ isAutomatic = false } = {}): Promise<void> {
    const { garmin, garminSync } = state.get();
    if (isAutomatic && isUnderWay(garminSync)) isOneWaiting = true;
    if (!garmin || (isAutomatic ? isUnderWay(garminSync) : isDeviceBusy(state.get()))) return;
    isOneWaiting = false;
    state.set({ garminSync: { ...initialHomeState.garminSync, phase: 'reading' } });
    try {
      const newCount = await syncGarminActivities(garmin, (progress) => state.set({ garminSync: progress }));
      if (newCount > 0) startExchange();
      // Its cable may be plugged in again before the next check, and the device would seem to have been read.
      if (state.get().garminSync.phase === 'error') await recheck();
    } catch (error) {
      const { garminSync } = state.get();
      state.set({ garminSync: { ...garminSync, phase: 'error', error: messageOf(error) } });
      showError(error);
    }
    if (isOneWaiting && state.get().garmin !== garmin) await handleGarminSync({ isAutomatic });
  }

  const report = (mtpImport: Partial<HomeState['mtpImport']>) =>
    state.set({ mtpImport: { ...state.get().mtpImport, ...mtpImport } });

  let stopWatching = () => {};

  async function autoWatchImport(): Promise<void> {
    if (state.get().mtpImport.isRunning) return;
    stopSearchTimers();
    stopWatching();
    state.set({ deviceKind: 'garmin' });
    report({ isRunning: true, isDone: false, summary: '' });
    try {
      const { imported, summary } = await importFromWatch(LATEST_FILES, (summary) => report({ summary }));
      if (imported > 0) startExchange();
      report({ summary, isDone: true });
      clearOnceUnplugged();
    } catch (error) {
      report({ summary: messageOf(error) || t.unknownError });
    } finally {
      report({ isRunning: false });
    }
  }

  /** The result stays on screen until the watch is unplugged. */
  function clearOnceUnplugged(): void {
    stopWatching = clock.every(UNPLUG_CHECK_MS, async () => {
      const kind = await detectAttachedDeviceType().catch(() => null);
      if (kind !== 'none' || !state.get().mtpImport.isDone) return;
      stopWatching();
      report({ isDone: false, summary: '' });
    });
  }

  return { handleGarminSync, autoWatchImport, stop: () => stopWatching() };
}
