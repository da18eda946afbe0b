import { DAY_MS, utcDay } from '../../base/calendarDays.ts';
import { addTo } from '../../base/lists.ts';
import { type Answer, asRecord, firstText } from '../../phone/answers.ts';
import type { SqlRow, SqlStatement } from '../../phone/database.ts';
import { perPhone } from '../../phone/phone.ts';
import { activitiesPath, intervalsRecords } from '../../services/intervalsClient.ts';
import { type ActivityRow, getAllRecordings } from '../store/activityStore.ts';
import { run, runTogether } from '../store/libraryDatabase.ts';
import { loggedActivity } from '../store/loggedActivity.ts';
import {
  crediting,
  getGearCredits,
  IS_WORN,
  SAID_BY_DEFAULT,
  SAID_BY_LOG,
  type StoredCredit,
} from './activityGear.ts';
import { listGear } from './gearClient.ts';
import { partsOf } from './gearParts.ts';
import { withTwins } from './gearPlan.ts';
import { type Gear, getAllGear } from './gearStore.ts';
import { madeAt } from './gearUsage.ts';
import type { RemoteGear } from './remoteGear.ts';
import { wornOutings } from './wornOutings.ts';

/**
 * The training log names gear for its activities, and its total of a gear counts those that it has with it. Each credit
 * here notes whether the log counts it too: what it lacks comes on top of its total, and what it counts although a person
 * gave it to other gear goes off.
 */

/** When the log's activities were last read, and since which day. */
const lastLook = perPhone(() => ({ at: 0, firstDay: '' }));

/** Whoever has read the log's activities since a day tells them here, once the library has them. */
export async function noteRidesInLog(
  remotes: readonly Answer[],
  firstDay: string,
  at: number,
): Promise<void> {
  const credits = new Map<string, StoredCredit[]>();
  // Their first day may have begun earlier here.
  for (const credit of await getGearCredits(utcDay(Date.parse(firstDay) - DAY_MS)))
    addTo(credits, credit.id, credit);
  const worn = wornOutings([...credits.values()].flat());
  const rows = new Map((await getAllRecordings()).map((row) => [row.id, row]));
  const named = new Map<string, unknown[]>();
  for (const remote of remotes) {
    const told = loggedActivity(remote);
    // Gear wears the recording in the list.
    const listed = rows.get(rows.get(told.id)?.beside || told.id);
    const id = listed?.id ?? worn.idOf(told);
    if (id !== undefined) addTo(named, id, remote.gear);
  }
  for (const [id, [credit]] of credits) if (credit!.date > firstDay && !named.has(id)) named.set(id, [null]);
  // What was made on both sides is one bike: its rides also wear the parts that it has here.
  const gear = withTwins(await getAllGear(true), await listGear().catch(() => []));
  await runTogether(
    [...named].flatMap(([id, gearThere]) =>
      heedLog(gear, gearThere, credits.get(id) ?? [], rows.get(id), at),
    ),
  );
  Object.assign(lastLook(), { at, firstDay });
}

/** What follows from the gear that the log names for an outing: several where it has the outing in parts. */
function heedLog(
  gear: readonly Gear[],
  gearThere: readonly unknown[],
  credits: readonly StoredCredit[],
  row: ActivityRow | undefined,
  at: number,
): SqlStatement[] {
  const names = gearThere.map((one) => firstText(asRecord(one).id)).filter(Boolean);
  // Gear that comes here later gets the id that it has there.
  const known = new Map(gear.map(({ remoteId, id }) => [remoteId, id]));
  const named = new Set(names.map((name) => known.get(name) ?? name));
  // In doubt the log's total holds: where it says nothing of gear, or names one that is unknown here.
  const isUnclear = gearThere.includes(undefined) || names.some((name) => !known.has(name));
  const statements = credits.flatMap((credit) => {
    const owner = gear.find(({ id }) => id === credit.gear_id)?.parentId;
    const isNamed = named.has(credit.gear_id) || named.has(owner ?? '');
    const isCounted =
      isNamed || (isUnclear && !credit.removed && !(credit.said_at === SAID_BY_DEFAULT && names.length));
    if (Number(isCounted) === credit.in_log) return [];
    // It may take back its own word, and phones without the log hear of that.
    const change = credit.said_at === SAID_BY_LOG && {
      removed: Number(!isCounted),
      assigned_at: credit.assigned_at + 1,
    };
    return crediting({ ...credit, in_log: Number(isCounted), ...change });
  });
  if (!row) return statements;
  // What the log tells of long ago has been counted long since.
  const assigned_at =
    Math.max(0, ...credits.map((credit) => credit.assigned_at)) || Math.min(at, row.end_ms || at);
  const credit = { ...row, assigned_at, said_at: SAID_BY_LOG, in_log: 1 } as const;
  for (const gear_id of named) {
    if (credits.some((one) => one.gear_id === gear_id)) continue;
    // Since when the others have been on it, only the log knows, which tells their totals.
    const parts = partsOf(gear, gear_id, row.start_ms ?? 0).filter(({ id }) => madeAt(id));
    for (const id of [gear_id, ...parts.map((part) => part.id)])
      statements.push(crediting({ ...credit, gear_id: id }));
  }
  return statements;
}

/** As long as the answer to one press or one run. */
const FRESH_MS = 60_000;
/** What the log lacks for longer is looked for with the daily import of everything. */
const RECENT_MS = 30 * DAY_MS;

/** Reads the log's activities again where it hasn't told yet of all that its gear did here. */
export async function catchUpWithLog(now: number): Promise<void> {
  const [first] = await run<{ date: string | null }>(
    `SELECT min(activity_date) AS date FROM activity_gear_multi AS credit
      WHERE gear_id IN (SELECT id FROM gear WHERE remote_id <> '' AND deleted = 0) AND activity_date <> ''
        AND (in_log IS NULL OR (in_log = 0 AND activity_date > ? AND ${IS_WORN}))`,
    [utcDay(now - RECENT_MS)],
  );
  if (!first?.date) return;
  const firstDay = utcDay(Date.parse(first.date.slice(0, 10)) - DAY_MS);
  if (now - lastLook().at > FRESH_MS || firstDay < lastLook().firstDay)
    await noteRidesInLog(await intervalsRecords(activitiesPath(firstDay), 'activities'), firstDay, now);
}

interface RiddenHere {
  distanceM: number;
  timeS: number;
  /** What the log's total counts of activities here. */
  knownM: number;
}

/**
 * A total of the log with what that lacks of the gear's activities until then, and without those that other gear did. Of gear
 * that was made here, it may not count the first ones.
 */
export async function asRiddenHere(
  { distanceM, timeS }: Pick<RemoteGear, 'distanceM' | 'timeS'>,
  gearId: string,
  until: number,
): Promise<RiddenHere> {
  const isMadeHere = Number(madeAt(gearId) > 0);
  const [sums] = await run<RiddenHere & SqlRow>(
    `SELECT max(? + total((worn - in_log) * distance_m), ? * total(worn * distance_m)) AS distanceM,
        max(? + total((worn - in_log) * time_s), ? * total(worn * time_s)) AS timeS,
        total(in_log * distance_m) AS knownM
      FROM (SELECT *, ${IS_WORN} AS worn FROM activity_gear_multi AS credit
        WHERE gear_id = ? AND assigned_at <= ?)`,
    [distanceM, isMadeHere, timeS, isMadeHere, gearId, until],
  );
  return sums!;
}
