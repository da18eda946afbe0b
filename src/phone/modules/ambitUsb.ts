import type { ModuleEvents } from '../nativeModules.ts';

/** Identity of the connected watch. */
export interface DeviceInfo {
  name: string;
  /** The maker's codename ("Emu"); "BSL" while the watch is in its bootloader. */
  model: string;
  serial: string;
  fwVersion: string;
  hwVersion: string;
  /** Percent; -1 if it wasn't read. */
  battery: number;
}

export interface UsbConnection {
  name: string;
  vendorId: number;
  productId: number;
}

export interface UsbDevice {
  /** Opaque; passed back to `selectDevice`. */
  deviceName: string;
  name: string;
  productId: number;
}

/** A route in the form that the watch accepts. */
export interface WatchRoute {
  name: string;
  /** Altitude in whole metres. */
  points: { lat: number; lon: number; alt: number | null }[];
  /** `pointIndex` is the route point that represents the waypoint. */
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
 * An Ambit-family watch over USB, or over Bluetooth LE once `AmbitBleModule` has connected it. All byte arrays are
 * passed as base64. Without a watch, `connect` fails with the code "AMBIT_NOT_FOUND".
 */
export interface AmbitUsbModule extends ModuleEvents<AmbitUsbEvents> {
  connect(): Promise<UsbConnection>;
  disconnect(): Promise<void>;
  getDeviceInfo(): Promise<DeviceInfo>;
  /**
   * "none", "ambit" or "garmin" (a watch over MTP). Any other text stands for Garmin devices with drives, and changes
   * whenever one of them comes or goes.
   */
  detectAttachedDeviceType(): Promise<string>;
  listDevices(): Promise<UsbDevice[]>;
  selectDevice(deviceName: string | null): Promise<void>;
  wasLaunchedViaUsbAttach(): Promise<boolean>;

  /** One GPX text for each log whose ID isn't in `knownIds`. An empty list returns every log. */
  getLogs(knownIds: readonly string[]): Promise<string[]>;
  /** FIT files in base64, in the order of the last `getLogs` result. */
  getLogFits(): Promise<(string | null)[]>;
  /** Paths of the SML files written into `folder`, in the same order; "" where there is none. */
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
  /** Fails with the code "POI_LIST_CHANGED" if the watch doesn't hold the expected list. */
  setPoiList(expectedBase64: string, nextBase64: string): Promise<number>;
  addPoi(name: string, latitude: number, longitude: number, type: number): Promise<void>;
  readLegacyNav(): Promise<string>;
  writeLegacyWaypoints(base64: string): Promise<number>;
  /** Writes to an Ambit3 the regions that `devices/watch/navigationImages.ts` builds from the routes. */
  writeRoutes(routes: readonly WatchRoute[]): Promise<void>;

  firmwareFlash(imagePath: string, commit: boolean, reboot: boolean): Promise<void>;
}
