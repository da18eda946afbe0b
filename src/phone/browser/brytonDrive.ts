/*
 * Carries out the calls of the Bryton module as file operations in the folder of an opened drive.
 * No connection is kept: each operation looks the drive up again and fails with `BRYTON_NOT_FOUND`
 * if there is none. File contents cross this interface as base64.
 */
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import type { BrytonUsbModule } from '../modules/brytonUsb.ts';
import { CodedError } from '../nativeModules.ts';
import type { DeviceDrives } from './deviceDrives.ts';
import {
  type DriveFolder,
  namesOnDrive,
  readDriveFile,
  removeDriveFile,
  writeDriveFile,
} from './driveFolder.ts';
import { texts } from './texts.ts';

/** A Bryton Aero 60 whose drive the person has opened. */
export function brytonDrive(drives: DeviceDrives): BrytonUsbModule {
  const folder = async (): Promise<DriveFolder> => {
    // With several drives, the first one is used.
    const [drive] = await drives.plugged('bryton');
    if (!drive) throw new CodedError('BRYTON_NOT_FOUND', texts.driveGone);
    return drive.folder;
  };
  return {
    async detect() {
      const isPlugged = (await drives.plugged('bryton')).length > 0;
      return { plugged: isPlugged, granted: isPlugged };
    },
    connect: async () => {
      // Only checks that a drive is there; the folder itself isn't kept.
      await folder();
      return { name: 'Aero 60' };
    },
    disconnect: async () => {},
    listDir: async (path) => namesOnDrive(await folder(), path),
    async readFile(path) {
      const bytes = await readDriveFile(await folder(), path);
      // An empty byte array is truthy, so an empty file isn't reported as missing.
      if (!bytes) throw new CodedError('BRYTON_NO_FILE', `${path}?`);
      return bytesToBase64(bytes);
    },
    writeFile: async (path, base64) => writeDriveFile(await folder(), path, base64ToBytes(base64)),
    removeFile: async (path) => removeDriveFile(await folder(), path),
  };
}
