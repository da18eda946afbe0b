import { leastBy } from '../../base/lists.ts';
import {
  isSimultaneous,
  lengthOf,
  type Recording,
  recordingOf,
  sharedMs,
  timeOfAll,
} from '../outings/recording.ts';
import { recordingsByDay } from '../outings/recordingsByDay.ts';
import type { GearCredit } from './activityGear.ts';

/**
 * Finds the outing that gear is already credited with, even if another device or phone has it under another id. Gear
 * can't be used twice at once.
 */
export function creditedOutings(credits: readonly GearCredit[]) {
  const ids = new Set<string>();
  const recordings = recordingsByDay<Recording & { id: string }>();
  const add = (credit: GearCredit) => {
    ids.add(credit.id);
    recordings.add({ ...timesOf(credit), id: credit.id });
  };
  credits.forEach(add);
  return {
    add,
    idOf(credit: GearCredit): string | undefined {
      if (ids.has(credit.id)) return credit.id;
      const times = timesOf(credit);
      const overlapping = [...recordings.near(times)].filter((other) => isSimultaneous(times, other));
      // A run may lie within an hour at the gym.
      return leastBy(overlapping, (other) => lengthOf(timeOfAll([times, other])) - sharedMs(times, other))
        ?.id;
    },
  };
}

const timesOf = ({ start_ms, ...credit }: GearCredit): Recording =>
  recordingOf({ ...credit, start_ms: start_ms ?? undefined, activity_type: '' });
