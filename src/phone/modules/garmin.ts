import type { ModuleEvents } from '../nativeModules.ts';

export interface GarminVolume {
  volumeIndex: number;
  hasGarminDeviceXml: boolean;
  activityPath: string;
  model: string;
  firmwareVersion: string;
}

export interface GarminConnection {
  volumes: GarminVolume[];
  hasSdCard: boolean;
}

/** A Garmin device as USB mass storage. Its files fail with the code "GARMIN_NOT_MOUNTED" until it is connected. */
export interface GarminModule extends ModuleEvents<{ GarminMountWaiting: { secondsLeft: number } }> {
  /** Resolves once the device is mounted. */
  connect(): Promise<GarminConnection>;
  listActivityFiles(volumeIndex: number): Promise<string[]>;
  readActivityFile(volumeIndex: number, fileName: string): Promise<string>;
  listGpxDirFiles(volumeIndex: number): Promise<string[]>;
  readGpxDirFile(volumeIndex: number, fileName: string): Promise<string>;
  writeGpxToSdCard(volumeIndex: number, fileName: string, gpx: string): Promise<void>;
}
