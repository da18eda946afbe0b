import { shared } from '../../base/runs.ts';
import type { Store } from '../../base/store.ts';
import type { DeviceInfo } from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { readWearer } from '../../watchconfig/settings/watchSettings.ts';
import { readCustomModes } from '../../watchconfig/sportModes/readModes.ts';
import type { CalendarState } from './calendarState.ts';
import type { SportMode } from './sportModes.ts';

/** The sport modes of the watch on the cable, in which workouts run. */
export function createWatchModes(
  { get, set }: Store<CalendarState>,
  onRead: (modes: readonly SportMode[]) => void,
) {
  /** The serial number of the watch whose sport modes are known. */
  let modesOf: string | undefined;
  /** Why they aren't. */
  let unread: unknown = null;

  /** What can't be read offers no modes. */
  const readModes = shared(async () => {
    set({ isReadingModes: true });
    unread = null;
    const reading = linkedJob(async () => {
      // Heart rates are compiled for what the watch takes for its wearer's.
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
    /** A watch came or went. */
    hearWatch(watch: DeviceInfo | null): void {
      if (watch && watch.serial !== modesOf) void readModes();
    },
    /** For what can't do without them: waits until they are read, or reads them. Rejects when that fails. */
    async knownModes(): Promise<readonly SportMode[]> {
      if (get().isReadingModes) await readModes();
      if (!get().modes.length) await readModes();
      if (unread) throw unread;
      return get().modes;
    },
  };
}
