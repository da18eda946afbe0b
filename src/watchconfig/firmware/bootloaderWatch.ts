import type { DeviceInfo } from '../../devices/watch/connector.ts';
import { BOOTLOADER_MODEL, modelByCableId } from '../../devices/watch/models.ts';
import { isRecord } from '../../phone/answers.ts';
import { listOf, preference } from '../../phone/preferences.ts';

/**
 * In its bootloader a watch tells neither its model nor, at times, its hardware. Some are known by the id that they have
 * on the cable; the others by what they told before this phone sent them there.
 */
export interface FirmwareTarget {
  serial: string;
  /** The codename; "" when it can't be told. */
  model: string;
  hwVersion: string;
}

const isTarget = (value: unknown): value is FirmwareTarget =>
  isRecord(value) &&
  [value.serial, value.model, value.hwVersion].every((text) => typeof text === 'string' && text !== '');

/** The last one first. */
const unfinished = preference('ambit.unfinishedFlashes.v1', listOf(isTarget), []);
const MOST = 5;

const without = (serial: string) => (all: FirmwareTarget[]) => all.filter((one) => one.serial !== serial);

/** Before a watch is sent into its bootloader. Rejects when the phone can't remember it. */
export const beginFlash = (target: FirmwareTarget): Promise<unknown> =>
  unfinished.change((all) => [target, ...without(target.serial)(all)].slice(0, MOST));

/** It runs a program again. */
export const endFlash = ({ serial }: FirmwareTarget): Promise<unknown> =>
  unfinished.change(without(serial)).catch(() => {});

export const isInBootloader = ({ model }: DeviceInfo): boolean => model === BOOTLOADER_MODEL;

/** Who the watch is, in its bootloader too. */
export async function firmwareTarget(watch: DeviceInfo, cableId: number): Promise<FirmwareTarget> {
  const { serial = '', hwVersion = '' } = watch;
  if (!isInBootloader(watch)) return { serial, model: watch.model ?? '', hwVersion };
  const named = modelByCableId(cableId);
  const before = (await unfinished.get()).find(
    (one) => (!serial || serial === one.serial) && (!named || named === one.model),
  );
  return { serial, model: named ?? before?.model ?? '', hwVersion: hwVersion || (before?.hwVersion ?? '') };
}
