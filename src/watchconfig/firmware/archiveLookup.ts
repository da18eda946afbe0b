/*
 * Looks up the newest firmware for the connected watch and, as a separate step, saves a copy of it
 * through the phone's save dialog. The check reads the watch first and asks the device service
 * second, and it hands its results and failures to one progress callback, so a caller follows
 * phases instead of catching errors. The download takes nothing from the check by itself: the
 * caller passes in the address, model and version.
 */
import { messageOf } from '../../app/errors.ts';
import { either } from '../../base/language.ts';
import { type DeviceInfo, getDeviceInfo } from '../../devices/watch/connector.ts';
import { type JobFailure, type JobPhase, reportedJob } from '../../devices/watch/reportedJob.ts';
import { firstText } from '../../phone/answers.ts';
import type { OnProgress } from '../../phone/http.ts';
import { phone } from '../../phone/phone.ts';
import { saveFileAs } from '../../phone/userFiles.ts';
import { askDeviceService, expectSafe, fileNamePart, notDownloaded } from './deviceService.ts';

/** Finds the newest firmware for a watch and saves a copy, for people who want to keep it. */

export interface FirmwareInfo {
  latestFirmwareVersion: string | null;
  uploadDate: string | null;
  releaseType: string | null;
  downloadUri: string | null;
}

export interface FoundFirmware {
  phase: 'done';
  deviceInfo: DeviceInfo;
  firmwareInfo: FirmwareInfo;
}

export type FirmwareCheckProgress =
  | JobPhase<'reading'>
  | { phase: 'checking'; deviceInfo: DeviceInfo }
  | FoundFirmware
  | (JobFailure & { deviceInfo: DeviceInfo });

/** Never rejects. Releases the watch before it asks the service. */
export async function runFirmwareCheck(onProgress: (progress: FirmwareCheckProgress) => void): Promise<void> {
  // The cast keeps TypeScript from narrowing this to null, because it doesn't see that the
  // callback below assigns it.
  let deviceInfo = null as DeviceInfo | null;
  await reportedJob(
    onProgress,
    'reading',
    either('The watch’s model can’t be read', 'La montre n’a pas indiqué son modèle'),
    async () => {
      deviceInfo = await getDeviceInfo();
    },
  );
  // Still null if the watch couldn't be read; the service isn't asked then.
  if (!deviceInfo) return;
  onProgress({ phase: 'checking', deviceInfo });
  try {
    const firmwareInfo = await checkFirmware(deviceInfo.model, deviceInfo.hwVersion);
    onProgress({ phase: 'done', deviceInfo, firmwareInfo });
  } catch (error) {
    const failure = either('Firmware check failed', 'Échec de la vérification du firmware');
    onProgress({ phase: 'error', deviceInfo, error: messageOf(error) || failure });
  }
}

async function checkFirmware(model: string, hwVersion: string): Promise<FirmwareInfo> {
  const answer = await askDeviceService(model, hwVersion);
  // An answer without the field, or with an empty one, gives null, so callers have one value to
  // test for.
  const text = (name: string) => firstText(answer[name]) || null;
  return {
    latestFirmwareVersion: text('LatestFirmwareVersion'),
    uploadDate: text('FirmwareUploadDate'),
    releaseType: text('ReleaseType'),
    downloadUri: text('LatestFirmwareURI'),
  };
}

/** Returns the result of the "save as" dialog. A cancelled dialog rejects. */
export async function downloadFirmware(
  address: string,
  model: string,
  version: string,
  onProgress?: OnProgress,
): Promise<unknown> {
  // Comes first, so that a refused address is never requested.
  expectSafe(address);
  const { files } = phone();
  const name = `${fileNamePart(model)}_${fileNamePart(version)}_firmware.bin`;
  const path = `${files.caches}/${name}`;
  const { status } = await files.download(address, path, undefined, onProgress);
  // Only 200 will do. A 206 counts as success in HTTP but delivers just a part of the file.
  if (status !== 200) throw notDownloaded(status);
  return saveFileAs(path, name, 'application/octet-stream');
}
