/*
 * Runs activity syncs, clock setting and GPS data updates on the linked watch, and writes their
 * progress to Home's store, from which the screen takes its texts. The jobs go through one queue,
 * so that they take turns on the link. Taps are turned away while the device is busy, whereas the
 * automatic run after linking queues its jobs one after the other.
 */
import { askBefore } from '../app/askBefore.ts';
import { messageOf, showError } from '../app/errors.ts';
import { t } from '../app/texts/texts.ts';
import { either } from '../base/language.ts';
import { createNewest } from '../base/runs.ts';
import { hasDeviceService, updateOrbitalData } from '../devices/sync/ephemeris.ts';
import {
  ambitBleDeviceProvider,
  ambitDeviceProvider,
  dedozevDeviceProvider,
} from '../devices/sync/providers.ts';
import {
  clearSmlRegen,
  isFitReimportPending,
  markFitReimportDone,
  smlRegenPending,
} from '../devices/sync/rereadFlags.ts';
import * as watch from '../devices/watch/connector.ts';
import { isUnderWay } from '../devices/watch/reportedJob.ts';
import { otherWatchText } from '../devices/watch/shownWatch.ts';
import { onOpenLink } from '../devices/watch/watchJobs.ts';
import type { Clock } from '../phone/clock.ts';
import { runSync, startJobsAfterSync } from './backgroundJobs.ts';
import { countArrival, type HomeStore, initialHomeState, isDedozev, isDeviceBusy } from './homeState.ts';
import { queued } from './watchQueue.ts';

/** The jobs that Home runs on a linked watch. */
export function createWatchActions(state: HomeStore, clock: Clock) {
  // Tells the latest orbit update from earlier ones that may still be reporting.
  const orbits = createNewest();

  /** A tap does nothing while the device is busy; automatic syncs wait for their turn. */
  async function handleSync({ forceRefresh = false, isAutomatic = false } = {}): Promise<void> {
    if (isAutomatic ? isUnderWay(state.get().sync) : isDeviceBusy(state.get())) return;
    // Set before the first await, so that a second call already finds the sync under way while
    // this one is still queued.
    state.set({
      lastAction: 'sync',
      lastSyncMs: clock.now(),
      sync: { ...initialHomeState.sync, phase: 'connecting' },
    });
    try {
      const isFullRead = await queued(state, () => syncNow(forceRefresh));
      // Returning isn't enough: the phase must be done as well, or the pending reimport would be
      // ticked off after a sync that fell short.
      if (isFullRead && state.get().sync.phase === 'done') await markFitReimportDone();
      // Not awaited: the sync counts as finished while the jobs after it go on.
      startJobsAfterSync().then(() => countArrival(state));
    } catch (error) {
      // Only the phase changes, so the counts reached so far are kept.
      state.set({ sync: { ...state.get().sync, phase: 'error' } });
      showError(error);
    } finally {
      // Set at the start and again at the end, after a failure too, so the time counts from when
      // the sync stopped.
      state.set({ lastSyncMs: clock.now() });
    }
  }

  /** Returns whether every log was read again. */
  async function syncNow(forceRefresh: boolean): Promise<boolean> {
    // Looked up once, so that the provider and both calls of syncDisplay go by the same answer
    // even if the link changes during the sync.
    const overBle = watch.isBleTransportActive();
    const byCable = isDedozev(state.get().watch) ? dedozevDeviceProvider : ambitDeviceProvider;
    // A forced refresh reads everything anyway, so the pending reimport isn't even looked up then.
    const reimportForFit = !forceRefresh && (await isFitReimportPending());
    if (overBle) await watch.syncDisplay(true);
    try {
      await runSync((sync) => state.set({ sync }), overBle ? ambitBleDeviceProvider : byCable, {
        forceRefresh,
        reimportForFit,
      });
    } finally {
      // In a finally block, so that the watch is told about the end of a failed sync too.
      if (overBle) await watch.syncDisplay(false);
    }
    return forceRefresh || reimportForFit;
  }

  function confirmRedownload(): void {
    if (isDeviceBusy(state.get())) return;
    askBefore(
      state.get().watch?.serial,
      {
        title: either('Download the activities again', 'Retélécharger les activités'),
        message: either(
          'Reads every activity from the watch again. Activities that you deleted come back if they are still on the watch. Use this when an activity is missing or looks wrong. It can take a while.',
          'Relit toutes les activités de la montre. Celles que vous aviez supprimées et que la montre contient encore reviennent. Utile quand une activité manque ou semble fausse. Cela peut prendre un moment.',
        ),
        yes: either('Download again', 'Retélécharger'),
      },
      (asked) => {
        // Another watch may have been linked while the question was open. If the question was
        // about serial A and B is linked now, nothing is read from B and the user gets an error.
        const { watch: linked } = state.get();
        if (linked && linked.serial !== asked) showError(otherWatchText(linked));
        else void handleSync({ forceRefresh: true });
      },
    );
  }

  async function handleTimeSync(): Promise<void> {
    // Clearing the result takes the last outcome off the button, which shows it until the next
    // attempt.
    state.set({ isTimeSyncing: true, timeSyncResult: null });
    try {
      await queued(state, () => onOpenLink(watch.setDateTime));
      state.set({ timeSyncResult: t.homeTimeSyncOk });
    } catch (error) {
      // The failure becomes the button's text instead of a dialog, so the automatic run isn't
      // interrupted by one.
      state.set({ timeSyncResult: t.homeTimeSyncFailed(messageOf(error)) });
    } finally {
      state.set({ isTimeSyncing: false });
    }
  }

  async function handleOrbital({ quiet = false } = {}): Promise<void> {
    // Only taps are turned away; a quiet update goes on and waits in the queue.
    if (!quiet && isDeviceBusy(state.get())) return;
    state.set({ lastAction: 'orbital', orbit: { phase: 'connecting' } });
    const isNewest = orbits.begin();
    const serial = state.get().watch?.serial;
    await updateOrbitalData(
      (orbit) => {
        // An update that was started for a watch that is gone says nothing about the next one.
        if (isNewest() && state.get().watch?.serial === serial) state.set({ orbit });
      },
      (job) => queued(state, job),
    );
  }

  /** Runs the automatic jobs for a newly linked watch, as long as that link lasts. */
  async function autoSyncOnConnect(): Promise<void> {
    const linked = state.get().watch;
    // Compares the object, not the serial: once the store holds a new object, even for the same
    // watch, the remaining steps are dropped.
    const isStillLinked = () => state.get().status === 'connected' && state.get().watch === linked;
    const steps = [() => handleSync({ isAutomatic: true }), handleTimeSync];
    if (hasDeviceService()) steps.push(() => handleOrbital({ quiet: true }));
    // The link is checked before each step, since the one before may have taken long enough for
    // the watch to be unplugged.
    for (const step of steps) if (isStillLinked()) await step();
  }

  function checkSmlRegen(): void {
    // While no watch is ready, the flag stays set, so a later call can still act on it.
    if (!smlRegenPending() || state.get().status !== 'connected' || isDeviceBusy(state.get())) return;
    // Cleared before the sync starts, so that calls during it don't ask for another one.
    clearSmlRegen();
    handleSync({ forceRefresh: true });
  }

  return { handleSync, confirmRedownload, handleTimeSync, handleOrbital, autoSyncOnConnect, checkSmlRegen };
}
