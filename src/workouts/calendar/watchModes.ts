import { shared } from '../../base/runs.ts';
import type { Store } from '../../base/store.ts';
import type { DeviceInfo } from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { readWearer } from '../../watchconfig/settings/watchSettings.ts';
import { readCustomModes } from '../../watchconfig/sportModes/readModes.ts';
import type { CalendarState } from './calendarState.ts';
import type { SportMode } from './sportModes.ts';

/** Reads the sport modes of the connected watch, in which workouts run. */
export function createWatchModes(
  { get, set }: Store<CalendarState>,
  onRead: (modes: readonly SportMode[]) => void,
) {
  /** The serial number of the watch whose sport modes are known. */
  let modesOf: string | undefined;
  /** Why the modes aren't known. */
  let unread: unknown = null;

  /** When reading fails, no modes are offered. */
  const readModes = shared(async () => {
    set({ isReadingModes: true });
    unread = null;
    const reading = linkedJob(async () => {
      // Heart rates are compiled for the maximum that the watch has for its wearer.
      await readWearer();
      return readCustomModes();
    });
    const held = await reading.catch((error) => {
      unread = error;
      return null;
    });
    const modes = held?.modes.map(({ settings: { name, activityId } }) => ({ name, activityId })) ?? [];
    modesOf = held?.serial;
    set({ isReadingModes: false, modes });
    onRead(modes);
  });

  return {
    readModes,
    /** Call this when a watch was connected or disconnected. */
    hearWatch(watch: DeviceInfo | null): void {
      if (watch && watch.serial !== modesOf) void readModes();
    },
    /** For work that needs the modes. Waits until they have been read, or reads them. Rejects when that fails. */
    async knownModes(): Promise<readonly SportMode[]> {
      if (get().isReadingModes) await readModes();
      if (!get().modes.length) await readModes();
      if (unread) throw unread;
      return get().modes;
    },
  };
}
