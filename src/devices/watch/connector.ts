/*
 * Wraps the native USB module in functions that connect to a watch and read or write what it
 * holds, and keeps the state of the link beside it. With Bluetooth active, connect reports the
 * link that is already open; otherwise it opens USB. Either way it counts a job, disconnect takes
 * one off, and isWatchJobRunning reads the count. Many functions hand their arguments straight to
 * the module, while a write of sport modes first goes through the cache and a backup.
 */
import { messageOf } from '../../app/errors.ts';
import { t } from '../../app/texts/texts.ts';
import { either } from '../../base/language.ts';
import type { DeviceInfo, UsbConnection, WatchRoute } from '../../phone/modules/ambitUsb.ts';
import { CodedError, codeOf } from '../../phone/nativeModules.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { requiredModule } from '../../phone/requiredModule.ts';
import { reachesWatches } from './bleLink.ts';
import {
  clearCustomModesCache,
  countCustomModesWrite,
  getCustomModesCache,
  setCustomModesCache,
} from './customModesCache.ts';
import { backupCustomModes } from './watchBackups.ts';

/**
 * All access to an Ambit-family watch goes through here. Every job opens the link with `connect` and ends with
 * `disconnect`.
 */

export type { DeviceInfo, UsbDevice as UsbWatchEntry } from '../../phone/modules/ambitUsb.ts';
export { BACKUPS_DIR, backupCustomModes, KEEP, saveWatchBackup, watchBackupPath } from './watchBackups.ts';
export type WatchConnection = UsbConnection;

const WATCH_VENDOR_ID = 0x1493;
/**
 * Measured from the first of several overlapping jobs; later ones don't extend it.
 */
const JOBS_LIMIT_MS = 300_000;

/**
 * openJobs counts the connects that no disconnect has answered yet, and jobsSinceMs is the time at
 * which that count last started from zero.
 */
const link = perPhone(() => ({
  overBle: false,
  /** Distinguishes "the watch ended its Bluetooth link" from "there never was a watch". */
  bleWasUsed: false,
  openJobs: 0,
  jobsSinceMs: 0,
  lastSeen: null as DeviceInfo | null,
}));

/**
 * Looked up at each call, so importing the connector doesn't yet need the module.
 */
const usb = () =>
  requiredModule(
    'AmbitUsbModule',
    "AmbitUsbModule natif introuvable. Vérifiez l'enregistrement du paquet du module et la compilation native.",
  );

// Link, identity and events

/** Over Bluetooth LE, the link is already open and stays open. */
export async function connect(): Promise<WatchConnection> {
  // An error here leaves before the job is counted. A caller whose connect failed must therefore
  // not call disconnect, which would take off another caller's job.
  const connection = link().overBle ? await bleConnection() : await usbConnect();
  // Either no job is open or the open ones are past the limit. Starting from 0 drops the stale
  // ones: with two left over, the count becomes 1 below, not 3.
  if (!isWatchJobRunning()) {
    link().openJobs = 0;
    link().jobsSinceMs = phone().clock.now();
  }
  link().openJobs++;
  return connection;
}

export async function disconnect(): Promise<void> {
  // Stops at 0, so that a surplus disconnect can't cancel out the next connect.
  link().openJobs = Math.max(0, link().openJobs - 1);
  // USB is told to disconnect at each call, whatever count remains; the count only serves
  // isWatchJobRunning.
  if (!link().overBle) await usb().disconnect();
}

async function usbConnect(): Promise<WatchConnection> {
  try {
    const connection = await usb().connect();
    // The cable has worked, so a watch that is missing later is no longer put down to a closed
    // Bluetooth link.
    link().bleWasUsed = false;
    // Another watch may be on the cable now, so the next write of sport modes has to read them
    // afresh.
    clearCustomModesCache();
    return connection;
  } catch (error) {
    // Other failures keep their own code and message.
    if (codeOf(error) !== 'AMBIT_NOT_FOUND') throw error;
    if (link().bleWasUsed) throw new CodedError('BLE_CLOSED', t.watchBleClosedError);
    throw new CodedError('AMBIT_NOT_FOUND', noWatchText());
  }
}

/** Tells people what to do when a feature needs a watch. */
export const noWatchText = () =>
  reachesWatches()
    ? either(
        'No watch is connected. Plug it in, or pair it via Bluetooth on Home.',
        'Aucune montre n’est connectée. Branchez-la, ou associez-la en Bluetooth sur l’accueil.',
      )
    : either(
        'A browser can’t reach a Suunto watch.',
        'Un navigateur ne peut pas se connecter à une montre Suunto.',
      );

/** What `connect` returns for a watch that is linked over Bluetooth LE. */
export async function bleConnection(): Promise<WatchConnection> {
  // A watch that doesn't answer is still reported as connected, under the fallback name. An empty
  // name is replaced too.
  const info = await getDeviceInfo().catch(() => null);
  return { name: info?.name || 'Suunto Ambit', vendorId: WATCH_VENDOR_ID, productId: 0 };
}

/** Jobs that were never closed stop counting after five minutes. */
export const isWatchJobRunning = (): boolean =>
  link().openJobs > 0 && phone().clock.now() - link().jobsSinceMs < JOBS_LIMIT_MS;

export const isBleTransportActive = (): boolean => link().overBle;

export function setBleTransportActive(on: boolean): void {
  // Only the change from off to on drops the image; repeating the call while on keeps it.
  if (on && !link().overBle) clearCustomModesCache();
  // Stays set when Bluetooth is switched off, until a USB connection succeeds. That is how
  // usbConnect tells a closed link from a watch that was never there.
  if (on) link().bleWasUsed = true;
  link().overBle = on;
}

