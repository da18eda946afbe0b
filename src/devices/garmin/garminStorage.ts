import type { GarminConnection, GarminVolume } from '../../phone/modules/garmin.ts';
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

export const listActivityFiles = (volumeIndex: number) => garmin().listActivityFiles(volumeIndex);
export const readActivityFile = (volumeIndex: number, fileName: string) =>
  garmin().readActivityFile(volumeIndex, fileName);
export const listGpxDirFiles = (volumeIndex: number) => garmin().listGpxDirFiles(volumeIndex);
export const readGpxDirFile = (volumeIndex: number, fileName: string) =>
  garmin().readGpxDirFile(volumeIndex, fileName);
export const writeGpxToSdCard = (volumeIndex: number, fileName: string, gpx: string) =>
  garmin().writeGpxToSdCard(volumeIndex, fileName, gpx);
