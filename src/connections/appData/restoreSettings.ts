import { isLonger } from '../../health/sleep/polarSleep.ts';
import { type Answer, asRecord, firstText, isRecord, numberOr0 } from '../../phone/answers.ts';
import { preference } from '../../phone/preferences.ts';

type NameOf = (entry: Answer) => unknown;
/** Chooses between two entries with the same name: ours or theirs. */
type Choose = (ours: unknown, theirs: unknown) => unknown;

const byDate: NameOf = ({ date }) => date;
const byName: NameOf = ({ name }) => name;
/** For tables and lists of texts. */
const itself: NameOf = (entry) => entry;

const ours: Choose = (own) => own;
const laterSaved: Choose = (own, their) =>
  firstText(asRecord(their).saved_at) > firstText(asRecord(own).saved_at) ? their : own;
/** An entry that is still running here may have ended on the other phone. */
const ended: Choose = (own, their) => {
  const isEnded = asRecord(own).end === null && numberOr0(asRecord(their).end) > 0;
  return isEnded ? their : own;
};
const longerNight: Choose = (own, their) => (isLonger(asRecord(their), asRecord(own)) ? their : own);
/** A day's count grows until the day is over. */
const larger: Choose = (own, their) => {
  if (typeof own === 'number' && typeof their === 'number') return Math.max(own, their);
  if (!isRecord(own) || !isRecord(their)) return own;
  return Object.fromEntries(
    Object.entries(own).map(([field, value]) => [field, larger(value, their[field])]),
  );
};

/**
 * Settings that grow entry by entry, with what identifies an entry and which one wins where both phones have it. Every
 * other setting is a single choice, and this phone's own stays.
 */
export const LOGS = new Map<string, readonly [NameOf, Choose]>([
  ['weight.manualEntries', [byDate, ours]],
  ['scale.weighIns', [({ t }) => t, ours]],
  ['polarsleep/history', [byDate, longerNight]],
  ['health.watchSteps', [byDate, larger]],
  ['health.watchStepsByWatch', [itself, larger]],
  ['health.watchActivity', [byDate, larger]],
  ['health.watchActivityByWatch', [itself, larger]],
  ['glimra.store', [({ uid, ts, start, type }) => uid || `an-${ts ?? start}-${type ?? 'fast'}`, ended]],
  ['glimra.recentFoods', [byName, ours]],
  ['workoutCalendarPlan.v1', [({ uid, date, workoutName }) => uid || `${date} ${workoutName}`, ours]],
  ['workoutCalendar.onBikes.v1', [({ device, name }) => `${device} ${name}`, ours]],
  ['race:scenarios', [byName, laterSaved]],
  ['race:stops', [({ km, hours }) => `${km} ${hours}`, ours]],
  ['bikeImportSeen.v2', [itself, ours]],
  ['bikeLatestRides.v1', [itself, ours]],
  ['watchLogsGiven.v2', [itself, ours]],
  ['corvell:routeNames', [itself, ours]],
]);

const asStored = { read: (text: string): string | null => text, write: (text: string | null) => text ?? '' };

/** Adds what this phone lacks. */
export async function restoreSettings(settings: ReadonlyMap<string, string>): Promise<void> {
  for (const [key, theirs] of settings) {
    const log = LOGS.get(key);
    await preference(key, asStored, null).change((own) => {
      if (own === null) return theirs;
      return log ? mergedTexts(own, theirs, ...log) : own;
    });
  }
}

function mergedTexts(own: string, theirs: string, nameOf: NameOf, choose: Choose): string {
  try {
    return JSON.stringify(
      withoutDeleted(merged(JSON.parse(own), JSON.parse(theirs), nameOf, choose), nameOf),
    );
  } catch {
    return own;
  }
}

/** Merges two logs, keeping the entries of both. */
function merged(own: unknown, theirs: unknown, nameOf: NameOf, choose: Choose): unknown {
  const nameIn = (entry: unknown) => (isRecord(entry) ? nameOf(entry) : entry);
  if (Array.isArray(own) && Array.isArray(theirs)) {
    const known = new Set(own.map(nameIn));
    const theirsByName = new Map(theirs.map((entry) => [nameIn(entry), entry]));
    const chosen = own.map((entry) => choose(entry, theirsByName.get(nameIn(entry))));
    return inTime([...chosen, ...theirs.filter((entry) => !known.has(nameIn(entry)))]);
  }
  if (!isRecord(own) || !isRecord(theirs)) return choose(own, theirs);
  const both = Object.keys(theirs).filter((field) => field in own);
  return {
    ...theirs,
    ...own,
    ...Object.fromEntries(both.map((field) => [field, merged(own[field], theirs[field], nameOf, choose)])),
  };
}

/** Sorts entries by time, because many logs are read from the end, where the latest entry is. */
function inTime(entries: unknown[]): unknown[] {
  const timeOf = (entry: unknown) => {
    const { date, t, ts, start } = asRecord(entry);
    return (date ?? t ?? ts ?? start) as string | number | undefined;
  };
  if (entries.some((entry) => timeOf(entry) === undefined)) return entries;
  return entries.toSorted((a, b) => (timeOf(a)! < timeOf(b)! ? -1 : Number(timeOf(a)! > timeOf(b)!)));
}

/** Removes the entries that the log itself lists as deleted. */
function withoutDeleted(log: unknown, nameOf: NameOf): unknown {
  if (!isRecord(log) || !Array.isArray(log.deleted)) return log;
  const deleted = new Set(log.deleted);
  const kept = (list: unknown) =>
    Array.isArray(list) ? list.filter((entry) => !isRecord(entry) || !deleted.has(nameOf(entry))) : list;
  return Object.fromEntries(Object.entries(log).map(([field, value]) => [field, kept(value)]));
}
