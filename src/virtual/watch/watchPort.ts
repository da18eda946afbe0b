/*
 * Plays the phone's cable and Bluetooth for virtual watches. `connect` or a scan opens a link, and
 * a watch operation then takes the cable link if there is one, else the Bluetooth link. Methods
 * such as `plugIn`, `unplug` and `offerBluetooth` move the watches: they change the shared lists,
 * end or open links and send events. Ending a link makes the operations under way on it fail. The
 * phone's calls go through one call runner, which can delay them.
 */
import { either } from '../../base/language.ts';
import { sleep } from '../../phone/clock.ts';
import type { AmbitBleEvents, AmbitBleModule } from '../../phone/modules/ambitBle.ts';
import type { AmbitUsbEvents, AmbitUsbModule } from '../../phone/modules/ambitUsb.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { type CallControl, createCallRunner } from '../callControl.ts';
import { createEvents, type EventSource } from '../events.ts';
import { noWatch } from '../idleModules.ts';
import { openLine } from '../line.ts';
import { flashFirmware } from './firmware.ts';
import type { VirtualWatch } from './virtualWatch.ts';
import { createWatchOperations, type WatchLink, type WatchOperations } from './watchOperations.ts';

const VENDOR_ID = 5267;

export interface PortOptions {
  usbEvents?: EventSource<AmbitUsbEvents>;
  bleEvents?: EventSource<AmbitBleEvents>;
  /** What else is connected to the cable. */
  otherAttached?: () => string;
  /** How long each call takes. */
  delayMs?: number;
}

/** The phone's cable and Bluetooth, with the connected watches. */
export interface WatchPort {
  usb: AmbitUsbModule;
  ble: AmbitBleModule;
  control: CallControl;
  /** Registers a watch that was connected before, so that its pairing is valid again. */
  know(watch: VirtualWatch): void;
  /** Whether any watch is plugged in or paired. */
  inUse(): boolean;
  plugIn(watch: VirtualWatch): void;
  unplug(watch: VirtualWatch): void;
  isPlugged(watch: VirtualWatch): boolean;
  /**
   * Pulls the cable out after the watch has accepted this many more pieces of a write. Each answer counts as one too.
   * With `midPage`, the watch has just erased the page for the next piece.
   */
  unplugAfter(pieces: number, midPage?: boolean): void;
  /** Makes the watch available over Bluetooth. A phone that is waiting for it connects at once. */
  offerBluetooth(watch: VirtualWatch): void;
  /** Ends the watch's availability over Bluetooth, and its link. */
  loseBluetooth(watch: VirtualWatch, reason?: string): void;
  isLinked(watch: VirtualWatch): boolean;
  isOffering(watch: VirtualWatch): boolean;
  /** Chooses "Sync now" on the watch. */
  requestSync(watch: VirtualWatch): void;
}

const PIECE_MS = 2;
/** How long the phone looks for a watch. */
const SCAN_MS = 15000;

