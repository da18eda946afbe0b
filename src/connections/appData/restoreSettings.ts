import { type Answer, asRecord, isRecord } from '../../phone/answers.ts';
import { preference } from '../../phone/preferences.ts';

type NameOf = (entry: Answer) => unknown;

const byDate: NameOf = ({ date }) => date;
const byName: NameOf = ({ name }) => name;
/** For tables and lists of texts. */
const itself: NameOf = (entry) => entry;

/**
 * What grows entry by entry, and what tells its entries apart. Everything else is a single choice, of which this
 * phone's own stays.
 */
const LOGS = new Map<string, NameOf>([
  ['weight.manualEntries', byDate],
  ['scale.weighIns', ({ t }) => t],
  ['polarsleep/history', byDate],
  ['health.watchSteps', byDate],
  ['health.watchStepsByWatch', itself],
  ['health.watchActivity', byDate],
  ['health.watchActivityByWatch', itself],
  ['glimra.store', ({ uid, ts, start, type }) => uid || `an-${ts ?? start}-${type ?? 'fast'}`],
  ['glimra.recentFoods', byName],
  ['workoutCalendarPlan.v1', ({ uid, date, workoutName }) => uid || `${date} ${workoutName}`],
  ['race:scenarios', byName],
  ['race:stops', ({ km, hours }) => `${km} ${hours}`],
  ['activity:swimLongest', itself],
  ['bikeImportSeen.v1', itself],
  ['corvell:routeNames', itself],
]);

const asStored = { read: (text: string): string | null => text, write: (text: string | null) => text ?? '' };

/** Adds what this phone lacks. */
export async function restoreSettings(settings: ReadonlyMap<string, string>): Promise<void> {
  for (const [key, theirs] of settings) {
    const nameOf = LOGS.get(key);
    await preference(key, asStored, null).change((ours) => {
      if (ours === null) return theirs;
      return nameOf ? unitedTexts(ours, theirs, nameOf) : ours;
    });
  }
}

function unitedTexts(ours: string, theirs: string, nameOf: NameOf): string {
  try {
    return JSON.stringify(withoutDeleted(united(JSON.parse(ours), JSON.parse(theirs), nameOf), nameOf));
  } catch {
    return ours;
  }
}

/** All that either of them tells; of what both tell, ours. */
function united(ours: unknown, theirs: unknown, nameOf: NameOf): unknown {
  const nameIn = (entry: unknown) => (isRecord(entry) ? nameOf(entry) : entry);
  if (Array.isArray(ours) && Array.isArray(theirs)) {
    const known = new Set(ours.map(nameIn));
    return inTime([...ours, ...theirs.filter((entry) => !known.has(nameIn(entry)))]);
  }
  if (!isRecord(ours) || !isRecord(theirs)) return ours;
  const both = Object.keys(theirs).filter((field) => field in ours);
  return {
    ...theirs,
    ...ours,
    ...Object.fromEntries(both.map((field) => [field, united(ours[field], theirs[field], nameOf)])),
  };
}

/** Many a log is read from its end, where the latest entry stands. */
function inTime(entries: unknown[]): unknown[] {
  const timeOf = (entry: unknown) => {
    const { date, t, ts, start } = asRecord(entry);
    return (date ?? t ?? ts ?? start) as string | number | undefined;
  };
  if (entries.some((entry) => timeOf(entry) === undefined)) return entries;
  return entries.toSorted((a, b) => (timeOf(a)! < timeOf(b)! ? -1 : Number(timeOf(a)! > timeOf(b)!)));
}

/** A log may name what the user has deleted from it. */
function withoutDeleted(log: unknown, nameOf: NameOf): unknown {
  if (!isRecord(log) || !Array.isArray(log.deleted)) return log;
  const deleted = new Set(log.deleted);
  const kept = (list: unknown) =>
    Array.isArray(list) ? list.filter((entry) => !isRecord(entry) || !deleted.has(nameOf(entry))) : list;
  return Object.fromEntries(Object.entries(log).map(([field, value]) => [field, kept(value)]));
}
