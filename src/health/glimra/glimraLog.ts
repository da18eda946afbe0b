import { wholeNumber } from '../../base/figures.ts';
import { isRecord, listOf, numberOr0, records } from '../../phone/answers.ts';
import { preference } from '../../phone/preferences.ts';

/** Something eaten or drunk. Missing amounts count as 0. */
export interface GlimraEntry {
  /** The same on all devices. Missing until the first exchange with them. */
  uid?: string;
  /** Milliseconds. */
  ts: number;
  /** "coffee", "water", "meal" or "drink". Other devices may have more types. */
  type: string;
  name: string;
  kcal?: number;
  caffeineMg?: number;
  /** Counts as water. */
  volumeMl?: number;
  /** Grams. */
  protein?: number;
  carbs?: number;
  fat?: number;
}

export interface GlimraFast {
  uid?: string;
  /** Milliseconds. */
  start: number;
  /** Null while the fast is running. */
  end: number | null;
  goalHours: number;
}

/** The whole log, in the order in which things were added. */
export interface GlimraStore {
  entries: readonly GlimraEntry[];
  fasts: readonly GlimraFast[];
  /** The uids of what was deleted here or elsewhere, so that it doesn't come back. */
  deleted: readonly string[];
}

export const EMPTY_LOG: GlimraStore = { entries: [], fasts: [], deleted: [] };

/**
 * Each tap reads the whole stored log, which may span years, so the text that was last read or written isn't parsed
 * again.
 */
let latest: { text: string; log: GlimraStore | undefined } | undefined;

export const glimraLog = preference<GlimraStore>(
  'glimra.store',
  {
    read(text) {
      if (text !== latest?.text) latest = { text, log: logIn(text) };
      return latest.log;
    },
    write(log) {
      latest = { text: JSON.stringify(log), log };
      return latest.text;
    },
  },
  EMPTY_LOG,
);

/** Returns undefined for a text that holds no log. */
function logIn(text: string): GlimraStore | undefined {
  try {
    const log: unknown = JSON.parse(text);
    if (!isRecord(log)) return undefined;
    const entries = records(log.entries).map((entry) => ({ ...entry, ts: numberOr0(entry.ts) }));
    const fasts = records(log.fasts).map((fast) => ({ ...fast, start: numberOr0(fast.start) }));
    const deleted = listOf(log.deleted).map(String);
    return { entries: entries as GlimraEntry[], fasts: fasts as unknown as GlimraFast[], deleted };
  } catch {
    return undefined;
  }
}

type Amounts = Partial<Record<'kcal' | 'caffeineMg' | 'volumeMl' | 'protein' | 'carbs' | 'fat', number>>;

/** What can be logged. `breaksFast` ends a running fast. */
export type GlimraLogAction =
  | { type: 'water'; volumeMl?: number }
  | ({ type: 'meal'; name?: string; breaksFast?: boolean } & Amounts)
  | ({ type: 'drink'; name?: string; isCoffee?: boolean; breaksFast?: boolean } & Amounts)
  | { type: 'fast-start'; goalHours?: number }
  | { type: 'fast-end' }
  | { type: 'coffee' }
  | { type: 'coffee-undo' };

export const DEFAULT_GOAL_HOURS = 16;

/** Returns the log after the action, which happened at `ts`. */
export function applyLog(log: GlimraStore, action: GlimraLogAction, ts: number): GlimraStore {
  switch (action.type) {
    case 'water':
      return withEntry(log, {
        ts,
        type: 'water',
        name: 'Water',
        volumeMl: wholeNumber(action.volumeMl ?? 250),
      });
    case 'meal': {
      const { name = 'Meal', kcal = 0, protein = 0, carbs = 0, fat = 0, breaksFast } = action;
      const meal = { ts, type: 'meal', name, ...whole({ kcal, protein, carbs, fat }) };
      return withEntry(breaksFast ? withoutOpenFast(log, ts) : log, meal);
    }
    case 'drink': {
      const { name = 'Drink', kcal = 0, caffeineMg = 0, volumeMl = 0, isCoffee, breaksFast } = action;
      const type = isCoffee ? 'coffee' : volumeMl ? 'water' : 'drink';
      const drink = { ts, type, name, ...whole({ kcal, caffeineMg, volumeMl }) };
      return withEntry(breaksFast ? withoutOpenFast(log, ts) : log, drink);
    }
    case 'fast-start': {
      const fast = { start: ts, end: null, goalHours: wholeNumber(action.goalHours ?? DEFAULT_GOAL_HOURS) };
      return { ...log, fasts: [...withoutOpenFast(log, ts).fasts, fast] };
    }
    case 'fast-end':
      return withoutOpenFast(log, ts);
    case 'coffee':
      return withEntry(log, { ts, type: 'coffee', name: 'Coffee', kcal: 2, caffeineMg: 95 });
    case 'coffee-undo': {
      const last = log.entries.findLast(({ type }) => type === 'coffee');
      const entries = log.entries.filter((entry) => entry !== last);
      return { ...log, entries, deleted: last?.uid ? [...log.deleted, last.uid] : log.deleted };
    }
  }
}

/** Returns when it was eaten or drunk, or when the fast began. */
export const loggedAt = (item: Logged): number => ('ts' in item ? item.ts : item.start);

type Logged = GlimraEntry | GlimraFast;

/** Returns the log without this entry or fast. */
export const withoutItem = (log: GlimraStore, item: Logged): GlimraStore =>
  without(log, (one) => uidOf(one) === uidOf(item));

/** Returns the log without what was logged at this moment. If that ended a fast, the fast continues. */
export function withoutLogged(log: GlimraStore, ts: number): GlimraStore {
  const ended = log.fasts.filter(({ end }) => end === ts);
  const { fasts, ...rest } = without(
    log,
    (one) => loggedAt(one) === ts || ended.some((fast) => fast === one),
  );
  // Other devices know this fast as ended, so it continues under a new uid.
  const reopened = ended.map((fast) => ({ ...fast, end: null, uid: `${uidOf(fast)}-${ts}` }));
  return { ...rest, fasts: [...fasts, ...reopened.filter(({ start }) => start !== ts)] };
}

function without({ entries, fasts, deleted }: GlimraStore, isGone: (item: Logged) => boolean): GlimraStore {
  const isLeft = (item: Logged) => !isGone(item);
  return {
    entries: entries.filter(isLeft),
    fasts: fasts.filter(isLeft),
    deleted: [...deleted, ...[...entries, ...fasts].filter(isGone).map(uidOf)],
  };
}

const whole = (amounts: Amounts): Amounts =>
  Object.fromEntries(Object.entries(amounts).map(([name, amount]) => [name, wholeNumber(amount)]));

const withEntry = (log: GlimraStore, entry: GlimraEntry): GlimraStore => ({
  ...log,
  entries: [...log.entries, entry],
});

const withoutOpenFast = (log: GlimraStore, ts: number): GlimraStore => ({
  ...log,
  fasts: log.fasts.map((fast) => (fast.end === null ? { ...fast, end: ts } : fast)),
});

/** Derives the uid from the item itself, so that another copy of the log gets the same one. */
const uidOf = (item: Logged): string =>
  item.uid || `an-${loggedAt(item)}-${'type' in item ? item.type : 'fast'}`;

export const ensureUids = (log: GlimraStore): GlimraStore => ({
  ...log,
  entries: log.entries.map((entry) => (entry.uid ? entry : { ...entry, uid: uidOf(entry) })),
  fasts: log.fasts.map((fast) => (fast.uid ? fast : { ...fast, uid: uidOf(fast) })),
});
