import type { ModuleEvents } from '../nativeModules.ts';

/** Identity of the connected watch. */
export interface DeviceInfo {
  name: string;
  /** The maker's codename ("Emu"); "BSL" while the watch sits in its bootloader. */
  model: string;
  serial: string;
  fwVersion: string;
  hwVersion: string;
  /** Percent; -1 when not read. */
  battery: number;
}

export interface UsbConnection {
  name: string;
  vendorId: number;
  productId: number;
}

export interface UsbDevice {
  /** Opaque; handed back to `selectDevice`. */
  deviceName: string;
  name: string;
  productId: number;
}

/** A route as the watch takes it. */
export interface WatchRoute {
  name: string;
  /** Altitude in whole metres. */
  points: { lat: number; lon: number; alt: number | null }[];
  /** `pointIndex` is the route point that stands for it. */
  waypoints: { lat: number; lon: number; name: string; pointIndex: number }[];
  distanceM: number;
  ascentM: number;
  descentM: number;
  timestampSec: number;
}

export interface AmbitUsbEvents {
  DorovUrazProgress: { current: number; total: number };
  AmbitUsbAttached: undefined;
  AmbitFirmwarePhase: { phase: string; message: string };
}

/**
 * The Ambit-family watch over USB, and over Bluetooth LE once `AmbitBleModule` has connected.
 * All byte arrays travel as base64 text. `connect` fails with the code "AMBIT_NOT_FOUND" without a watch.
 */
export interface AmbitUsbModule extends ModuleEvents<AmbitUsbEvents> {
  connect(): Promise<UsbConnection>;
  disconnect(): Promise<void>;
  getDeviceInfo(): Promise<DeviceInfo>;
  /**
   * "none", "ambit" or "garmin" (a watch over MTP). Any other text stands for Garmin devices with drives, and is another
   * one as soon as one of those comes or goes.
   */
  detectAttachedDeviceType(): Promise<string>;
  listDevices(): Promise<UsbDevice[]>;
  selectDevice(deviceName: string | null): Promise<void>;
  wasLaunchedViaUsbAttach(): Promise<boolean>;

  /** One GPX text per log whose id isn't known; no known id gives every log. */
  getLogs(knownIds: readonly string[]): Promise<string[]>;
  /** Base64 FIT files, aligned with the last `getLogs` answer. */
  getLogFits(): Promise<(string | null)[]>;
  /** Paths of the SML files written into `folder`, aligned as above; "" for none. */
  getLogSmlFiles?(folder: string, modeNamesJson: string): Promise<string[]>;
  markReadLogsSynced(): Promise<number>;
  setDateTime(): Promise<void>;
  syncDisplay?(on: boolean): Promise<boolean>;
  updateSgee(path: string): Promise<void>;

  readRegion(address: number, length: number): Promise<string>;
  writeRegion(address: number, base64: string, length: number): Promise<boolean>;
  readMemoryMapRaw(): Promise<string>;
  readObjectRaw(objectId: number): Promise<string>;
  readDeviceHistoryRaw(): Promise<string>;
  readDeviceLogRaw(): Promise<string>;

  readSettingsRaw(): Promise<string>;
  writeSettingsRaw(base64: string): Promise<boolean>;
  readPersonalSettings(): Promise<string>;
  writePersonalSetting(offset: number, width: number, value: number): Promise<boolean>;
  readCustomModesRaw(): Promise<string>;
  writeCustomModesRaw(base64: string): Promise<boolean>;
  readLegacyRegion(address: number, length: number): Promise<string>;
  writeLegacyRegion(address: number, base64: string, value: number): Promise<boolean>;

  readPoiListRaw(): Promise<string>;
  /** Fails with the code "POI_LIST_CHANGED" when the watch doesn't hold the expected list. */
  setPoiList(expectedBase64: string, nextBase64: string): Promise<number>;
  addPoi(name: string, latitude: number, longitude: number, type: number): Promise<void>;
  readLegacyNav(): Promise<string>;
  writeLegacyWaypoints(base64: string): Promise<number>;
  /** Fills the regions of an Ambit3 with the bytes that `devices/watch/navigationImages.ts` makes of them. */
  writeRoutes(routes: readonly WatchRoute[]): Promise<void>;

  firmwareFlash(imagePath: string, commit: boolean, reboot: boolean): Promise<void>;
}
