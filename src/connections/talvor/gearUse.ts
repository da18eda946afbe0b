/*
 * Defines two collections that the general `pull` and `push` use: the credits of gear for
 * activities, and the gear chosen for each sport. Received records are compared with what is
 * stored here, and an entry is written only if it is newer. The same outing may have different ids
 * on two phones, so credits are matched by outing before they are compared. Neither collection
 * reports deletions: a removed credit and an emptied default travel as ordinary records.
 */
import { addTo } from '../../base/lists.ts';
import {
  crediting,
  type GearCredit,
  getGearCredits,
  SAID_BY_LOG,
  type StoredCredit,
} from '../../library/gear/activityGear.ts';
import { creditedOutings } from '../../library/gear/creditedOutings.ts';
import { getAssignments, setAssignments } from '../../library/gear/gearStore.ts';
import { getAllRecordings } from '../../library/store/activityStore.ts';
import { FILL_SAID_AT } from '../../library/store/schema.ts';
import { type Answer, firstText, numberOr0, records } from '../../phone/answers.ts';
import type { Database, SqlStatement } from '../../phone/database.ts';
import { preference, wholeNumber } from '../../phone/preferences.ts';
import type { Collection } from './gearCollection.ts';

/** Exchanges which gear was used for which activity, and the default gear of each sport. */

export const gearUse: Collection = {
  name: 'gear_use',
  lastPull: preference('talvor.sync.gearUseLastPull', wholeNumber, 0),

  async receive(db, incoming) {
    if (!incoming.length) return 0;
    let written = 0;
    const rows = await getAllRecordings();
    const [byId, outings] = [new Map(rows.map((row) => [row.id, row])), creditedOutings(rows)];
    /** Gear is credited with the recording that is in the list. */
    const activityOf = (credit: GearCredit) => {
      // The credit is matched with a recording of the same outing. If that one lies beside
      // another, the other is taken. Undefined if no recording here matches.
      const row = byId.get(outings.idOf(credit) ?? '');
      return byId.get(row?.beside ?? '') ?? row;
    };
    const creditsHere = await readCredits();
    for (const record of incoming) {
      const gearId = firstText(record.uid);
      const [gear] = await db.run('SELECT id FROM gear WHERE id = ? AND deleted = 0', [gearId]);
      // Credits for gear that is unknown or deleted here are skipped, so the gear itself has to be
      // received first.
      if (!gear) continue;
      // Activities that were deleted since still count, but only once.
      const here = creditsHere.get(gearId) ?? [];
      const credited = creditedOutings(here);
      const known = new Map(here.map((credit) => [credit.id, credit]));
      const credits = records(record.activities).flatMap((credit) => {
        const reported = readCredit(credit);
        const activity = activityOf(reported);
        // An id already credited to this gear comes first, then that of our recording, then the
        // reported one. If the other phone says `b7`, our recording is `a3` and the credit here is
        // under `a1`, then `a1` is used, and the ride isn't counted twice.
        const id = credited.idOf(activity ?? reported) ?? activity?.id ?? reported.id;
        // Added at once, so that a second entry for the same outing in this record gets the same
        // id.
        credited.add({ ...reported, id });
        const before = known.get(id);
        if (before && !isNewerCredit(reported, before)) return [];
        const in_log = reported.in_log ?? before?.in_log;
        // The order matters: what our recording tells replaces the reported values, and the id
        // found above replaces the recording's own.
        return crediting({ ...reported, in_log, ...activity, id, gear_id: gearId });
      });
      // A record without a time for its totals leaves ours as they are.
      const total = typeof record.total_at === 'number' ? [storingTotals(gearId, record)] : [];
      await db.all([...total, ...credits]);
      // New totals alone don't count as something new.
      if (credits.length) written++;
    }
    await db.run(FILL_SAID_AT);
    return written;
  },

  async all(db) {
    const gear = await db.run('SELECT id, distance_m, time_s, total_at FROM gear WHERE deleted = 0');
    const credits = await readCredits();
    // Credits are looked up by the gear found above, so those of deleted gear aren't sent.
    // `duration_s` goes out as `time_s`, which `readCredit` turns back.
    const records = gear.map((one) => ({
      ...one,
      uid: String(one.id),
      activities: (credits.get(String(one.id)) ?? []).map(({ duration_s, ...credit }) => ({
        ...credit,
        time_s: duration_s,
      })),
    }));
    return { records, deleted: [] };
  },
};