export async function getDeviceInfo(): Promise<DeviceInfo> {
  const info = await usb().getDeviceInfo();
  // Reached only after an answer, so a failed request leaves the previous watch in place.
  link().lastSeen = info;
  return info;
}

/** Names the folder of the watch's backups. "" when the watch doesn't report its serial number. */
const serialForBackup = (): Promise<string> =>
  getDeviceInfo().then(
    (info) => info.serial,
    () => '',
  );

/** The watch that last identified itself. It may be disconnected by now. */
export const lastSeenWatch = (): DeviceInfo | null => link().lastSeen;

export const detectAttachedDeviceType = () => usb().detectAttachedDeviceType();
export const listDevices = () => usb().listDevices();
export const selectDevice = (deviceName: string | null) => usb().selectDevice(deviceName);
export const wasLaunchedViaUsbAttach = () => usb().wasLaunchedViaUsbAttach();
export const onUsbAttached = (listener: () => void) => usb().on('AmbitUsbAttached', listener);

// Logs, clock and ephemeris

export const getLogs = (knownIds: readonly string[] = []) => usb().getLogs(knownIds);
export const getLogFits = () => usb().getLogFits();

/**
 * The mode names cross to the module as JSON text. A module without this method gives an empty
 * list, but an error from it still reaches the caller.
 */
export async function getLogSmlFiles(folder: string, modeNames: Record<string, string> = {}) {
  return (await usb().getLogSmlFiles?.(folder, JSON.stringify(modeNames))) ?? [];
}

export const markReadLogsSynced = () => usb().markReadLogsSynced();
export const onSyncProgress = (listener: (progress: { current: number; total: number }) => void) =>
  usb().on('DorovUrazProgress', listener);
export const setDateTime = () => usb().setDateTime();

/**
 * A failure, a refusal and a module without the method all give false, so callers needn't catch
 * anything.
 */
export async function syncDisplay(on: boolean): Promise<boolean> {
  try {
    return Boolean(await usb().syncDisplay?.(on));
  } catch {
    return false;
  }
}

export const updateSgee = (path: string) => usb().updateSgee(path);

// Memory regions and objects

export const readRegion = (address: number, length: number) => usb().readRegion(address, length);
/**
 * Leaves the sport-mode cache alone. Code that changes that region this way has to call
 * countCustomModesWrite first, or an outdated image could pass for the current one.
 */
export const writeRegion = (address: number, base64: string, length: number) =>
  usb().writeRegion(address, base64, length);
export const readLegacyRegion = (address: number, length: number) => usb().readLegacyRegion(address, length);
/**
 * The last number is a value here, not a length as in writeRegion, and the compiler can't tell the
 * two apart.
 */
export const writeLegacyRegion = (address: number, base64: string, value: number) =>
  usb().writeLegacyRegion(address, base64, value);
export const readMemoryMapRaw = () => usb().readMemoryMapRaw();
export const readObjectRaw = (id: number) => usb().readObjectRaw(id);
export const readDeviceHistoryRaw = () => usb().readDeviceHistoryRaw();
export const readDeviceLogRaw = () => usb().readDeviceLogRaw();

// Settings and sport modes

export const readSettingsRaw = () => usb().readSettingsRaw();
export const writeSettingsRaw = (base64: string) => usb().writeSettingsRaw(base64);
export const readPersonalSettings = () => usb().readPersonalSettings();
export const writePersonalSetting = (offset: number, width: number, value: number) =>
  usb().writePersonalSetting(offset, width, value);

export async function readCustomModesRaw(): Promise<string> {
  const image = await usb().readCustomModesRaw();
  setCustomModesCache(image);
  return image;
}

/** Writes nothing unless the phone has a copy of what the watch holds now. */
export async function writeCustomModesRaw(image: string): Promise<boolean> {
  // The cached image serves only if no write was counted since it was stored. Otherwise the watch
  // is read, which also fills the cache.
  const held = getCustomModesCache() ?? (await readCustomModesRaw());
  // A serial number that can't be read doesn't stop the write; the backup then gets an empty one.
  const serial = await serialForBackup();
  try {
    console.log(`[sport modes] copy saved before writing: ${await backupCustomModes(held, serial)}`);
  } catch (error) {
    throw new Error(`${t.sportModesBackupFailed} (${messageOf(error)})`);
  }
  // Has to come before the write: if that throws or is refused, the count is ahead of the cached
  // image, which then no longer serves. From 0 and 0, the count goes to 1, and only an accepted
  // image is stored with 1 as well.
  countCustomModesWrite();
  const isAccepted = await usb().writeCustomModesRaw(image);
  if (isAccepted) setCustomModesCache(image);
  return isAccepted;
}

// Navigation and firmware

export const readPoiListRaw = () => usb().readPoiListRaw();
export const setPoiListRaw = (expected: string, replacement: string) =>
  usb().setPoiList(expected, replacement);
export const addPoi = (name: string, latitude: number, longitude: number, type = 17) =>
  usb().addPoi(name, latitude, longitude, type);
export const readLegacyNav = () => usb().readLegacyNav();
export const writeLegacyWaypoints = (base64: string) => usb().writeLegacyWaypoints(base64);
export const writeRoutes = (routes: readonly WatchRoute[]) => usb().writeRoutes(routes);
/**
 * The type of reboot admits nothing but true, so a call that passes false doesn't compile.
 */
export const firmwareFlash = (imagePath: string, commit: boolean, reboot: true) =>
  usb().firmwareFlash(imagePath, commit, reboot);
export const onFirmwarePhase = (listener: (event: { phase: string; message: string }) => void) =>
  usb().on('AmbitFirmwarePhase', listener);
