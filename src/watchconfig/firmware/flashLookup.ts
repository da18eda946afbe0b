/*
 * Identifies the connected watch, asks the device service for its newest firmware, and fetches the
 * image that will be flashed. The check yields a status whose download address is later passed to
 * the download, and whose identity lets the flash recognise the same watch again. The download
 * returns a path only after the image has passed its checks, so a bad answer fails before the
 * watch is touched.
 */
import { either } from '../../base/language.ts';
import type { OnWaiting } from '../../base/runs.ts';
import { getDeviceInfo } from '../../devices/watch/connector.ts';
import { isInBootloader } from '../../devices/watch/models.ts';
import { onOpenLink, withWatch } from '../../devices/watch/watchJobs.ts';
import { firstText } from '../../phone/answers.ts';
import { fileNameOf } from '../../phone/files.ts';
import { httpWithin } from '../../phone/httpWithin.ts';
import { phone } from '../../phone/phone.ts';
import { askDeviceService, expectSafe, fileNamePart, notDownloaded, PATIENCE_MS } from './deviceService.ts';
import { type FirmwareTarget, firmwareTarget } from './firmwareTarget.ts';

/** Finds and downloads the newest firmware for a watch, even for one that is waiting in its bootloader. */

export interface FirmwareStatus extends FirmwareTarget {
  /**
   * "" if the watch doesn't report it.
   */
  currentFw: string;
  /** Percent; -1 if unknown. */
  battery: number;
  latestVersion: string;
  uploadDate: string;
  releaseType: string;
  /**
   * "" if the service names no file; the firmware tool then doesn't offer an installation.
   */
  downloadUrl: string;
}

/** The connection to the watch is open only while the watch identifies itself. */
export async function checkFirmware(onWaiting?: OnWaiting): Promise<FirmwareStatus> {
  const identify = () =>
    onOpenLink(async (connection) => ({
      watch: await getDeviceInfo(),
      productId: connection?.productId ?? 0,
    }));
  // The id is read on the same connection as the watch's details, so both belong to one watch. It
  // is 0 if there is no connection object.
  const { watch, productId } = await withWatch(identify, onWaiting);
  const target = await firmwareTarget(watch, productId);
  const { model, hwVersion } = target;
  // The service's address is built from both values, so one of them alone isn't enough to ask.
  if (!model || !hwVersion) {
    throw new Error(
      isInBootloader(watch)
        ? either(
            'This watch is waiting for firmware, and until then its model can’t be read. Use the phone that it was connected to before, or SuuntoLink on a computer.',
            'Cette montre attend son firmware et n’indique pas son modèle. Utilisez le téléphone auquel elle était déjà connectée, ou SuuntoLink sur un ordinateur.',
          )
        : either('The watch’s model can’t be read.', 'La montre n’indique pas son modèle.'),
    );
  }
  const answer = await askDeviceService(model, hwVersion);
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
/**
 * In bytes. An image of exactly this length still passes.
 */
const SHORTEST = 33;

/** Returns the path of the image in the caches folder. */
export async function downloadFirmware(address: string): Promise<string> {
  if (!address)
    throw new Error(either('There is no firmware to download.', 'Il n’y a pas de firmware à télécharger.'));
  expectSafe(address);
  const { files, clock } = phone();
  const response = await httpWithin(PATIENCE_MS, { url: address });
  if (!response.ok) throw notDownloaded(response.status);
  // Redirects may have led from an https address to a plain http one, so the address that answered
  // has to pass too.
  expectSafe(response.url);
  const image = await response.bytes();
  // Only the first six bytes are turned into text, not the whole image.
  if (image.length < SHORTEST || String.fromCharCode(...image.subarray(0, MAGIC.length)) !== MAGIC) {
    throw new Error(
      either(
        'What was downloaded isn’t firmware. Nothing was written to the watch.',
        'Le fichier téléchargé n’est pas un firmware. Rien n’a été écrit sur la montre.',
      ),
    );
  }
  // An address whose file name comes out empty, as "..” does, gets a name made from the current
  // time.
  const name = fileNamePart(fileNameOf(address)) || `firmware_${clock.now()}.sfi`;
  const path = `${files.caches}/${name}`;
  // Written last, so that a rejected download leaves no file behind.
  await files.writeBytes(path, image);
  return path;
}
