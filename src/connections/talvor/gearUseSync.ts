import { addTo } from '../../base/lists.ts';
import {
  asCredit,
  type GearCredit,
  getGearCredits,
  type StoredCredit,
} from '../../library/gear/activityGear.ts';
import { getAssignments, setAssignments } from '../../library/gear/gearStore.ts';
import { wornOutings } from '../../library/gear/wornOutings.ts';
import { getAllRecordings } from '../../library/store/activityStore.ts';
import { type Answer, firstText, numberOr0, records } from '../../phone/answers.ts';
import type { Database, SqlStatement } from '../../phone/database.ts';
import { type Preference, preference, wholeNumber } from '../../phone/preferences.ts';
import { pushRecords } from './pushRecords.ts';
import { pullChanges } from './talvorAccount.ts';
import type { TalvorSyncCfg } from './talvorServer.ts';

/** By which activities gear is worn, and which one a sport wears by default. */

interface Collection {
  name: string;
  lastPull: Preference<number>;
  take(db: Database, incoming: readonly Answer[]): Promise<void>;
  all(db: Database): Promise<readonly ({ uid: string } & Record<string, unknown>)[]>;
}

export const gearUse: Collection = {
  name: 'gear_use',
  lastPull: preference('talvor.sync.gearUseLastPull', wholeNumber, 0),

  async take(db, incoming) {
    if (!incoming.length) return;
    const rows = (await getAllRecordings()).map((row) => ({ ...row, time_s: row.duration_s }));
    const [byId, outings] = [new Map(rows.map((row) => [row.id, row])), wornOutings(rows)];
    /** Gear wears the recording in the list. */
    const wearerOf = (credit: GearCredit) => {
      const row = byId.get(outings.idOf(credit) ?? '');
      return byId.get(row?.beside ?? '') ?? row;
    };
    const creditsHere = await readCredits();
    for (const record of incoming) {
      const gearId = firstText(record.uid);
      const [gear] = await db.run('SELECT id FROM gear WHERE id = ? AND deleted = 0', [gearId]);
      if (!gear) continue;
      // Also what has been deleted since still counts, and only once.
      const here = creditsHere.get(gearId) ?? [];
      const credited = wornOutings(here);
      const known = new Map(here.map((credit) => [credit.id, credit]));
      const credits = records(record.activities).flatMap((credit) => {
        const told = readCredit(credit);
        const wearer = wearerOf(told);
        const id = credited.idOf(wearer ?? told) ?? wearer?.id ?? told.id;
        credited.add({ ...told, id });
        const figures = wearer ? asCredit(wearer) : {};
        return isLaterWord(credit, known.get(id)) ? crediting(gearId, id, { ...credit, ...figures }) : [];
      });
      await db.all([...(typeof record.total_at === 'number' ? [totalling(gearId, record)] : []), ...credits]);
    }
  },

  async all(db) {
    const gear = await db.run('SELECT id, distance_m, time_s, total_at FROM gear WHERE deleted = 0');
    const credits = await readCredits();
    return gear.map((one) => ({
      ...one,
      uid: String(one.id),
      activities: credits.get(String(one.id)) ?? [],
    }));
  },
};

/** A phone may hear of an activity, and give it to the default gear, long after a person has chosen other gear for it. */
function isLaterWord(told: Answer, here?: Pick<StoredCredit, 'told_by' | 'assigned_at'>): boolean {
  const isPersonal = [told, here].map((one) => one?.told_by === 'person');
  if (told.told_by && here?.told_by && isPersonal[0] !== isPersonal[1]) return isPersonal[0]!;
  return numberOr0(told.assigned_at) > (here?.assigned_at ?? -1);
}

/** By the gear's id. */
async function readCredits(): Promise<Map<string, Omit<StoredCredit, 'gear_id'>[]>> {
  const credits = new Map<string, Omit<StoredCredit, 'gear_id'>[]>();
  for (const { gear_id, ...credit } of await getGearCredits()) addTo(credits, gear_id, credit);
  return credits;
}

/** The later word on what the gear had done by a certain time. */
const totalling = (gearId: string, record: Answer): SqlStatement => ({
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

/** An activity that was credited, or no longer is, or came whole after it had been cut: the later change holds. */
const crediting = (gearId: string, activityId: string, credit: Answer): SqlStatement => ({
  sql: `INSERT INTO activity_gear_multi
      (activity_id, gear_id, distance_m, time_s, activity_date, assigned_at, removed, told_by,
        in_log)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
    ON CONFLICT (activity_id, gear_id) DO UPDATE SET assigned_at = excluded.assigned_at, removed = excluded.removed,
      told_by = excluded.told_by, in_log = coalesce(excluded.in_log, in_log),
      distance_m = coalesce(nullif(excluded.distance_m, 0), distance_m),
      time_s = coalesce(nullif(excluded.time_s, 0), time_s)`,
  values: [
    activityId,
    gearId,
    numberOr0(credit.distance_m),
    numberOr0(credit.time_s),
    firstText(credit.date),
    numberOr0(credit.assigned_at),
    numberOr0(credit.removed),
    // An older version of the app takes off only what a person does.
    firstText(credit.told_by) || (numberOr0(credit.removed) ? 'person' : null),
    typeof credit.in_log === 'number' ? credit.in_log : null,
  ],
});

const readCredit = (credit: Answer): GearCredit => ({
  id: firstText(credit.id),
  date: firstText(credit.date),
  start_ms: numberOr0(credit.start_ms),
  end_ms: numberOr0(credit.end_ms),
  distance_m: numberOr0(credit.distance_m),
  time_s: numberOr0(credit.time_s),
});

export const gearDefaults: Collection = {
  name: 'gear_default',
  lastPull: preference('talvor.sync.gearDefaultLastPull', wholeNumber, 0),

  async take(db, incoming) {
    const [chosen, edits] = [await getAssignments(), await editTimes(db)];
    for (const record of incoming) {
      const sport = firstText(record.uid);
      const editedHere = edits.get(sport) ?? (chosen.has(sport) ? 0 : -1);
      if (!sport || !Array.isArray(record.gear) || numberOr0(record.updated_at) <= editedHere) continue;
      await setAssignments(sport, record.gear.map(String), numberOr0(record.updated_at));
    }
  },

  async all(db) {
    const [chosen, edits] = [await getAssignments(), await editTimes(db)];
    return [...new Set([...chosen.keys(), ...edits.keys()])].map((sport) => ({
      uid: sport,
      id: sport,
      gear: chosen.get(sport) ?? [],
      updated_at: edits.get(sport) ?? 0,
    }));
  },
};

async function editTimes(db: Database): Promise<Map<string, number>> {
  const rows = await db.run<{ activity_type: string; edited_at: number }>(
    'SELECT * FROM gear_assignment_edit',
  );
  return new Map(rows.map(({ activity_type, edited_at }) => [activity_type, edited_at]));
}

/** A server that doesn't take these leaves the gear's bare totals. */
export async function exchangeGearUse(db: Database, config: TalvorSyncCfg): Promise<void> {
  for (const { name, lastPull, take, all } of [gearUse, gearDefaults]) {
    const answer = await pullChanges(config, name, await lastPull.get());
    if (!answer) continue;
    await take(db, records(answer.records));
    const serverNow = numberOr0(answer.now);
    if (serverNow) await lastPull.set(serverNow);
    await pushRecords(config, name, await all(db), []);
  }
}
