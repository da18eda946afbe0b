import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { DAY_MS, utcDay } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { createQueue } from '../../base/runs.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import { isRecord } from '../../phone/answers.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { type Form, listOf, preference } from '../../phone/preferences.ts';
import type { CompiledApp } from '../watchapps/compiledApp.ts';

/** A workout planned for a day. Its fields depend on how it came into the plan. */
export interface WorkoutPlanEntry {
  /** "YYYY-MM-DD" */
  date: string;
  /** "07:00". Missing for the whole day. */
  time?: string;
  workoutName: string;
  /** The watch's sport mode in which it runs. */
  mode?: string;
  /** The user chose the mode, so it takes precedence over one that the sport suggests. */
  modePicked?: boolean;
  workout?: WorkoutSchema;
  /** The program that guides through it on the watch. Missing until it has been compiled. */
  compiled?: CompiledApp;
  /** Missing for entries from intervals.icu. */
  device?: string;
  /** The sport's name on intervals.icu. */
  sport?: string;
  /** The athlete's maximum to which the heart rates refer. Missing where they refer to the watch's own. */
  maxHr?: number;
  /** Metres. */
  poolLength?: number;
  uid: string;
  /** True when it was made here and is mirrored to intervals.icu. False when it came from there. */
  icuOwned?: boolean;
  icuEventId?: string | number;
  /** The athlete whose calendar has the event. */
  icuAthlete?: string;
  /** The latest version of an entry made here hasn't reached intervals.icu yet. */
  icuUnsent?: boolean;
  /** Changed here after it was imported from intervals.icu, so another import leaves it as it is. */
  edited?: boolean;
  /**
   * Its date on intervals.icu, set once it was changed here. Until that day has passed, an import would bring it back.
   */
  eventDate?: string;
}

export type WorkoutPlan = readonly WorkoutPlanEntry[];

export function byDate(a: WorkoutPlanEntry, b: WorkoutPlanEntry): number {
  const [one, other] = [a, b].map(({ date, time = '' }) => date + time);
  return one! < other! ? -1 : Number(one! > other!);
}

const KEPT_MS = 7 * DAY_MS;

const stored = listOf(
  (value): value is WorkoutPlanEntry => isRecord(value) && typeof value.date === 'string',
);

/** JSON with programs as base64 text. */
const planForm: Form<WorkoutPlan> = {
  read: (text) => stored.read(text)?.map(readEntry).filter(isFirstOfEvent),
  write: (plan) =>
    JSON.stringify(
      plan.map(({ compiled, ...entry }) =>
        compiled ? { ...entry, compiled: { ...compiled, binary: bytesToBase64(compiled.binary) } } : entry,
      ),
    ),
};

function readEntry({ compiled, ...stored }: WorkoutPlanEntry): WorkoutPlanEntry {
  // Every change refers to its entry by uid, so each entry needs one.
  const entry = { ...stored, uid: stored.uid || `${stored.date} ${stored.workoutName}` };
  const binary = programOf(compiled?.binary);
  return compiled && binary ? { ...entry, compiled: { ...compiled, binary } } : entry;
}

/** A backup from another phone may contain events that this phone has also imported. */
const isFirstOfEvent = ({ icuEventId }: WorkoutPlanEntry, at: number, plan: WorkoutPlan): boolean =>
  !icuEventId || plan.findIndex((other) => String(other.icuEventId) === String(icuEventId)) === at;

/** Returns null when the program can't be read. The workout then waits to be compiled again. */
function programOf(binary: unknown): Uint8Array | null {
  if (Array.isArray(binary)) return Uint8Array.from(binary);
  try {
    return typeof binary === 'string' ? base64ToBytes(binary) : null;
  } catch {
    return null;
  }
}

const PLAN_KEY = 'workoutCalendarPlan.v1';
const storedPlan = preference(PLAN_KEY, planForm, []);
/** Makes sure that a calendar opened right after a change reads the plan with that change. */
const inTurn = perPhone(createQueue);

function withoutOld(plan: WorkoutPlan): WorkoutPlan {
  const oldest = utcDay(phone().clock.now() - KEPT_MS);
  const kept = plan.filter(({ date, eventDate = '' }) => date >= oldest || eventDate >= oldest);
  return kept.length < plan.length ? kept : plan;
}

/**
 * Returns the entries in the order in which they were added, and deletes those older than a week. Rejects when the plan
 * can't be read: that doesn't mean that it is empty.
 */
export const readPlan = (): Promise<WorkoutPlan> =>
  inTurn()(async () => {
    const text = await phone().preferences.getItem(PLAN_KEY);
    const plan = text === null ? [] : planForm.read(text);
    if (!plan) {
      throw new Error(
        either('Your training program can’t be read.', 'Votre programme d’entraînement est illisible.'),
      );
    }
    const kept = withoutOld(plan);
    if (kept !== plan) await storedPlan.change(withoutOld).catch(() => {});
    return kept;
  });

/** Like `readPlan`, but returns an empty plan when it can't be read. Nothing in the app calls this yet. */
export const loadPlan = (): Promise<WorkoutPlan> => readPlan().catch(() => []);

export type PlanEdit = (plan: WorkoutPlan) => WorkoutPlan;

/** Replaces the entry with the same uid, or adds the entry at the end. */
export const putEntry =
  (entry: WorkoutPlanEntry): PlanEdit =>
  (plan) =>
    plan.some(({ uid }) => uid === entry.uid)
      ? plan.map((other) => (other.uid === entry.uid ? entry : other))
      : [...plan, entry];

/** Does nothing when the entry is gone. */
export const changeEntry =
  (uid: string, changes: Partial<WorkoutPlanEntry>): PlanEdit =>
  (plan) =>
    plan.map((entry) => (entry.uid === uid ? { ...entry, ...changes } : entry));

export const dropEntry =
  (uid: string): PlanEdit =>
  (plan) =>
    plan.filter((entry) => entry.uid !== uid);

/**
 * Changes the stored plan, whatever the screen has read. A plan that can't be read at the moment is never replaced by
 * an empty one. Never fails.
 */
export async function savePlan(edit: PlanEdit): Promise<void> {
  await inTurn()(() => storedPlan.change(edit)).catch(() => {});
}
