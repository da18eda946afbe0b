import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import { DAY_MS, utcDay } from '../../base/calendarDays.ts';
import { either } from '../../base/language.ts';
import { createQueue } from '../../base/runs.ts';
import type { WorkoutSchema } from '../../library/workouts/workoutSchema.ts';
import { isRecord } from '../../phone/answers.ts';
import { perPhone, phone } from '../../phone/phone.ts';
import { type Form, listOf, preference } from '../../phone/preferences.ts';
import type { CompiledApp } from '../watchapps/compiledApp.ts';

/** A workout planned for a day. Which fields it has tells how it came into the plan. */
export interface WorkoutPlanEntry {
  /** "YYYY-MM-DD" */
  date: string;
  /** "07:00"; none for the whole day. */
  time?: string;
  workoutName: string;
  /** The watch's sport mode in which it runs. */
  mode?: string;
  /** The user chose the mode: it wins over one that the sport suggests. */
  modePicked?: boolean;
  workout?: WorkoutSchema;
  /** The program that guides through it on the watch; none until it was compiled. */
  compiled?: CompiledApp;
  /** None on entries from intervals.icu. */
  device?: string;
  /** The sport as intervals.icu names it. */
  sport?: string;
  /** The athlete's, on whose scale the heart rates are; none where they are on the watch's own. */
  maxHr?: number;
  /** Metres. */
  poolLength?: number;
  uid: string;
  /** Made here and mirrored to intervals.icu; false when it came from there. */
  icuOwned?: boolean;
  icuEventId?: string | number;
  /** In whose calendar the event stands. */
  icuAthlete?: string;
  /** An own entry as it is now hasn't reached intervals.icu yet. */
  icuUnsent?: boolean;
  /** Changed here after it came from intervals.icu: an import leaves it as it is. */
  edited?: boolean;
  /** Its day there, once it was changed here: until then an import would bring it again. */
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

/** JSON in which programs stand as base64 text. */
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
  // Every change names its entry.
  const entry = { ...stored, uid: stored.uid || `${stored.date} ${stored.workoutName}` };
  const binary = programOf(compiled?.binary);
  return compiled && binary ? { ...entry, compiled: { ...compiled, binary } } : entry;
}

/** Another phone's backup brings the events that this one has imported, too. */
const isFirstOfEvent = ({ icuEventId }: WorkoutPlanEntry, at: number, plan: WorkoutPlan): boolean =>
  !icuEventId || plan.findIndex((other) => String(other.icuEventId) === String(icuEventId)) === at;

/** None when nobody can read it: such a workout waits to be compiled again. */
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
/** Whoever opens the calendar right after a change reads the plan with it. */
const inTurn = perPhone(createQueue);

function withoutOld(plan: WorkoutPlan): WorkoutPlan {
  const oldest = utcDay(phone().clock.now() - KEPT_MS);
  const kept = plan.filter(({ date, eventDate = '' }) => date >= oldest || eventDate >= oldest);
  return kept.length < plan.length ? kept : plan;
}

/**
 * In the order in which the entries were added; what is older than a week leaves the store. Rejects when nobody can tell
 * what is planned: that is no empty plan.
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

/** The same, empty when it can't be read. Nothing in the app calls this yet. */
export const loadPlan = (): Promise<WorkoutPlan> => readPlan().catch(() => []);

export type PlanEdit = (plan: WorkoutPlan) => WorkoutPlan;

/** In place of the entry with the same uid, or behind all others. */
export const putEntry =
  (entry: WorkoutPlanEntry): PlanEdit =>
  (plan) =>
    plan.some(({ uid }) => uid === entry.uid)
      ? plan.map((other) => (other.uid === entry.uid ? entry : other))
      : [...plan, entry];

/** Nothing happens when the entry has gone. */
export const changeEntry =
  (uid: string, changes: Partial<WorkoutPlanEntry>): PlanEdit =>
  (plan) =>
    plan.map((entry) => (entry.uid === uid ? { ...entry, ...changes } : entry));

export const dropEntry =
  (uid: string): PlanEdit =>
  (plan) =>
    plan.filter((entry) => entry.uid !== uid);

/**
 * Makes a change in the stored plan, whatever the screen has read of it: a plan that can't be read at the moment is
 * never replaced by an empty one. Never fails.
 */
export async function savePlan(edit: PlanEdit): Promise<void> {
  await inTurn()(() => storedPlan.change(edit)).catch(() => {});
}
