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
  IS_CREDITED,
  SAID_BY_DEFAULT,
  SAID_BY_LOG,
  type StoredCredit,
} from './activityGear.ts';
import { creditedOutings } from './creditedOutings.ts';
import { listGear } from './gearClient.ts';
import { partsOf } from './gearParts.ts';
import { withTwins } from './gearPlan.ts';
import { type Gear, getAllGear } from './gearStore.ts';
import { madeAt } from './gearUsage.ts';
import type { RemoteGear } from './remoteGear.ts';

/**
 * The training log assigns gear to its activities, and its total for that gear counts them. Each credit here notes
 * whether the log counts it too. Activities that the log doesn't count are added to its total. Activities that it
 * counts are subtracted if a person gave them to other gear.
 */

/** When the log's activities were last read, and from which day on. */
const lastRead = perPhone(() => ({ at: 0, firstDay: '' }));

/**
 * Notes which gear the log assigns to its activities since `firstDay`. To be called once the library has these
 * activities.
 */
export async function noteRidesInLog(
  remotes: readonly Answer[],
  firstDay: string,
  at: number,
): Promise<void> {
  const credits = new Map<string, StoredCredit[]>();
  // In UTC, the first day may begin on the day before.
  for (const credit of await getGearCredits(utcDay(Date.parse(firstDay) - DAY_MS)))
    addTo(credits, credit.id, credit);
  const credited = creditedOutings([...credits.values()].flat());
  const rows = new Map((await getAllRecordings()).map((row) => [row.id, row]));
  const named = new Map<string, unknown[]>();
  for (const remote of remotes) {
    const logged = loggedActivity(remote);
    // Gear is credited with the recording in the list.
    const listed = rows.get(rows.get(logged.id)?.beside || logged.id);
    const id = listed?.id ?? credited.idOf(logged);
    if (id !== undefined) addTo(named, id, remote.gear);
  }
  for (const [id, [credit]] of credits) if (credit!.date > firstDay && !named.has(id)) named.set(id, [null]);
  // A bike that was created on both sides is one bike, and its parts here are credited with its rides too.
  const gear = withTwins(await getAllGear(true), await listGear().catch(() => []));
  await runTogether(
    [...named].flatMap(([id, gearThere]) =>
      creditChanges(gear, gearThere, credits.get(id) ?? [], rows.get(id), at),
    ),
  );
  Object.assign(lastRead(), { at, firstDay });
}

/**
 * The changes that follow from the gear that the log assigns to an outing. `gearThere` has several entries if the log
 * has the outing in parts.
 */
function creditChanges(
  gear: readonly Gear[],
  gearThere: readonly unknown[],
  credits: readonly StoredCredit[],
  row: ActivityRow | undefined,
  at: number,
): SqlStatement[] {
  const names = gearThere.map((one) => firstText(asRecord(one).id)).filter(Boolean);
  // Gear that is imported later gets the log's id as its id here.
  const known = new Map(gear.map(({ remoteId, id }) => [remoteId, id]));
  const named = new Set(names.map((name) => known.get(name) ?? name));
  // The log's total holds if the log says nothing about gear, or names gear that is unknown here.
  const isUnclear = gearThere.includes(undefined) || names.some((name) => !known.has(name));
  const statements = credits.flatMap((credit) => {
    const owner = gear.find(({ id }) => id === credit.gear_id)?.parentId;
    const isNamed = named.has(credit.gear_id) || named.has(owner ?? '');
    const isCounted =
      isNamed || (isUnclear && !credit.removed && !(credit.said_at === SAID_BY_DEFAULT && names.length));
    if (Number(isCounted) === credit.in_log) return [];
    // The log may take back what it said itself. With the later time, phones without the log adopt the change.
    const change = credit.said_at === SAID_BY_LOG && {
      removed: Number(!isCounted),
      assigned_at: credit.assigned_at + 1,
    };
    return crediting({ ...credit, in_log: Number(isCounted), ...change });
  });
  if (!row) return statements;
  // The log's total has counted an old activity since that activity ended.
  const assigned_at =
    Math.max(0, ...credits.map((credit) => credit.assigned_at)) || Math.min(at, row.end_ms || at);
  const credit = { ...row, assigned_at, said_at: SAID_BY_LOG, in_log: 1 } as const;
  for (const gear_id of named) {
    if (credits.some((one) => one.gear_id === gear_id)) continue;
    // Only parts that were made here. The log knows when the others were mounted, and gives their totals.
    const parts = partsOf(gear, gear_id, row.start_ms ?? 0).filter(({ id }) => madeAt(id));
    for (const id of [gear_id, ...parts.map((part) => part.id)])
      statements.push(crediting({ ...credit, gear_id: id }));
  }
  return statements;
}

/** Long enough to read the log only once for one press or one sync. */
const FRESH_MS = 60_000;
/** Activities that the log has lacked for longer are left to the daily import of everything. */
const RECENT_MS = 30 * DAY_MS;

/** Reads the log's activities again if it hasn't yet confirmed some of those that its gear is credited with here. */
export async function catchUpWithLog(now: number): Promise<void> {
  const [first] = await run<{ date: string | null }>(
    `SELECT min(activity_date) AS date FROM activity_gear_multi AS credit
      WHERE gear_id IN (SELECT id FROM gear WHERE remote_id <> '' AND deleted = 0) AND activity_date <> ''
        AND (in_log IS NULL OR (in_log = 0 AND activity_date > ? AND ${IS_CREDITED}))`,
    [utcDay(now - RECENT_MS)],
  );
  if (!first?.date) return;
  const firstDay = utcDay(Date.parse(first.date.slice(0, 10)) - DAY_MS);
  if (now - lastRead().at > FRESH_MS || firstDay < lastRead().firstDay)
    await noteRidesInLog(await intervalsRecords(activitiesPath(firstDay), 'activities'), firstDay, now);
}

interface CorrectedTotal {
  distanceM: number;
  timeS: number;
  /** The part of the log's total that comes from activities known here. */
  knownM: number;
}

/**
 * Corrects a total from the log: adds the gear's activities until then that the log lacks, and subtracts those that
 * were given to other gear. For gear that was made here, the log may lack the first activities.
 */
export async function correctedTotal(
  { distanceM, timeS }: Pick<RemoteGear, 'distanceM' | 'timeS'>,
  gearId: string,
  until: number,
): Promise<CorrectedTotal> {
  const isMadeHere = Number(madeAt(gearId) > 0);
  const [sums] = await run<CorrectedTotal & SqlRow>(
    `SELECT max(? + total((credited - in_log) * distance_m), ? * total(credited * distance_m)) AS distanceM,
        max(? + total((credited - in_log) * time_s), ? * total(credited * time_s)) AS timeS,
        total(in_log * distance_m) AS knownM
      FROM (SELECT *, ${IS_CREDITED} AS credited FROM activity_gear_multi AS credit
        WHERE gear_id = ? AND assigned_at <= ?)`,
    [distanceM, isMadeHere, timeS, isMadeHere, gearId, until],
  );
  return sums!;
}
