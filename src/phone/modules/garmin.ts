import type { ModuleEvents } from '../nativeModules.ts';

export interface GarminVolume {
  /** The same as long as the drive is there, and no other drive's after it has gone. */
  volumeIndex: number;
  hasGarminDeviceXml: boolean;
  activityPath: string;
  model: string;
  firmwareVersion: string;
  /** Of a card: the volume of the device that it is in, where the phone knows. */
  holder?: number;
  /** Of a card: what the computer calls it, where it has a name. */
  label?: string;
}

export interface GarminConnection {
  volumes: GarminVolume[];
  hasSdCard: boolean;
}

/** A Garmin device as USB mass storage. Its files fail with the code "GARMIN_NOT_MOUNTED" until it is connected. */
export interface GarminModule extends ModuleEvents<{ GarminMountWaiting: { secondsLeft: number } }> {
  /** Resolves once the device is mounted. */
  connect(): Promise<GarminConnection>;
  /**
   * Files in which the device may have recorded something, each as its path below the activity folder: those of its GPX
   * folder, with the archive and the running log below that, and its activities.
   */
  listActivityFiles(volumeIndex: number): Promise<string[]>;
  /** A GPX file's text; a FIT file as base64. */
  readActivityFile(volumeIndex: number, fileName: string): Promise<string>;
  /** Another text once the file has changed; none for a file that isn't there. */
  activityFileVersion(volumeIndex: number, fileName: string): Promise<string | null>;
  listGpxDirFiles(volumeIndex: number): Promise<string[]>;
  readGpxDirFile(volumeIndex: number, fileName: string): Promise<string>;
  writeGpxToSdCard(volumeIndex: number, fileName: string, gpx: string): Promise<void>;
}
