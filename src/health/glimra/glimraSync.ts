import { addDays, localDate } from '../../base/calendarDays.ts';
import { type Answer, firstText, listOf, numberOr0, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import {
  DEFAULT_GOAL_HOURS,
  ensureUids,
  type GlimraEntry,
  type GlimraFast,
  type GlimraStore,
} from './glimraLog.ts';
import {
  getGlimraSyncCfg,
  readDay,
  type StoreTrouble,
  setSharedSince,
  sharedSince,
  writeDay,
} from './glimraServer.ts';
import { firstDayOf } from './glimraSummary.ts';

/** Edits the log as it is at that moment, and returns the result. */
export type ChangeLog = (edit: (log: GlimraStore) => GlimraStore) => Promise<GlimraStore>;

/** Whether the user has a store for all devices, and whether it has everything that was logged here. */
export type StoreState = 'none' | 'shared' | StoreTrouble;

/**
 * Exchanges yesterday and today, then each day since the store and this phone last agreed. With `readsAll`, it covers
 * all days that are shown, because another phone may have sent its days late. What the store has is added here, and
 * what it may lack is written there. A day that can't be read isn't written either. Tomorrow is read too: farther east
 * it has already begun, and a phone there may have written to it.
 */
export async function syncGlimraNas(change: ChangeLog, readsAll = false): Promise<StoreState> {
  const config = await getGlimraSyncCfg();
  if (!config) return 'none';
  const now = phone().clock.now();
  const today = localDate(now);
  const yesterday = addDays(today, -1);
  const shown = firstDayOf(today);
  const since = (await sharedSince()) || shown;
  const own = new Set([yesterday, today, ...daysSince(await change((log) => log), since)]);
  const exchange = async (date: string): Promise<StoreTrouble | undefined> => {
    const theirs = await readDay(config, date);
    if (typeof theirs === 'string') return theirs;
    const log = await change((log) => {
      const next = merged(ensureUids(log), theirs);
      return isSame(log, next) ? log : next;
    });
    return own.has(date) ? writeDay(config, dayDocument(log, date, now)) : undefined;
  };

  const days = new Set(own);
  for (let day = readsAll && shown < since ? shown : since; day < today; day = addDays(day, 1)) days.add(day);
  const older = [...days].filter((day) => day < yesterday).sort();
  let trouble: StoreTrouble | undefined;
  for (const date of [yesterday, today, addDays(today, 1)]) trouble = (await exchange(date)) ?? trouble;
  // The latest day comes first. If the exchange is interrupted, the next one starts there again.
  for (const date of older.reverse()) trouble ??= await exchange(date);
  if (trouble) return trouble;
  await setSharedSince(config, today).catch(() => {});
  return 'shared';
}

/** Returns the days since then on which something was logged, and the first days of fasts that ended since then. */
const daysSince = ({ entries, fasts }: GlimraStore, since: string): string[] => [
  ...entries.map(({ ts }) => localDate(ts)).filter((day) => day >= since),
  ...fasts.filter(({ start, end }) => localDate(end ?? start) >= since).map(({ start }) => localDate(start)),
];

/** Most exchanges bring nothing new, and then nothing has to be stored. */
const isSame = (log: GlimraStore, next: GlimraStore) =>
  (['entries', 'fasts', 'deleted'] as const).every(
    (list) => log[list].length === next[list].length && log[list].every((item, i) => item === next[list][i]),
  );

/** Keeps what is known here unchanged, except for a fast that ended elsewhere. */
function merged(log: GlimraStore, theirs: Answer): GlimraStore {
  const deleted = new Set([...log.deleted, ...texts(theirs.deleted)]);
  const fasts = records(theirs.fasts).map(arrivingFast);
  const endOf = new Map(fasts.map(({ uid, end }) => [uid, end]));
  const ours = log.fasts.map((fast) => {
    const end = fast.end ?? endOf.get(fast.uid) ?? null;
    return end === fast.end ? fast : { ...fast, end };
  });
  return {
    entries: united(log.entries, records(theirs.entries).map(arrivingEntry), deleted),
    fasts: united(ours, fasts, deleted),
    deleted: [...deleted],
  };
}

function united<Item extends { uid?: string }>(
  ours: readonly Item[],
  theirs: readonly Item[],
  deleted: ReadonlySet<string>,
): Item[] {
  const known = new Set(ours.map(({ uid }) => uid));
  const added = theirs.filter(({ uid }) => uid && !known.has(uid) && known.add(uid));
  return [...ours, ...added].filter(({ uid = '' }) => !deleted.has(uid));
}

const texts = (value: unknown) => listOf(value).flatMap((one) => firstText(one) || []);

/** Returns milliseconds, or 0 for something that isn't a time. */
function timeOf(value: unknown): number {
  const ms = numberOr0(value);
  return Number.isNaN(new Date(ms).getTime()) ? 0 : ms;
}

const arrivingFast = ({ uid, start, end, goalHours }: Answer): GlimraFast => ({
  uid: firstText(uid),
  start: timeOf(start),
  end: timeOf(end) || null,
  goalHours: numberOr0(goalHours) || DEFAULT_GOAL_HOURS,
});

/** Other devices have more detailed names for drinks. These are coffees. */
const COFFEES = new Set(['black_coffee', 'espresso', 'americano', 'coffee_milk', 'latte', 'cappuccino']);

const arrivingEntry = (entry: Answer): GlimraEntry => ({
  uid: firstText(entry.uid),
  ts: timeOf(entry.ts),
  type: entry.type === 'drink' && COFFEES.has(firstText(entry.drinkId)) ? 'coffee' : firstText(entry.type),
  name: firstText(entry.name, 'Drink'),
  kcal: numberOr0(entry.kcal),
  caffeineMg: numberOr0(entry.caffeineMg),
  volumeMl: numberOr0(entry.volumeMl),
});

const dayDocument = ({ entries, fasts, deleted }: GlimraStore, date: string, updated: number) => ({
  source: 'glimra',
  date,
  updated,
  entries: entries
    .filter(({ ts }) => localDate(ts) === date)
    .map(({ uid, ts, type, name, kcal = 0, caffeineMg = 0, volumeMl = 0 }) => ({
      uid,
      ts,
      type,
      name,
      kcal,
      caffeineMg,
      volumeMl,
    })),
  fasts: fasts
    .filter(({ start }) => localDate(start) === date)
    .map(({ uid, start, end, goalHours = DEFAULT_GOAL_HOURS }) => ({ uid, start, end, goalHours })),
  deleted: [...deleted].sort(),
});
