import { either } from '../../base/language.ts';
import { type DeviceInfo, getDeviceInfo } from './connector.ts';
import { linkedWatch } from './linkedWatch.ts';

/**
 * A change is meant for the watch that was on show when its button was pressed, or when the question before it was asked.
 * By the time of the answer, or of the job's turn, another one may hang on the cable. So whoever writes takes
 * `shownWatch()` first, carries it along (`askBefore`), and begins the job with `expectShownWatch`.
 */

/** Its serial number; "" while none is linked. A screen that shows what a watch holds goes by where it read that. */
export const shownWatch = (): string => linkedWatch().get().watch?.serial ?? '';

/** Inside a job: the watch that is linked, if it is the one that was on show. "" fits any. */
export async function expectShownWatch(serial: string): Promise<DeviceInfo> {
  const watch = await getDeviceInfo();
  if (!serial || serial === watch.serial) return watch;
  throw anotherWatch(watch);
}

export const anotherWatch = (watch: DeviceInfo): Error =>
  new Error(`${connectedNow(watch)} ${either('Nothing was written to it.', 'Rien n’y a été écrit.')}`);

export const connectedNow = ({ name }: DeviceInfo): string =>
  either(`Another watch is connected now (${name}).`, `Une autre montre est maintenant connectée (${name}).`);
