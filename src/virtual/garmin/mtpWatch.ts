/*
 * Simulates a watch that keeps short logs and turns one into a FIT file at the moment it is
 * copied. One array of logs feeds the listing, the copying, the file count and the kept state, and
 * a recording is appended to it. Listing comes first in use, since it hands out the handles that
 * copying expects.
 */
import { DAY_MS } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import type { GarminMtpModule } from '../../phone/modules/garminMtp.ts';
import { CodedError } from '../../phone/nativeModules.ts';
import { phone } from '../../phone/phone.ts';
import { createCable } from '../cable.ts';
import { createCallRunner } from '../callControl.ts';
import type { SportKind } from '../generator/activities.ts';
import { toFit } from '../generator/encodeFit.ts';
import { activityOf, newLog, type WatchLog } from '../watch/watchLogs.ts';

interface MtpWatchOptions {
  onChange?: () => void;
  kept?: WatchLog[] | null;
}

const maker = { manufacturer: 1, product: 3290, serial: 3312907744 };
/** Two of these are indoors, and therefore have no track. */
const usualSports: readonly SportKind[] = ['ride', 'run', 'poolSwim', 'run', 'trailRun', 'indoorRide'];

/** A watch whose activity files are copied to the phone. */
export function createMtpWatch({ onChange = () => {}, kept }: MtpWatchOptions = {}) {
  const control = createCallRunner();
  const nowMs = phone().clock.now();
  // Without kept logs, six are spread four days apart, from 24 days before now to 4 days before.
  // An empty kept array counts as kept and stays empty.
  const logs =
    kept ??
    usualSports.map((sport, i) => newLog(sport, 700 + i, nowMs - (usualSports.length - i) * 4 * DAY_MS));
  const cable = createCable(
    control,
    'MTP_NOT_FOUND',
    either('No Garmin watch is attached', 'Aucune montre Garmin n’est branchée'),
  );

  const module: GarminMtpModule = {
    // Handles are given before the order is reversed, so they stay tied to positions in `logs`:
    // with six logs and a limit of 2, the result is handles 6 and 5, the newest first.
    list: (limit) =>
      cable.call('list', [limit], () =>
        logs
          .map((log, i) => ({ handle: i + 1, name: fileName(log) }))
          .reverse()
          .slice(0, limit),
      ),
    copy: (handle, name) =>
      cable.call('copy', [handle, name], async () => {
        // Undoes the +1 from `list`. Handle 0 or one past the end finds no log and ends in
        // MTP_NO_FILE.
        const log = logs[handle - 1];
        if (!log)
          throw new CodedError(
            'MTP_NO_FILE',
            either(`The watch has no file ${name}`, `La montre n’a pas de fichier ${name}`),
          );
        const { files } = phone();
        const path = `${files.caches}/${name.split('/').at(-1)}`;
        await files.writeBytes(path, toFit(activityOf(log), maker));
        return path;
      }),
    close: () => control.run('close', [], () => {}),
  };
  return {
    control,
    module,
    plugIn: cable.plugIn,
    unplug: cable.unplug,
    isPlugged: cable.isPlugged,
    fileCount: () => logs.length,
    record(sport: SportKind) {
      // Must append in place: earlier handles are positions, and `state` is this same array.
      logs.push(newLog(sport, 700 + logs.length, phone().clock.now(), logs));
      onChange();
    },
    /** Everything that survives a restart. */
    state: logs,
  };
}

/**
 * The time is in UTC, such as 2026-09-01-07-05-07.fit, with no colons in the name.
 */
const fileName = ({ startMs }: WatchLog) =>
  `${new Date(startMs).toISOString().slice(0, 19).replace(/[T:]/g, '-')}.fit`;
