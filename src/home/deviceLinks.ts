import { createNewest } from '../base/runs.ts';
import * as garmin from '../devices/garmin/garminStorage.ts';
import * as ble from '../devices/watch/bleLink.ts';
import * as watch from '../devices/watch/connector.ts';
import { isInBootloader } from '../devices/watch/models.ts';
import { onOpenLink } from '../devices/watch/watchJobs.ts';
import { json, preference, text } from '../phone/preferences.ts';
import {
  type DeviceKind,
  type HomeState,
  type HomeStore,
  isGarminStorageLinked,
  noJobs,
} from './homeState.ts';
import { nameOnly, readIdentity, readTrackedLog, readTravelHistory } from './watchIdentity.ts';
import { queued } from './watchQueue.ts';

/** What Home does once a device is linked. */
export interface LinkedActions {
  /** Called when Home made the connection. */
  onWatchLinked(): void;
  /** Called when the watch reconnected by itself. */
  onWatchReturned(): void;
  onGarminLinked(): void;
}

type SavedWatchChoice = { transport: 'usb'; productId: number } | { transport: 'ble'; bleAddress: string };
const isChoice = (value: unknown): value is SavedWatchChoice => typeof value === 'object' && value !== null;

export const savedWatchChoice = preference<SavedWatchChoice | null>(
  'ambit.selectedWatch.v1',
  json(isChoice),
  null,
);
export const reconnectAddress = preference('ambit.bleReconnect.v1', text, '');

export type DeviceLinks = ReturnType<typeof createDeviceLinks>;

