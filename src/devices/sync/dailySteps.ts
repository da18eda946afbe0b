/*
 * Keeps steps, calories and recoveries per watch and derives one combined result from them. A
 * merge first updates the table of the given watch in one preference, then computes the result
 * from all watches and stores it in a second one, which is all that the load functions read. The
 * choice of the recovery also looks at the stored steps, so steps count in it only if they were
 * merged before the activity. The week functions work on loaded rows and the current time.
 */
import { localDate, weekOf } from '../../base/calendarDays.ts';
import { isRecord, records } from '../../phone/answers.ts';
import { phone } from '../../phone/phone.ts';
import { json, preference } from '../../phone/preferences.ts';
import type { DayOfSteps, WatchRecovery, WatchStepsReading } from './readDailySteps.ts';

/** The daily values of each watch, and one list for all watches with the largest value of each day. */

export interface DailySteps {
  date: string;
  steps: number;
}

export interface DailyCalories {
  date: string;
  kcal: number;
}

/** Values by watch and day. "earlier" has values from before the app distinguished watches. */
export type PerWatchDays = Record<string, Record<string, number>>;

/**
 * Accepts whatever was stored, so the shape is checked at use, by tableOf, daysOf and
 * loadWatchRecovery. The default null means that nothing is stored yet.
 */
const anything = json((value): value is unknown => true);
const stored = (key: string) => preference<unknown>(key, anything, null);

const stepsByWatch = stored('health.watchStepsByWatch');
const allSteps = stored('health.watchSteps');
const energyByWatch = stored('health.watchActivityByWatch');
const allEnergy = stored('health.watchActivity');
const recoveryByWatch = stored('health.watchRecoveryByWatch');
const chosenRecovery = stored('health.watchRecovery');

type Stored = typeof allSteps;

export const mergeWatchSteps = (days: readonly DayOfSteps[], watchId = 'watch'): Promise<PerWatchDays> =>
  storeByWatch(
    stepsByWatch,
    allSteps,
    'steps',
    watchId,
    days.map(({ date, steps }) => [date, steps]),
  );

export async function mergeWatchActivity(
  { activity, recovery }: Pick<WatchStepsReading, 'activity' | 'recovery'>,
  watchId = 'watch',
): Promise<void> {
  const days = activity.map(({ date, kcal }): [string, number] => [date, kcal]);
  await storeByWatch(energyByWatch, allEnergy, 'kcal', watchId, days);
  // Without a new recovery the table goes back unchanged, so this watch keeps its last one.
  const recoveries = await recoveryByWatch.change((known) =>
    recovery ? Object.assign(tableOf(known), { [watchId]: recovery }) : known,
  );
  const chosen = latestRecovery(tableOf(recoveries), tableOf(await readStrictly(stepsByWatch)));
  if (chosen) await chosenRecovery.set(chosen);
}

/** The recovery from the watch worn last: the latest day counts, then the most steps on it, then the latest time. */
function latestRecovery(recoveries: Record<string, WatchRecovery>, steps: PerWatchDays) {
  // A day without steps from that watch counts as 0. If one watch has 9000 steps and a recovery at
  // 08:00, and another has 300 steps and one at 10:00 on the same day, the 08:00 recovery wins.
  const rank = (watchId: string, { time }: WatchRecovery) => {
    const date = time.slice(0, 10);
    return { date, steps: steps[watchId]?.[date] ?? 0, time };
  };
  const timed = Object.entries(recoveries).filter(([, recovery]) => typeof recovery?.time === 'string');
  const ranked = timed.map(([watchId, recovery]) => ({ recovery, ...rank(watchId, recovery) }));
  // Swapped arguments sort downwards, and a result of 0 passes the choice on to the next
  // criterion.
  ranked.sort((a, b) => compare(b.date, a.date) || b.steps - a.steps || compare(b.time, a.time));
  return ranked[0]?.recovery;
}

const compare = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0);

