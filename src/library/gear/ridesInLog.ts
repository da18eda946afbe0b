import { DAY_MS, utcDay } from '../../base/calendarDays.ts';
import { addTo } from '../../base/lists.ts';
import { type Answer, isRecord } from '../../phone/answers.ts';
import { json, preference } from '../../phone/preferences.ts';
import { activitiesPath, intervalsRecords } from '../../services/intervalsClient.ts';
import { isImported } from '../../services/intervalsIds.ts';
import { loggedActivity } from '../import/loggedActivity.ts';
import { getGearCredits, type StoredCredit } from './activityGear.ts';
import { wornOutings } from './wornOutings.ts';

/**
 * The training log's total of a gear counts the activities that the log has. Of those credited here it may lack some: they
 * come on top, until it learns of them.
 */

interface Lacking {
  /** When the log's activities were last read. */
  lookedAt: number;
  /** Activities that gear is credited with. */
  ids: string[];
}

const lacking = preference<Lacking>(
  'gear.notInLog',
  json((value): value is Lacking => isRecord(value) && Array.isArray(value.ids)),
  { lookedAt: 0, ids: [] },
);

const ownCredits = async (firstDay?: string): Promise<StoredCredit[]> =>
  (await getGearCredits(firstDay)).filter((credit) => !credit.removed && !isImported(credit));

/** Whoever has read the log's activities since a day tells them here. */
export async function noteRidesInLog(
  remotes: readonly Answer[],
  firstDay: string,
  at: number,
): Promise<void> {
  const credits = await ownCredits(firstDay);
  const worn = wornOutings(credits);
  const logged = new Set(
    remotes.map((remote) => {
      const { duration_s, ...activity } = loggedActivity(remote);
      return worn.idOf({ ...activity, time_s: duration_s });
    }),
  );
  const looked = new Set(credits.map(({ id }) => id));
  const lacked = [...looked].filter((id) => !logged.has(id));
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
  const credits = await ownCredits();
  const { lookedAt, ids } = await lacking.get();
  const known = new Set(ids);
  const recently = utcDay(now - RECENT_MS);
  const open = credits.filter(
    ({ id, date, assigned_at }) => assigned_at > lookedAt || (known.has(id) && date > recently),
  );
  if (open.length && now - lookedAt > FRESH_MS) {
    const days = open.map(({ date }) => date.slice(0, 10)).sort();
    const firstDay = utcDay(Date.parse(days[0] || recently) - DAY_MS);
    await noteRidesInLog(await intervalsRecords(activitiesPath(firstDay), 'activities'), firstDay, now);
  }
  const missing = new Set((await lacking.get()).ids);
  const byGear = new Map<string, StoredCredit[]>();
  for (const credit of credits) {
    if (missing.has(credit.id) && credit.assigned_at <= now) addTo(byGear, credit.gear_id, credit);
  }
  return byGear;
}
