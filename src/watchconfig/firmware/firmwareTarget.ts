import type { DeviceInfo } from '../../devices/watch/connector.ts';
import { isInBootloader, modelByCableId } from '../../devices/watch/models.ts';
import { rememberWatch, type SeenWatch, seenWatches } from '../../devices/watch/seenWatches.ts';

/** The watch that will get the firmware. What isn't known about it is "". */
export type FirmwareTarget = SeenWatch;

/**
 * Identifies the watch. In its bootloader, it reports neither its model nor, sometimes, its hardware. Some models are
 * recognised by their USB product id, the others by what they reported before.
 */
export async function firmwareTarget(watch: DeviceInfo, cableId: number): Promise<FirmwareTarget> {
  const { serial = '', model = '', hwVersion = '' } = watch;
  if (!isInBootloader(watch)) {
    await rememberWatch(watch);
    return { serial, model, hwVersion };
  }
  const named = modelByCableId(cableId);
  const before = (await seenWatches()).filter(
    (one) => (!serial || one.serial === serial) && (!named || one.model === named),
  );
  const [one] = before;
  // Without its serial number, it may be any of these watches, so their model counts only if all have the same one.
  const known = before.every(({ model }) => model === one?.model) ? one : undefined;
  return { serial, model: named ?? known?.model ?? '', hwVersion: hwVersion || (known?.hwVersion ?? '') };
}