export function createWatchPort(options: PortOptions = {}): WatchPort {
  const usbEvents = options.usbEvents ?? createEvents<AmbitUsbEvents>();
  const bleEvents = options.bleEvents ?? createEvents<AmbitBleEvents>();
  const { delayMs = 0 } = options;
  const control = createCallRunner(delayMs);
  const operations = createWatchOperations({
    onProgress: (current, total) => usbEvents.emit('DorovUrazProgress', { current, total }),
    rest: async () => {
      if (delayMs) await sleep(phone().clock, delayMs);
    },
    async beforePiece({ watch }) {
      // After `unplugAfter(2)` the count is 2, then 1, then 0 at the third piece, and the cable is
      // pulled before that piece. From the initial -1 the count just falls, so nothing is pulled,
      // and after one pull it is negative again.
      if (piecesLeft-- === 0) port.unplug(watch);
      if (delayMs) await sleep(phone().clock, PIECE_MS);
    },
    cutsPage: () => isCutMidPage,
  });
  let piecesLeft = -1;
  let isCutMidPage = false;

  const plugged: VirtualWatch[] = [];
  // Keyed by serial, so a watch object with the same serial takes the place of the earlier one.
  const known = new Map<string, VirtualWatch>();
  const offering = new Set<VirtualWatch>();
  const scans = new Set<(watch: VirtualWatch) => void>();
  let selected: string | null = null;
  let armed: string | null = null;
  // May hold an ended link. `unplug` ends it but leaves it here, so that later calls fail until
  // `disconnect` clears it or `connect` replaces it.
  let usbLink: WatchLink | undefined;
  let bleLink: WatchLink | undefined;

  const openLink = (watch: VirtualWatch, over: WatchLink['over']): WatchLink => ({
    ...openLine(),
    watch,
    over,
  });
  const deviceName = (watch: VirtualWatch) => `/dev/bus/usb/001/${watch.serial}`;
  const productId = ({ model, inBootloader }: VirtualWatch) =>
    inBootloader ? model.bootloaderId : model.productId;
  // If no device is selected, or the selected one is no longer plugged in, the watch that was
  // plugged in first is used.
  const chosen = () => plugged.find((watch) => deviceName(watch) === selected) ?? plugged[0];

  /**
   * A link that was opened over the cable stays there until it is closed. If the cable is pulled out, the rest of a job
   * fails instead of reaching another watch over Bluetooth.
   */
  const overLink = (name: keyof WatchOperations) => {
    const operation = operations[name] as (link: WatchLink, ...args: unknown[]) => unknown;
    return async (...args: unknown[]) => {
      // Picked when the call starts, before any delay, so a link opened meanwhile doesn't get this
      // call. An ended cable link still wins over Bluetooth.
      const link = usbLink ?? bleLink;
      if (!link)
        throw new CodedError(
          'NOT_CONNECTED',
          either('No watch is connected', 'Aucune montre n’est connectée'),
        );
      return link.during(
        control.run(name, args, () => {
          // `during` fails the caller as soon as the link ends, but the delayed work can still
          // run. Without this check it would then change a watch that is no longer connected.
          link.check();
          // In the bootloader the watch answers just `getDeviceInfo`, so the caller can still find
          // out what is connected.
          if (link.watch.inBootloader && name !== 'getDeviceInfo') {
            throw new CodedError(
              'BOOTLOADER',
              either('The watch is waiting for its firmware', 'La montre attend son firmware'),
            );
          }
          return operation(link, ...args);
        }),
      );
    };
  };
  const dataOperations = Object.fromEntries(
    Object.keys(operations).map((name) => [name, overLink(name as keyof WatchOperations)]),
  ) as unknown as Omit<AmbitUsbModule, 'on'>;

  const port: WatchPort = {
    control,
    usb: {
      ...dataOperations,
      on: usbEvents.on,
      connect: () =>
        control.run('connect', [], () => {
          const watch = chosen();
          // Connecting again to the same watch keeps the open link and its running calls. Another
          // choice ends them, and with no watch plugged in the link is cleared before the error is
          // thrown.
          if (!usbLink?.isOpen() || usbLink.watch !== watch) {
            usbLink?.end('Another watch was connected');
            usbLink = watch && openLink(watch, 'usb');
          }
          if (!watch) throw noWatch();
          return { name: watch.model.name, vendorId: VENDOR_ID, productId: productId(watch) };
        }),
      disconnect: () =>
        control.run('disconnect', [], () => {
          usbLink?.end('The link to the watch was closed');
          // Clearing the link as well as ending it lets the next call use Bluetooth.
          usbLink = undefined;
        }),
      detectAttachedDeviceType: () =>
        control.run('detectAttachedDeviceType', [], () =>
          plugged.length ? 'ambit' : (options.otherAttached?.() ?? 'none'),
        ),
      listDevices: () =>
        control.run('listDevices', [], () =>
          plugged.map((watch) => ({
            deviceName: deviceName(watch),
            name: watch.model.name,
            productId: productId(watch),
          })),
        ),
      selectDevice: (name) =>
        control.run('selectDevice', [name], () => {
          // Takes effect at the next `connect`. An open link stays with its watch until then.
          selected = name;
        }),
      wasLaunchedViaUsbAttach: () => control.run('wasLaunchedViaUsbAttach', [], () => false),
      firmwareFlash: (imagePath, commit, reboot) =>
        control.run('firmwareFlash', [imagePath, commit, reboot], async () => {
          const watch = usbLink?.watch;
          if (!watch)
            throw new CodedError(
              'NOT_CONNECTED',
              either('No watch is connected by cable', 'Aucune montre n’est connectée par câble'),
            );
          await flashFirmware(watch, imagePath, commit, {
            // Reads `usbLink` afresh each time, because `restart` puts a new link there and the
            // first one would fail from then on.
            checkLink: () => usbLink?.check(),
            onPhase: (phase, message) => usbEvents.emit('AmbitFirmwarePhase', { phase, message }),
            /** The watch disconnects from the cable for a moment, and the phone opens it again. */
            restart() {
              // Unplugging ends the old link, so a new one is opened here without a call to
              // `connect`. The flash itself goes on because it isn't tied to a link by `during`.
              port.unplug(watch);
              port.plugIn(watch);
              usbLink = openLink(watch, 'usb');
            },
          });
        }),
    },
    ble: {
      on: bleEvents.on,
      scanAndConnect: () => control.run('scanAndConnect', [], () => scan()),
      scanAndConnectTo: (address) => control.run('scanAndConnectTo', [address], () => scan(address)),
      listBondedWatches: () =>
        control.run('listBondedWatches', [], () =>
          [...known.values()]
            .filter(({ bonded }) => bonded)
            .map(({ address, model }) => ({ address, name: model.name })),
        ),
      armAutoReconnect: (address) =>
        control.run('armAutoReconnect', [address], () => {
          armed = address;
          // A watch already in reach is linked now instead of at its next offer. One that is
          // linked stays as it is, without an event.
          const near = [...offering].find((watch) => watch.address === address && !port.isLinked(watch));
          if (near) reconnect(near);
          return true;
        }),
    },

    know: (watch) => void known.set(watch.serial, watch),
    inUse: () => plugged.length > 0 || [...known.values()].some(({ bonded }) => bonded),
    plugIn(watch) {
      port.know(watch);
      if (plugged.includes(watch)) return;
      plugged.push(watch);
      usbEvents.emit('AmbitUsbAttached', undefined);
    },
    unplug(watch) {
      if (!plugged.includes(watch)) return;
      plugged.splice(plugged.indexOf(watch), 1);
      if (usbLink?.watch === watch)
        usbLink.end(either('The cable was pulled out', 'Le câble a été débranché'));
    },
    isPlugged: (watch) => plugged.includes(watch),
    unplugAfter(pieces, midPage = false) {
      piecesLeft = pieces;
      isCutMidPage = midPage;
    },

    offerBluetooth(watch) {
      // First-generation watches are never offered, so `requestSync` has no effect on them.
      if (watch.model.generation === 'first') return;
      port.know(watch);
      offering.add(watch);
      // The oldest waiting scan comes before the automatic reconnection. A scan answers its caller
      // with the address, while a reconnection sends an event.
      const [waiting] = scans;
      if (waiting) waiting(watch);
      else if (watch.bonded && watch.address === armed && !port.isLinked(watch)) reconnect(watch);
    },
    loseBluetooth(watch, reason = 'out of range') {
      offering.delete(watch);
      if (bleLink?.watch !== watch) return;
      bleLink.end(either('The Bluetooth link was lost', 'La liaison Bluetooth a été perdue'));
      // Cleared before the event, so a listener that asks `isLinked` gets false.
      bleLink = undefined;
      bleEvents.emit('AmbitBleDisconnected', { reason });
    },
    isLinked: (watch) => bleLink?.watch === watch,
    isOffering: (watch) => offering.has(watch),
    requestSync(watch) {
      if (port.isLinked(watch)) bleEvents.emit('AmbitBleSyncRequested', undefined);
      else port.offerBluetooth(watch);
    },
  };
  return port;

  function link(watch: VirtualWatch): string {
    bleLink?.end('Another watch was linked');
    bleLink = openLink(watch, 'bluetooth');
    // The first link also pairs the watch, and just that change is reported to `onChange` here.
    // Its result isn't awaited.
    if (!watch.bonded) {
      watch.bonded = true;
      void watch.onChange?.();
    }
    return watch.address;
  }

  function reconnect(watch: VirtualWatch): void {
    // `link` runs before the event is sent, so the link is already open when listeners hear of it.
    bleEvents.emit('AmbitBleReconnected', { address: link(watch) });
  }

  /** Waits for any available watch, or for the one with this address. */
  function scan(address?: string): Promise<string> {
    const fits = (watch: VirtualWatch) => !address || watch.address === address;
    const near = [...offering].find(fits);
    if (near) return Promise.resolve(link(near));
    return new Promise((resolve, reject) => {
      const stop = () => {
        scans.delete(found);
        cancel();
      };
      const found = (watch: VirtualWatch) => {
        if (!fits(watch)) return;
        // Leaves the waiting scans and cancels the timer first, so the same scan can't also time
        // out or take a second watch.
        stop();
        resolve(link(watch));
      };
      // The limit runs on the phone's clock, not on real time. If no fitting watch is offered
      // within 15000 ms, the promise is rejected.
      const cancel = phone().clock.after(SCAN_MS, () => {
        stop();
        reject(
          new CodedError(
            'BLE_NOT_FOUND',
            either('No watch offers its Bluetooth link', 'Aucune montre ne propose sa liaison Bluetooth'),
          ),
        );
      });
      scans.add(found);
    });
  }
}
