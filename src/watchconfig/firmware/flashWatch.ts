import { either } from '../../base/language.ts';
import type { OnWaiting } from '../../base/runs.ts';
import {
  type DeviceInfo,
  firmwareFlash,
  getDeviceInfo,
  isBleTransportActive,
} from '../../devices/watch/connector.ts';
import { isInBootloader } from '../../devices/watch/models.ts';
import { otherWatchError } from '../../devices/watch/shownWatch.ts';
import { onOpenLink, withWatch } from '../../devices/watch/watchJobs.ts';
import { heldOpen } from '../../phone/dialogs.ts';
import { type FirmwareTarget, firmwareTarget } from './firmwareTarget.ts';

interface FlashSteps {
  onWaiting?: OnWaiting;
  /** Called just before the transfer. From then on, the watch may be left without firmware. */
  onBegin?(): void;
}

/**
 * Writes an image to the watch that it was looked up for, and to no other. If `commit` is false, it isn't installed.
 */
export const flashWatch = (
  imagePath: string,
  commit: boolean,
  checked: FirmwareTarget,
  { onWaiting, onBegin }: FlashSteps = {},
): Promise<void> =>
  withWatch(async () => {
    if (isBleTransportActive()) {
      throw new Error(
        either(
          'Firmware can only be installed by cable. Plug in the watch and end its Bluetooth connection.',
          'Le firmware ne s’installe que par câble. Branchez la montre et coupez sa connexion Bluetooth.',
        ),
      );
    }
    await onOpenLink(async (connection) => {
      const watch = await getDeviceInfo();
      if (!(await isMeant(watch, checked, connection?.productId ?? 0))) throw otherWatchError(watch);
      onBegin?.();
      await heldOpen(() => firmwareFlash(imagePath, commit, true));
    });
  }, onWaiting);

async function isMeant(watch: DeviceInfo, checked: FirmwareTarget, cableId: number): Promise<boolean> {
  const { serial, model, hwVersion } = await firmwareTarget(watch, cableId);
  if (!isInBootloader(watch) && serial && checked.serial) return serial === checked.serial;
  // In the bootloader, the hardware version isn't always reported.
  const isSameHardware = hwVersion === checked.hwVersion || (isInBootloader(watch) && !hwVersion);
  return model === checked.model && isSameHardware;
}
