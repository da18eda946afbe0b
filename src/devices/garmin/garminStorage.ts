import type { GarminConnection, GarminModule, GarminVolume } from '../../phone/modules/garmin.ts';
import { codeOf } from '../../phone/nativeModules.ts';
import { requiredModule } from '../../phone/requiredModule.ts';

/** A Garmin device whose volumes the phone has mounted. */

export type GarminDeviceInfo = GarminConnection;
export type { GarminVolume };

const garmin = () =>
  requiredModule(
    'GarminModule',
    'The native module GarminModule is missing. Verify its package registration and the native USB-storage library it depends on.',
  );

/** Resolves once a volume is mounted. */
export const connect = (): Promise<GarminDeviceInfo> => garmin().connect();
export const onMountWaiting = (listener: (event: { secondsLeft: number }) => void) =>
  garmin().on('GarminMountWaiting', listener);

/** Mounts the device again if it was disconnected for a moment. */
async function onDrive<T>(work: (module: GarminModule) => Promise<T>): Promise<T> {
  try {
    return await work(garmin());
  } catch (error) {
    if (codeOf(error) !== 'GARMIN_NOT_MOUNTED') throw error;
    await connect();
    return work(garmin());
  }
}

export const listActivityFiles = (volumeIndex: number) =>
  onDrive((module) => module.listActivityFiles(volumeIndex));
export const readActivityFile = (volumeIndex: number, fileName: string) =>
  onDrive((module) => module.readActivityFile(volumeIndex, fileName));
export const activityFileVersion = (volumeIndex: number, fileName: string) =>
  onDrive((module) => module.activityFileVersion(volumeIndex, fileName));
export const listGpxDirFiles = (volumeIndex: number) =>
  onDrive((module) => module.listGpxDirFiles(volumeIndex));
export const readGpxDirFile = (volumeIndex: number, fileName: string) =>
  onDrive((module) => module.readGpxDirFile(volumeIndex, fileName));
export const writeGpxToSdCard = (volumeIndex: number, fileName: string, gpx: string) =>
  onDrive((module) => module.writeGpxToSdCard(volumeIndex, fileName, gpx));
