import type { ModuleEvents } from '../nativeModules.ts';

export interface GarminVolume {
  /** Stays the same as long as the drive is there, and is never used for another drive. */
  volumeIndex: number;
  hasGarminDeviceXml: boolean;
  activityPath: string;
  model: string;
  firmwareVersion: string;
  /** For a card, the volume of the device that it is in, if known. */
  holder?: number;
  /** For a card, its name on the computer, if it has one. */
  label?: string;
}

export interface GarminConnection {
  volumes: GarminVolume[];
  hasSdCard: boolean;
}

/**
 * A Garmin device as USB mass storage. Until it is connected, file operations fail with the code "GARMIN_NOT_MOUNTED".
 */
export interface GarminModule extends ModuleEvents<{ GarminMountWaiting: { secondsLeft: number } }> {
  /** Resolves once the device is mounted. */
  connect(): Promise<GarminConnection>;
  /**
   * Files that may contain recordings, as paths below the activity folder. They are in the GPX folder, with its archive
   * and the current log, and among the activities.
   */
  listActivityFiles(volumeIndex: number): Promise<string[]>;
  /** A GPX file as text, a FIT file as base64. */
  readActivityFile(volumeIndex: number, fileName: string): Promise<string>;
  /** A text that changes with the file; null if the file doesn't exist. */
  activityFileVersion(volumeIndex: number, fileName: string): Promise<string | null>;
  listGpxDirFiles(volumeIndex: number): Promise<string[]>;
  readGpxDirFile(volumeIndex: number, fileName: string): Promise<string>;
  writeGpxToSdCard(volumeIndex: number, fileName: string, gpx: string): Promise<void>;
}
