import { either } from '../../base/language.ts';
import type { OnWaiting } from '../../base/runs.ts';
import { getDeviceInfo } from '../../devices/watch/connector.ts';
import { onOpenLink, withWatch } from '../../devices/watch/watchJobs.ts';
import { firstText } from '../../phone/answers.ts';
import { fileNameOf } from '../../phone/files.ts';
import { phone } from '../../phone/phone.ts';
import { askDeviceService, expectSafe, fileNamePart } from './deviceService.ts';
import { type FirmwareTarget, firmwareTarget, isInBootloader } from './firmwareTarget.ts';

/** The newest firmware for the watch that is to get it, also for one that waits in its bootloader. */

export interface FirmwareStatus extends FirmwareTarget {
  currentFw: string;
  /** Percent; -1 when not read. */
  battery: number;
  latestVersion: string;
  uploadDate: string;
  releaseType: string;
  downloadUrl: string;
}

/** The watch's link is open only while the watch is asked who it is. */
export async function checkFirmware(onWaiting?: OnWaiting): Promise<FirmwareStatus> {
  const identify = () =>
    onOpenLink(async (connection) => ({
      watch: await getDeviceInfo(),
      productId: connection?.productId ?? 0,
    }));
  const { watch, productId } = await withWatch(identify, onWaiting);
  const target = await firmwareTarget(watch, productId);
  const { model, hwVersion } = target;
  if (!model || !hwVersion) {
    const product = `0x${productId.toString(16)}`;
    throw new Error(
      isInBootloader(watch)
        ? either(
            `watch is in bootloader (BSL) and its model could not be resolved from product ${product}. A phone that has seen it run can flash it, and so can SuuntoLink on Windows.`,
            `la montre est dans son bootloader (BSL) et le produit ${product} n’indique pas son modèle. Un téléphone qui l’a vue fonctionner peut la flasher, tout comme SuuntoLink sous Windows.`,
          )
        : either(
            'could not read the watch model/hardware',
            'impossible de lire le modèle et le matériel de la montre',
          ),
    );
  }
  const answer = await askDeviceService(model, hwVersion, (status) =>
    either(`firmware check failed: HTTP ${status}`, `échec de la vérification du firmware : HTTP ${status}`),
  );
  return {
    ...target,
    currentFw: watch.fwVersion || '',
    battery: Number.isFinite(watch.battery) ? watch.battery : -1,
    latestVersion: firstText(answer.LatestFirmwareVersion),
    uploadDate: firstText(answer.FirmwareUploadDate),
    releaseType: firstText(answer.ReleaseType),
    downloadUrl: firstText(answer.LatestFirmwareURI),
  };
}

const MAGIC = 'SFI2ST';
const SHORTEST = 33;

/** Answers the path of the image in the caches folder. */
export async function downloadFirmware(address: string): Promise<string> {
  if (!address) throw new Error('no firmware download URL');
  expectSafe(address);
  const { http, files, clock } = phone();
  const response = await http({ url: address });
  if (!response.ok) {
    const { status } = response;
    throw new Error(
      either(
        `firmware download failed: HTTP ${status}`,
        `échec du téléchargement du firmware : HTTP ${status}`,
      ),
    );
  }
  expectSafe(response.url);
  const image = await response.bytes();
  if (image.length < SHORTEST || String.fromCharCode(...image.subarray(0, MAGIC.length)) !== MAGIC) {
    throw new Error(
      either(
        'downloaded file is not an SFI2ST firmware container',
        'le fichier téléchargé n’est pas un firmware SFI2ST',
      ),
    );
  }
  const name = fileNamePart(fileNameOf(address)) || `firmware_${clock.now()}.sfi`;
  const path = `${files.caches}/${name}`;
  await files.writeBytes(path, image);
  return path;
}
