import { addTo } from '../../base/lists.ts';
import {
  isSameLength,
  type Recording,
  recordingDays,
  recordingOf,
  startTogether,
  tookAsLong,
} from '../../library/import/recordings.ts';
import type { ActivityRow } from '../../library/store/activityStore.ts';
import { hasZone } from '../../library/store/activityUid.ts';

/** An activity by its time, without its row: that may be replaced. */
interface Entry extends Recording {
  id: string;
  /** Whether its date tells an instant, as a watch does. */
  hasZone: boolean;
  /** Whether its start is known whatever zone the phone is in. */
  isExact: boolean;
}

function entryOf(row: ActivityRow): Entry {
  const isInstant = hasZone(row.date);
  // Another phone tells only the time on the wall, which was stored by the zone that this one was in.
  const isExact = isInstant || row.id.startsWith('icu:');
  const start_ms = isExact ? row.start_ms : undefined;
  return { ...recordingOf({ ...row, start_ms }), id: row.id, hasZone: isInstant, isExact };
}

const HOUR_MS = 3_600_000;
/** Time zones lie whole quarters of an hour apart. */
const ZONE_STEP_MS = HOUR_MS / 4;
/** A training log may tell the start some seconds away from the watch. */
const APART_MS = 10_000;
const SLOTS = ZONE_STEP_MS / APART_MS;

/** By the seconds since the last quarter of an hour, which are the same in all zones. */
const slotOf = ({ startMs }: Entry): number => Math.floor((startMs % ZONE_STEP_MS) / APART_MS);

/** Whether they would have begun together if the phone were in the zone where the activity was recorded. */
function isSameElsewhere(one: Entry, other: Entry): boolean {
  if (one.isExact && other.isExact) return false;
  const [wall, exact] = one.isExact ? [other, one] : [one, other];
  const offsetMs = Date.parse(`${wall.date}Z`) - exact.startMs;
  const apartMs = Math.abs(offsetMs - Math.round(offsetMs / ZONE_STEP_MS) * ZONE_STEP_MS);
  const isZone = offsetMs > -12 * HOUR_MS - APART_MS && offsetMs < 14 * HOUR_MS + APART_MS;
  return isZone && apartMs <= APART_MS && isSameLength(one, other) && tookAsLong(one, other);
}

/** What a watch tells as an instant and a training log by local time has two uids and yet is one activity. */
export function twinFinder(rows: readonly ActivityRow[]) {
  const days = recordingDays<Entry>([]);
  const slots = new Map<number, Entry[]>();
  const add = (row: ActivityRow) => {
    const entry = entryOf(row);
    days.add(entry);
    addTo(slots, slotOf(entry), entry);
  };
  rows.forEach(add);
  return {
    add,
    /** The id of the row's twin. */
    find(row: ActivityRow): string | undefined {
      const entry = entryOf(row);
      const isToldOtherwise = (other: Entry) => other.hasZone !== entry.hasZone;
      const near = [SLOTS - 1, 0, 1].flatMap((step) => slots.get((slotOf(entry) + step) % SLOTS) ?? []);
      const twin =
        days.onDayOf(entry).find((other) => isToldOtherwise(other) && startTogether(entry, other)) ??
        near.find((other) => isToldOtherwise(other) && isSameElsewhere(entry, other));
      return twin?.id;
    },
  };
}
