import { isRecord } from '../../phone/answers.ts';
import type { DeviceInfo } from '../../phone/modules/ambitUsb.ts';
import { listOf, preference } from '../../phone/preferences.ts';
import { BOOTLOADER_MODEL } from './models.ts';

/** The identity that a watch reported while it ran normally. In its bootloader it may not report one. */
export type SeenWatch = Pick<DeviceInfo, 'serial' | 'model' | 'hwVersion'>;

const isSeenWatch = (value: unknown): value is SeenWatch =>
  isRecord(value) &&
  [value.serial, value.model, value.hwVersion].every((text) => typeof text === 'string' && text !== '');

const stored = preference('ambit.seenWatches.v1', listOf(isSeenWatch), []);
const MOST = 20;

/** The most recent one comes first. */
export const seenWatches = stored.get;

/** Never fails. */
export async function rememberWatch({ serial, model, hwVersion }: DeviceInfo): Promise<void> {
  const watch = { serial, model, hwVersion };
  if (!isSeenWatch(watch) || model === BOOTLOADER_MODEL) return;
  const isKnown = (one?: SeenWatch) => one?.serial === serial && one.hwVersion === hwVersion;
  await stored
    .change((all) =>
      isKnown(all[0]) ? all : [watch, ...all.filter((one) => one.serial !== serial)].slice(0, MOST),
    )
    .catch(() => {});
}
