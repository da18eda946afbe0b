import type { DeviceInfo } from '../../devices/watch/connector.ts';
import { isInBootloader, modelByCableId } from '../../devices/watch/models.ts';
import { rememberWatch, type SeenWatch, seenWatches } from '../../devices/watch/seenWatches.ts';

/** The watch that is to get firmware; "" for what of it can't be told. */
export type FirmwareTarget = SeenWatch;

/**
 * Who the watch is. In its bootloader it tells neither its model nor, at times, its hardware: some are known by the id
 * that they have on the cable, the others by what they told before.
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
  // Without its serial number it may be any of them: that is no answer unless all are alike.
  const known = before.every(({ model }) => model === one?.model) ? one : undefined;
  return { serial, model: named ?? known?.model ?? '', hwVersion: hwVersion || (known?.hwVersion ?? '') };
}