/**
 * Whether the other phone's entry replaces ours. A person's latest choice comes first, because a phone may credit an
 * activity to the default gear long after a person has chosen other gear for it.
 */
function isNewerCredit(reported: SharedCredit, here: SharedCredit): boolean {
  // Entries without a choice, or with one no later than `SAID_BY_LOG`, all count as equal here,
  // which leaves the decision to `assigned_at`.
  const chosenAt = ({ said_at }: SharedCredit) => Math.max(SAID_BY_LOG, said_at ?? 0);
  // Choices made at 500 and 300 differ by 200, so the reported one wins whatever its
  // `assigned_at`. Only a difference of 0 lets `assigned_at` decide. If that is equal too, ours
  // stays, so a credit that comes back unchanged isn't written again.
  return (chosenAt(reported) - chosenAt(here) || reported.assigned_at - here.assigned_at) > 0;
}

type SharedCredit = Omit<StoredCredit, 'gear_id'>;

/** By the gear's id. */
async function readCredits(): Promise<Map<string, SharedCredit[]>> {
  const credits = new Map<string, SharedCredit[]>();
  for (const { gear_id, ...credit } of await getGearCredits()) addTo(credits, gear_id, credit);
  return credits;
}

/** Stores the gear's totals at a certain time, unless ours are as new or newer. */
const storingTotals = (gearId: string, record: Answer): SqlStatement => ({
  sql: `UPDATE gear SET distance_m = ?, time_s = ?, total_at = ?
    WHERE id = ? AND (total_at IS NULL OR total_at < ?)`,
  values: [
    numberOr0(record.distance_m),
    numberOr0(record.time_s),
    numberOr0(record.total_at),
    gearId,
    numberOr0(record.total_at),
  ],
});

function readCredit(credit: Answer): SharedCredit {
  const [assigned_at, removed] = [numberOr0(credit.assigned_at), numberOr0(credit.removed)];
  // Keeps a missing value apart from 0, so that `receive` can fall back on our own `in_log`.
  const numberOrNull = (value: unknown) => (typeof value === 'number' ? value : null);
  // A removal without `said_at` counts as said when it was assigned: `removed` 1 and `assigned_at`
  // 700 give 700. Other credits without it get null.
  return {
    id: firstText(credit.id),
    date: firstText(credit.date),
    start_ms: numberOr0(credit.start_ms),
    end_ms: numberOr0(credit.end_ms),
    distance_m: numberOr0(credit.distance_m),
    duration_s: numberOr0(credit.time_s),
    assigned_at,
    removed,
    said_at: numberOrNull(credit.said_at) ?? (removed ? assigned_at : null),
    in_log: numberOrNull(credit.in_log),
  };
}

export const gearDefaults: Collection = {
  name: 'gear_default',
  lastPull: preference('talvor.sync.gearDefaultLastPull', wholeNumber, 0),

  async receive(db, incoming) {
    const [chosen, edits] = [await getAssignments(), await editTimes(db)];
    let written = 0;
    for (const record of incoming) {
      const sport = firstText(record.uid);
      // A sport with gear but no noted time counts as 0, and an unknown one as -1. A record with
      // time 0 thus fills an unknown sport, but never replaces gear that is set here.
      const editedHere = edits.get(sport) ?? (chosen.has(sport) ? 0 : -1);
      if (!sport || !Array.isArray(record.gear) || numberOr0(record.updated_at) <= editedHere) continue;
      // The sender's time is passed along, so the choice doesn't seem to be made now. An empty
      // list is valid and clears the sport's gear.
      await setAssignments(sport, record.gear.map(String), numberOr0(record.updated_at));
      written++;
    }
    return written;
  },

  async all(db) {
    const [chosen, edits] = [await getAssignments(), await editTimes(db)];
    // Sports that have just an edit time are included. Their gear was cleared, and other phones
    // learn this from the empty list.
    const records = [...new Set([...chosen.keys(), ...edits.keys()])].map((sport) => ({
      uid: sport,
      id: sport,
      gear: chosen.get(sport) ?? [],
      updated_at: edits.get(sport) ?? 0,
    }));
    return { records, deleted: [] };
  },
};

async function editTimes(db: Database): Promise<Map<string, number>> {
  const rows = await db.run<{ activity_type: string; edited_at: number }>(
    'SELECT * FROM gear_assignment_edit',
  );
  return new Map(rows.map(({ activity_type, edited_at }) => [activity_type, edited_at]));
}
