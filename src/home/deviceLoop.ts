import * as ble from '../devices/watch/bleLink.ts';
import * as watch from '../devices/watch/connector.ts';
import type { DemoDevice } from '../devices/watch/demo.tsx';
import type { Clock } from '../phone/clock.ts';
import { type DeviceLinks, reconnectAddress, savedWatchChoice } from './deviceLinks.ts';
import { type DeviceKind, type HomeStore, noJobs } from './homeState.ts';
import { queued } from './watchQueue.ts';

const POLL_MS = 2000;
const SEARCH_LIMIT_MS = 15_000;
const RECHECK_MS = 4000;
/** A device that didn't answer may be unplugged and plugged in again within a second, without any event. */
const REPLUG_CHECK_MS = 400;
const QUIET_AFTER_SYNC_MS = 60_000;

export type DeviceLoop = ReturnType<typeof createDeviceLoop>;

/** Looks for devices and watches the linked one. Calls `sync` when a watch asks for it. */
export function createDeviceLoop(state: HomeStore, links: DeviceLinks, sync: () => void, clock: Clock) {
  let isDemo = false;
  /** Set once the choice from the last run is restored. */
  let isReady = false;
  let searches = 0;
  let stopTimers: (() => void) | null = null;
  let isShown = false;
  /** The device that was plugged in when no search was running. */
  let seenOnCable: DeviceKind = 'none';
  /** Set when a device was plugged in during another attempt, which may have failed on a dead cable. */
  let attachedMeanwhile = false;

  /** Null when the phone can't say. */
  const attachedKind = (): Promise<DeviceKind | null> => watch.detectAttachedDeviceType().catch(() => null);

  function stopSearchTimers(): void {
    searches++;
    stopTimers?.();
    stopTimers = null;
  }

  function startSearching(): void {
    stopSearchTimers();
    if (isDemo || state.get().status === 'connecting') return;
    state.set({ status: 'searching' });
    links.refreshWatchLists();

    const search = searches;
    let isAsking = false;
    const poll = async () => {
      if (!isReady || isAsking) return;
      isAsking = true;
      const kind = (await attachedKind()) ?? 'none';
      isAsking = false;
      if (search !== searches || kind === 'none') return;
      stopSearchTimers();
      links.connectFlow(kind);
    };
    const stopPolling = clock.every(POLL_MS, poll);
    const stopLimit = clock.after(SEARCH_LIMIT_MS, () => {
      stopSearchTimers();
      if (state.get().status === 'searching') state.set({ status: 'timeout' });
    });
    stopTimers = () => {
      stopPolling();
      stopLimit();
    };
    poll();
  }

  /** Links the device that is plugged in now. */
  async function linkAttached(): Promise<void> {
    stopSearchTimers();
    if (isDemo) return;
    if (state.get().overBle) return links.refreshWatchLists();
    if (state.get().status === 'connecting') {
      attachedMeanwhile = true;
      return;
    }
    const kind = await attachedKind();
    const { status, overBle } = state.get();
    if (isDemo || overBle || status === 'connecting' || kind === null) return;
    if (kind !== 'none') await links.connectFlow(kind);
    else if (status === 'searching') startSearching();
  }

  /** Called when Home is the top screen again. */
  async function show(): Promise<void> {
    isShown = true;
    const { status, overBle, deviceKind } = state.get();
    if (isDemo || overBle) return;
    if (status === 'connected') {
      const kind = await attachedKind();
      if (kind === null || kind === deviceKind || isDemo || state.get().overBle) return;
    }
    startSearching();
  }

  /** Also runs while other screens are open. */
  async function recheck(): Promise<void> {
    if (isDemo) return;
    // A watch that was unplugged meanwhile can no longer be chosen.
    if (state.get().overBle) return links.refreshWatchLists();
    const kind = (await attachedKind()) ?? 'none';
    const isReplaced = kind === 'ambit' && (await links.isOnlyAnotherLeft());
    const { status, overBle, deviceKind } = state.get();
    if (isDemo || overBle || status !== 'connected' || (kind === deviceKind && !isReplaced)) return;
    if (kind === 'none') startSearching();
    else await links.connectFlow(kind);
  }

  /** Only watches report that they were plugged in. This finds all other devices after a search has ended. */
  async function lookAround(): Promise<void> {
    const isIdle = () => isReady && isShown && !isDemo && !stopTimers && state.get().status !== 'connecting';
    if (!isIdle() || state.get().status === 'connected') return;
    const kind = await attachedKind();
    if (kind === null || kind === seenOnCable || !isIdle()) return;
    seenOnCable = kind;
    if (kind !== 'none') await links.connectFlow(kind);
    else if (state.get().status === 'searching') startSearching();
  }

  /** Returns a switch that repeats the task while it is on. */
  function repeating(everyMs: number, task: () => void): (isWanted: boolean) => void {
    let stop: (() => void) | null = null;
    return (isWanted) => {
      if (isWanted) stop ??= clock.every(everyMs, task);
      else {
        stop?.();
        stop = null;
      }
    };
  }

  function followStatus(): () => void {
    const keepRechecking = repeating(RECHECK_MS, recheck);
    const keepLookingAround = repeating(REPLUG_CHECK_MS, lookAround);
    let before = state.get().status;
    const stopFollowing = state.subscribe(() => {
      const { status, deviceKind, lostLink } = state.get();
      const isNew = status !== before;
      before = status;
      keepRechecking(status === 'connected');
      keepLookingAround(status === 'connect-error');
      if (isNew && status === 'timeout') seenOnCable = 'none';
      if (isNew && status === 'connect-error') {
        // A device that didn't answer is left alone until it is unplugged. A watch may change from Bluetooth to the
        // cable, though.
        seenOnCable = lostLink ? 'none' : deviceKind;
        // A loose cable may have ended the attempt and have contact again already.
        lookAround();
      }
      if (status === 'connecting' || !attachedMeanwhile) return;
      attachedMeanwhile = false;
      if (status === 'connect-error') linkAttached();
    });
    return () => {
      stopFollowing();
      keepRechecking(false);
      keepLookingAround(false);
    };
  }

  function handleSyncRequest(): void {
    const { overBle, lastSyncMs } = state.get();
    if (!overBle || clock.now() - lastSyncMs < QUIET_AFTER_SYNC_MS) return;
    if (watch.isWatchJobRunning()) {
      console.log('[ble] the watch asked to sync; another watch job is running');
      return;
    }
    console.log('[ble] the watch asked to sync');
    sync();
  }

  /** Selects the watch chosen in the last run, if it is plugged in. */
  async function restoreChoice(): Promise<void> {
    const choice = await savedWatchChoice.get();
    if (choice?.transport !== 'usb') return;
    const listed = await watch.listDevices().catch(() => []);
    const found = listed.find(({ productId }) => productId === choice.productId);
    if (found) state.set({ selectedUsb: found.deviceName });
  }

  async function beginSearch(): Promise<void> {
    await restoreChoice();
    isReady = true;
    const address = await reconnectAddress.get();
    if (address) ble.armAutoReconnect(address).catch(() => {});
    startSearching();
  }

  /** Returns the function that stops everything. */
  function start(): () => void {
    const subscriptions = [
      followStatus(),
      clock.every(RECHECK_MS, lookAround),
      ble.onBleDisconnected(({ reason }) => links.handleDisconnected(reason)),
      ble.onBleReconnected(({ address }) => {
        if (isDemo) return;
        stopSearchTimers();
        links.handleReconnected(address);
      }),
      ble.onBleSyncRequested(handleSyncRequest),
      watch.onUsbAttached(linkAttached),
    ];
    let isOver = false;
    beginSearch().then(() => {
      if (isOver) stopSearchTimers();
    });
    watch.wasLaunchedViaUsbAttach().then(
      (launched) => {
        if (launched && !isOver) linkAttached();
      },
      () => {},
    );
    return () => {
      isOver = true;
      stopSearchTimers();
      links.forget();
      for (const end of subscriptions) end();
    };
  }

  /** A demo watch behaves like the model that it represents. */
  function applyDemo(device: DemoDevice | null): void {
    const wasDemo = isDemo;
    isDemo = device !== null;
    if (device) {
      stopSearchTimers();
      links.forget();
      queued(state, async () => watch.setBleTransportActive(false));
      state.set({
        overBle: false,
        bleAddress: null,
        lostLink: null,
        garmin: null,
        usbWatches: [],
        bondedWatches: [],
        deviceKind: 'ambit',
        watch: { ...device, model: device.variant },
        travelHistory: null,
        deviceLog: null,
        ...noJobs,
        status: 'connected',
      });
      return;
    }
    const { status, deviceKind, overBle } = state.get();
    if (!wasDemo || overBle || status !== 'connected' || deviceKind !== 'ambit') return;
    state.set({ watch: null });
    startSearching();
  }

  function hide(): void {
    isShown = false;
    stopSearchTimers();
  }

  return { start, show, hide, linkAttached, recheck, applyDemo, stopSearchTimers };
}