async function storeByWatch(
  perWatch: Stored,
  merged: Stored,
  field: string,
  watchId: string,
  days: readonly (readonly [string, number])[],
): Promise<PerWatchDays> {
  // Must come first: a failed read ends the merge before anything is written, and the list itself
  // is overwritten at the end.
  const earlier = daysOf(await readStrictly(merged), field);
  const changed = await perWatch.change((known) => {
    const watches = tableOf<Record<string, number>>(known);
    // Only while no table exists. Later the list holds values derived from the table, and copying
    // those would keep an old maximum even after a watch corrects its day downwards.
    if (known === null && earlier.length) watches.earlier = Object.fromEntries(earlier);
    // New values replace stored ones of the same date, even when they are lower, and days that the
    // reading lacks stay.
    watches[watchId] = { ...watches[watchId], ...Object.fromEntries(days) };
    return watches;
  });
  const watches = tableOf<Record<string, number>>(changed);
  await merged.set(largestByDay(watches).map(([date, value]) => ({ date, [field]: value })));
  return watches;
}

function largestByDay(watches: PerWatchDays): [string, number][] {
  const largest = new Map<string, number>();
  for (const days of Object.values(watches)) {
    for (const [date, value] of Object.entries(days)) {
      const known = largest.get(date);
      if (typeof value === 'number' && (known === undefined || value > known)) largest.set(date, value);
    }
  }
  return [...largest].sort(([a], [b]) => compare(a, b));
}

/** An object without a prototype, because a serial number may be any name. */
const tableOf = <T>(value: unknown): Record<string, T> =>
  Object.assign(Object.create(null), isRecord(value) ? value : {});

/**
 * Throws if the value can't be read. A failed read must not count as "nothing stored", or the earlier days would be
 * lost.
 */
const readStrictly = (from: Stored): Promise<unknown> => from.change((value) => value);

/**
 * Rows without a text date and a numeric value are dropped, so one damaged row doesn't cost the
 * others.
 */
const daysOf = (list: unknown, field: string): [string, number][] =>
  records(list).flatMap(({ date, [field]: value }) =>
    typeof date === 'string' && typeof value === 'number' ? [[date, value]] : [],
  );

export const loadWatchSteps = async (): Promise<DailySteps[]> =>
  daysOf(await allSteps.get(), 'steps').map(([date, steps]) => ({ date, steps }));

export const loadWatchActivity = async (): Promise<DailyCalories[]> =>
  daysOf(await allEnergy.get(), 'kcal').map(([date, kcal]) => ({ date, kcal }));

export async function loadWatchRecovery(): Promise<WatchRecovery | null> {
  const value = await chosenRecovery.get();
  const isRecovery = isRecord(value) && typeof value.hours === 'number' && typeof value.time === 'string';
  return isRecovery ? (value as unknown as WatchRecovery) : null;
}

export interface WeekSteps {
  days: {
    date: string;
    label: string;
    /** -1 for future days and without a value. */
    steps: number;
    today: boolean;
  }[];
  /**
   * Days marked -1 don't count.
   */
  total: number;
  /**
   * 0 if no day has a value.
   */
  max: number;
}

const DAY_LABELS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun'];

export function weekSteps(rows: readonly DailySteps[], now = phone().clock.now()): WeekSteps {
  const today = localDate(now);
  const byDate = new Map(
    rows.filter(({ steps }) => typeof steps === 'number').map(({ date, steps }) => [date, steps]),
  );
  // ISO dates compare correctly as text. With ?? a day of 0 steps stays 0, where || would turn it
  // into -1.
  const days = weekOf(today).map((date, index) => ({
    date,
    label: DAY_LABELS[index]!,
    steps: date <= today ? (byDate.get(date) ?? -1) : -1,
    today: date === today,
  }));
  const known = days.map(({ steps }) => steps).filter((steps) => steps >= 0);
  // The extra 0 keeps max from becoming -Infinity when no day is known.
  return { days, total: known.reduce((sum, steps) => sum + steps, 0), max: Math.max(0, ...known) };
}

export interface WeekActivity {
  kcal: number;
  /**
   * The number of rows in the sum, not of days elapsed in the week.
   */
  days: number;
  /** The week's Monday. */
  from: string;
}

export function weekActivity(rows: readonly DailyCalories[], now = phone().clock.now()): WeekActivity {
  const today = localDate(now);
  const from = weekOf(today)[0]!;
  const own = rows.filter(({ date, kcal }) => date >= from && date <= today && typeof kcal === 'number');
  return { kcal: own.reduce((sum, { kcal }) => sum + kcal, 0), days: own.length, from };
}
