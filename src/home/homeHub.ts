/*
 * Joins the parts behind Home around one state store. The device loop looks for devices and the
 * links connect them; a new link calls back into the watch or Garmin actions, which run the jobs
 * and write their progress to the store. While the hub is started, each change of the store also
 * tells the other screens which device is linked. Call start before show, and call the function it
 * returns to end everything.
 */
import { createStore } from '../base/store.ts';
import { linkedGarmin } from '../devices/garmin/linkedGarmin.ts';
import { initFitReimport } from '../devices/sync/rereadFlags.ts';
import { linkedWatch } from '../devices/watch/linkedWatch.ts';
import type { Clock } from '../phone/clock.ts';
import { phone } from '../phone/phone.ts';
import { startAppJobs } from './backgroundJobs.ts';
import { createBikeHub } from './bikes/bikeHub.ts';
import { createDeviceLinks } from './deviceLinks.ts';
import { createDeviceLoop } from './deviceLoop.ts';
import { handleExportDedozevTrack } from './exportTrack.ts';
import { createGarminActions } from './garminActions.ts';
import { countArrival, initialHomeState, isGarminStorageLinked, isWatchLinked } from './homeState.ts';
import { createWatchActions } from './watchActions.ts';

export type HomeHub = ReturnType<typeof createHomeHub>;

/** Everything that happens on Home, without the screen: its state and its actions. */
export function createHomeHub(clock: Clock = phone().clock) {
  const state = createStore(initialHomeState);
  const actions = createWatchActions(state, clock);
  const syncByItself = () => actions.handleSync({ isAutomatic: true });
  const links = createDeviceLinks(state, {
    onWatchLinked: actions.autoSyncOnConnect,
    onWatchReturned: syncByItself,
    // The arrow delays the lookup: the Garmin actions need the loop, the loop needs the links, and
    // so "garmin" gets its value only further down.
    onGarminLinked: () => garmin.handleGarminSync({ isAutomatic: true }),
  });
  const loop = createDeviceLoop(state, links, syncByItself, clock);
  const garmin = createGarminActions(state, clock, loop);
  const bikes = createBikeHub(state, clock);

  /** Lets other screens know when a watch is linked or gone. */
  function updateLinkedDevices(): void {
    const watch = isWatchLinked(state.get()) ? state.get().watch : null;
    // Compared by serial, so a new object for the same watch doesn't disturb the listeners. With
    // no watch on either side, both are undefined and nothing is set.
    if (linkedWatch().get().watch?.serial !== watch?.serial) linkedWatch().set({ watch });
    const info = isGarminStorageLinked(state.get()) ? state.get().garmin : null;
    // Compared by identity, so a new info object is passed on even for the same device.
    if (linkedGarmin().get().info !== info) linkedGarmin().set({ info });
  }

  /** Returns the function that stops all timers and subscriptions. */
  function start(): () => void {
    initFitReimport();
    // Not awaited: devices are searched for while the app's other jobs are still starting.
    startAppJobs().then(() => countArrival(state));
    const stopLoop = loop.start();
    const stopBikes = bikes.start();
    const stopFollowing = state.subscribe(() => {
      updateLinkedDevices();
      actions.checkSmlRegen();
    });
    return () => {
      stopFollowing();
      stopLoop();
      stopBikes();
      garmin.stop();
    };
  }

  function show(): void {
    loop.show();
    actions.checkSmlRegen();
  }

  return {
    state,
    bikes,
    start,
    show,
    hide: loop.hide,
    applyDemo: loop.applyDemo,
    pairWatch: () => {
      // The search timers must not interfere while the phone connects over Bluetooth.
      loop.stopSearchTimers();
      links.handleBleConnect();
    },
    selectWatch: links.handleSelectWatch,
    linkAgain: loop.linkAttached,
    // Wrapped so that a caller's argument, such as a press event, isn't taken for the options.
    sync: () => actions.handleSync(),
    confirmRedownload: actions.confirmRedownload,
    syncTime: actions.handleTimeSync,
    updateOrbit: () => actions.handleOrbital(),
    syncGarmin: () => garmin.handleGarminSync(),
    importFromGarminWatch: garmin.autoWatchImport,
    exportTrack: () => handleExportDedozevTrack(state, clock),
  };
}