/** Opens the links to watches and Garmin devices, and follows them. */
export function createDeviceLinks(state: HomeStore, actions: LinkedActions) {
  /** The outcome of an older attempt never replaces that of a newer one. */
  const attempts = createNewest();
  const forget = attempts.drop;
  /** Set while a watch that reconnected by itself isn't shown yet. Says whether that attempt still counts. */
  let returning: (() => boolean) | null = null;

  async function refreshWatchLists(): Promise<void> {
    await Promise.all([
      watch.listDevices().then(
        (usbWatches) => state.set({ usbWatches }),
        () => {},
      ),
      ble.listBondedWatches().then(
        (bondedWatches) => state.set({ bondedWatches }),
        () => {},
      ),
    ]);
  }

  /** Links what is plugged in. */
  async function connectFlow(kind: DeviceKind): Promise<void> {
    const isNewest = attempts.begin();
    if (kind === 'garmin') {
      // Its files are fetched on demand. The device that was linked before is gone.
      state.set({ deviceKind: kind, garmin: null, status: 'searching' });
      return;
    }
    // If only a drive has come or gone, the user may continue with the others meanwhile.
    const isOneOfSeveral = kind !== 'ambit' && isGarminStorageLinked(state.get());
    state.set({
      deviceKind: kind,
      overBle: false,
      bleAddress: null,
      isPairing: false,
      lostLink: null,
      status: isOneOfSeveral ? 'connected' : 'connecting',
    });
    const linked = await (kind === 'ambit' ? linkByCable() : mountGarmin()).catch(() => null);
    if (!isNewest()) return;
    if (!linked) {
      state.set({ status: 'connect-error', mountSecondsLeft: null });
      return;
    }
    state.set({ ...linked, deviceKind: kind, mountSecondsLeft: null, status: 'connected' });
    if (kind !== 'ambit') return actions.onGarminLinked();
    refreshWatchLists();
    if (!isInBootloader(state.get().watch)) actions.onWatchLinked();
  }

  const linkByCable = (): Promise<Partial<HomeState>> =>
    queued(state, async () => {
      watch.setBleTransportActive(false);
      const linkedUsb = await selectOnCable();
      return onOpenLink(async (connection) => {
        const identity = await readIdentity();
        const travelHistory = await readTravelHistory(identity);
        return { ...forWatch(identity ?? nameOnly(connection?.name ?? '')), travelHistory, linkedUsb };
      });
    });

  /** The chosen watch, or the one that was linked before, or any. */
  async function selectOnCable(): Promise<string | null> {
    const { selectedUsb, linkedUsb } = state.get();
    const names = (await watch.listDevices().catch(() => [])).map(({ deviceName }) => deviceName);
    const wanted = [selectedUsb, linkedUsb].find((name) => name !== null && names.includes(name));
    const name = wanted ?? names[0] ?? selectedUsb;
    await watch.selectDevice(name).catch(() => {});
    return name;
  }

  /** Whether the linked watch was unplugged while another one is still plugged in. */
  async function isOnlyAnotherLeft(): Promise<boolean> {
    const usbWatches = await watch.listDevices().catch(() => []);
    const { linkedUsb, usbWatches: shown } = state.get();
    if (usbWatches.length !== shown.length) state.set({ usbWatches });
    return usbWatches.length > 0 && !usbWatches.some(({ deviceName }) => deviceName === linkedUsb);
  }

  /** Clears what was shown of the previous watch, unless this is the same one. */
  function forWatch(next: watch.DeviceInfo | null): Partial<HomeState> {
    const isSame = next?.serial === state.get().watch?.serial;
    return { watch: next, ...(isSame ? {} : { travelHistory: null, deviceLog: null, ...noJobs }) };
  }

  async function mountGarmin(): Promise<Partial<HomeState>> {
    queued(state, async () => watch.setBleTransportActive(false));
    const stopListening = garmin.onMountWaiting(({ secondsLeft }) =>
      state.set({ mountSecondsLeft: secondsLeft }),
    );
    return { garmin: await garmin.connect().finally(stopListening), ...noJobs };
  }

  /** Turns Bluetooth off and on again in the connector, so that it forgets the previous watch. */
  const switchToBle = () => {
    watch.setBleTransportActive(false);
    watch.setBleTransportActive(true);
  };

  /** Links the watch with that address, or the first one that accepts a Bluetooth connection. */
  async function handleBleConnect(address?: string): Promise<void> {
    const isNewest = attempts.begin();
    state.set({
      deviceKind: 'ambit',
      overBle: false,
      bleAddress: null,
      isPairing: true,
      lostLink: null,
      status: 'connecting',
    });
    const linked = await queued(state, async (): Promise<Partial<HomeState>> => {
      try {
        const bleAddress =
          (await (address ? ble.scanAndConnectTo(address) : ble.scanAndConnect())) || address;
        if (!isNewest()) return {};
        switchToBle();
        state.set({ overBle: true });
        const identity = await readIdentity();
        const travelHistory = await readTravelHistory(identity);
        const deviceLog = await readTrackedLog(identity);
        return { ...forWatch(identity), travelHistory, deviceLog, bleAddress: bleAddress ?? null };
      } catch (error) {
        watch.setBleTransportActive(false);
        throw error;
      }
    }).catch(() => null);
    if (!isNewest()) return;
    if (!linked) {
      state.set({ overBle: false, bleAddress: null, status: 'connect-error' });
      return;
    }
    // Sets the kind again, because the user may have started an import from a Garmin watch meanwhile.
    state.set({ ...linked, deviceKind: 'ambit', overBle: true, selectedUsb: null, status: 'connected' });
    if (linked.bleAddress) {
      reconnectAddress.keep(linked.bleAddress);
      ble.armAutoReconnect(linked.bleAddress).catch(() => {});
    }
    refreshWatchLists();
    if (!isInBootloader(state.get().watch)) actions.onWatchLinked();
  }

  /** Called when the watch reconnected by itself. */
  async function handleReconnected(address: string): Promise<void> {
    const isNewest = attempts.begin();
    returning = isNewest;
    const identity = await queued(state, async () => {
      // It may have left again while this job waited for another one.
      if (!isNewest()) return null;
      switchToBle();
      return readIdentity();
    });
    if (returning === isNewest) returning = null;
    if (!isNewest()) return;
    state.set({
      ...forWatch(identity),
      deviceKind: 'ambit',
      overBle: true,
      bleAddress: address,
      selectedUsb: null,
      lostLink: null,
      status: 'connected',
    });
    console.log('[ble] the watch reconnected by itself');
    if (!isInBootloader(identity)) actions.onWatchReturned();
  }

  function handleDisconnected(reason: string): void {
    if (!state.get().overBle && !returning?.()) return;
    returning = null;
    forget();
    queued(state, async () => watch.setBleTransportActive(false));
    state.set({
      overBle: false,
      bleAddress: null,
      status: 'connect-error',
      lostLink: reason === 'adapter_off' ? 'bluetooth-off' : 'bluetooth',
    });
  }

  /** Called when a chip of the watch switcher was pressed. */
  async function handleSelectWatch(choice: WatchChoice): Promise<void> {
    const { selectedUsb, overBle, bleAddress, usbWatches } = state.get();
    if (choice.transport === 'ble') {
      savedWatchChoice.keep({ transport: 'ble', bleAddress: choice.address });
      if (choice.address === bleAddress) return;
      state.set({ selectedUsb: null });
      return handleBleConnect(choice.address);
    }
    const listed = usbWatches.find(({ deviceName }) => deviceName === choice.deviceName);
    if (listed) savedWatchChoice.keep({ transport: 'usb', productId: listed.productId });
    if (choice.deviceName === selectedUsb && !overBle) return;
    state.set({ selectedUsb: choice.deviceName, bleAddress: null });
    return connectFlow('ambit');
  }

  return {
    connectFlow,
    handleBleConnect,
    handleReconnected,
    handleDisconnected,
    handleSelectWatch,
    refreshWatchLists,
    isOnlyAnotherLeft,
    /** Ignores the outcome of the attempt that is running. */
    forget,
  };
}

export type WatchChoice =
  | { transport: 'usb'; deviceName: string; name: string }
  | { transport: 'ble'; address: string; name: string };
