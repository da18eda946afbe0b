import { messageOf } from '../../app/errors.ts';
import { type DeviceInfo, getDeviceInfo, saveFileAs } from '../../devices/watch/connector.ts';
import { onOpenLink, withWatch } from '../../devices/watch/watchJobs.ts';
import type { OnProgress } from '../../phone/http.ts';
import { phone } from '../../phone/phone.ts';
import { askDeviceService, fileNamePart } from './deviceService.ts';

/** For people who want to keep the firmware of their watch: what is the newest, and a copy of it. */

export interface FirmwareInfo {
  latestFirmwareVersion: string | null;
  uploadDate: string | null;
  releaseType: string | null;
  downloadUri: string | null;
}

export interface FirmwareCheckProgress {
  /** "waiting" while another job has the watch. */
  phase: 'waiting' | 'connecting' | 'reading' | 'checking' | 'done' | 'error';
  /** From "checking" on. */
  deviceInfo?: DeviceInfo;
  /** With "done". */
  firmwareInfo?: FirmwareInfo;
  /** With "error". */
  error?: string;
}

/** Never rejects. The watch is free again before the service is asked. */
export async function runFirmwareCheck(onProgress: (progress: FirmwareCheckProgress) => void): Promise<void> {
  let failure = 'Watch connection failed';
  let deviceInfo: DeviceInfo | undefined;
  const identify = async () => {
    onProgress({ phase: 'connecting' });
    return onOpenLink(() => {
      failure = 'Failed to read device info';
      onProgress({ phase: 'reading' });
      return getDeviceInfo();
    });
  };
  try {
    deviceInfo = await withWatch(identify, (isWaiting) => isWaiting && onProgress({ phase: 'waiting' }));
    failure = 'Firmware check failed';
    onProgress({ phase: 'checking', deviceInfo });
    const firmwareInfo = await checkFirmware(deviceInfo.model, deviceInfo.hwVersion);
    onProgress({ phase: 'done', deviceInfo, firmwareInfo });
  } catch (error) {
    onProgress({ phase: 'error', ...(deviceInfo && { deviceInfo }), error: messageOf(error) || failure });
  }
}

export async function checkFirmware(model: string, hwVersion: string): Promise<FirmwareInfo> {
  const answer = await askDeviceService(
    model,
    hwVersion,
    (status) => `Firmware check failed: HTTP ${status}`,
  );
  const text = (name: string) => {
    const value = answer[name];
    return value === undefined || value === null ? null : String(value);
  };
  return {
    latestFirmwareVersion: text('LatestFirmwareVersion'),
    uploadDate: text('FirmwareUploadDate'),
    releaseType: text('ReleaseType'),
    downloadUri: text('LatestFirmwareURI'),
  };
}

/** Answers what the "save as" dialog does; the user's cancel comes out as its failure. */
export async function downloadFirmware(
  address: string,
  model: string,
  version: string,
  onProgress?: OnProgress,
): Promise<unknown> {
  const { files } = phone();
  const name = `${fileNamePart(model)}_${fileNamePart(version)}_firmware.bin`;
  const path = `${files.caches}/${name}`;
  const { status } = await files.download(address, path, undefined, onProgress);
  if (status !== 200) throw new Error(`Firmware download failed: HTTP ${status}`);
  return saveFileAs(path, name, 'application/octet-stream');
}
