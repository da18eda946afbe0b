import { either } from '../../base/language.ts';
import { type DeviceInfo, getDeviceInfo } from './connector.ts';

/**
 * Inside a watch job that writes: the watch that is linked. Another one than that on show may hang on the cable by now;
 * the change isn't for it. The serial number "" fits any.
 */
export async function expectShownWatch(serial: string): Promise<DeviceInfo> {
  const watch = await getDeviceInfo();
  if (!serial || serial === watch.serial) return watch;
  throw anotherWatch(watch);
}

/** A screen that hears of it reads what this one holds. */
export const anotherWatch = ({ name }: DeviceInfo): Error =>
  new Error(
    either(
      `Another watch is connected now (${name}). Nothing was written; the list now shows what it holds.`,
      `Une autre montre est maintenant connectée (${name}). Rien n’a été écrit ; la liste montre désormais son contenu.`,
    ),
  );
