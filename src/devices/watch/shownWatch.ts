import { either } from '../../base/language.ts';
import { type DeviceInfo, getDeviceInfo } from './connector.ts';
import { linkedWatch } from './linkedWatch.ts';

/**
 * A change is meant for the watch that was shown when its button was pressed, or when the question before it was asked.
 * By the time of the answer, or when the job's turn comes, another watch may be connected. So code that writes first
 * takes `shownWatch()`, carries it along (`askBefore`), and begins the job with `expectShownWatch`.
 */

/**
 * The serial number of the linked watch, or "" without one. A screen that shows what a watch holds uses the serial
 * number of the watch that it read.
 */
export const shownWatch = (): string => linkedWatch().get().watch?.serial ?? '';

/** Inside a job: returns the linked watch if it is the one that was shown, and throws otherwise. "" fits any watch. */
export async function expectShownWatch(serial: string): Promise<DeviceInfo> {
  const watch = await getDeviceInfo();
  if (!serial || serial === watch.serial) return watch;
  throw otherWatchError(watch);
}

export const otherWatchError = (watch: DeviceInfo): Error =>
  new Error(`${otherWatchText(watch)} ${either('Nothing was written to it.', 'Rien n’y a été écrit.')}`);

export const otherWatchText = ({ name }: DeviceInfo): string =>
  either(`Another watch is connected now (${name}).`, `Une autre montre est maintenant connectée (${name}).`);
