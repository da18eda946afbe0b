import { DAY_MS, utcDay } from '../../base/calendarDays.ts';
import { addTo } from '../../base/lists.ts';
import { type Answer, asRecord, firstText, isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import { activitiesPath, intervalsRecords } from '../../services/intervalsClient.ts';
import { loggedActivity } from '../import/loggedActivity.ts';
import { run } from '../store/libraryDatabase.ts';
import { getGearCredits, type StoredCredit } from './activityGear.ts';
import { wornOutings } from './wornOutings.ts';

/**
 * The training log's total of a gear counts the activities that the log has with this gear. Of those credited here it may
 * lack some, or know another gear or none for them: they come on top, until it learns of them.
 */

interface Lacking {
  /** When the log's activities were last read. */
  lookedAt: number;
  /** Of credits, by `keyOf`. */
  ids: string[];
}

const keyOf = ({ gear_id, id }: StoredCredit) => `${gear_id} ${id}`;

const lacking = preference<Lacking>(
  'gear.notInLog',
  json((value): value is Lacking => isRecord(value) && Array.isArray(value.ids)),
  { lookedAt: 0, ids: [] },
);

const creditsSince = async (firstDay?: string): Promise<StoredCredit[]> =>
  (await getGearCredits(firstDay)).filter((credit) => !credit.removed);

/** By the ids here, those in the log of the gear and of what it is a part of: an activity there names only the whole. */
async function remoteIdsOfGear(): Promise<ReadonlyMap<string, readonly (string | null)[]>> {
  const rows = await run<{ id: string; own: string | null; whole: string | null }>(
    `SELECT gear.id, gear.remote_id AS own, owner.remote_id AS whole
      FROM gear LEFT JOIN gear AS owner ON owner.id = gear.parent_id`,
  );
  return new Map(rows.map(({ id, own, whole }) => [id, [own, whole].filter(Boolean)]));
}

/** Another account's log has other activities. */
export const forgetLog = (): Promise<void> => lacking.set({ lookedAt: 0, ids: [] });

/** Whoever has read the log's activities since a day tells them here. */
export async function noteRidesInLog(
  remotes: readonly Answer[],
  firstDay: string,
  at: number,
): Promise<void> {
  const credits = await creditsSince(firstDay);
  const worn = wornOutings(credits);
  const gearInLog = new Map<string | undefined, unknown[]>();
  for (const remote of remotes) {
    const { duration_s, ...activity } = loggedActivity(remote);
    addTo(gearInLog, worn.idOf({ ...activity, time_s: duration_s }), remote.gear);
  }
  const remoteIds = await remoteIdsOfGear();
  const known = new Set([...remoteIds.values()].flat());
  const isCounted = ({ id, gear_id }: StoredCredit) =>
    gearInLog.get(id)?.some((gear) => {
      const remoteId = firstText(asRecord(gear).id);
      // In doubt the log's total holds: where it says nothing of gear, or names one that is unknown here.
      const isUnclear = gear === undefined || (remoteId !== '' && !known.has(remoteId));
      return isUnclear || remoteIds.get(gear_id)?.includes(remoteId);
    });
  const looked = new Set(credits.map(keyOf));
  const lacked = credits.filter((credit) => !isCounted(credit)).map(keyOf);
  await lacking.change(({ ids }) => ({
    lookedAt: at,
    ids: [...ids.filter((id) => !looked.has(id)), ...lacked],
  }));
}

/** As long as the answer to one press or one run. */
const FRESH_MS = 60_000;
/** What the log lacks for longer is looked for with the daily import of everything. */
const RECENT_MS = 30 * DAY_MS;

/** What each gear is credited with by then and the log doesn't know. */
export async function ridesNotInLog(now: number): Promise<ReadonlyMap<string, StoredCredit[]>> {
  const credits = await creditsSince();
  const { lookedAt, ids } = await lacking.get();
  const known = new Set(ids);
  const recently = utcDay(now - RECENT_MS);
  const open = credits.filter(
    (credit) => credit.assigned_at > lookedAt || (known.has(keyOf(credit)) && credit.date > recently),
  );
  if (open.length && now - lookedAt > FRESH_MS) {
    const days = open.map(({ date }) => date.slice(0, 10)).sort();
    const firstDay = utcDay(Date.parse(days[0] || recently) - DAY_MS);
    await noteRidesInLog(await intervalsRecords(activitiesPath(firstDay), 'activities'), firstDay, now);
  }
  const missing = new Set((await lacking.get()).ids);
  const byGear = new Map<string, StoredCredit[]>();
  for (const credit of credits) {
    if (missing.has(keyOf(credit)) && credit.assigned_at <= now) addTo(byGear, credit.gear_id, credit);
  }
  return byGear;
}
