import { messageOf } from '../../app/errors.ts';
import { roundTo, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { unaccented } from '../../base/letters.ts';
import { isSwim } from '../../library/sports/fitSports.ts';
import type {
  WorkoutDuration,
  WorkoutSchema,
  WorkoutStep,
  WorkoutTarget,
} from '../../library/workouts/workoutSchema.ts';
import { type Answer, asRecord, firstRecord, numberOr0, records } from '../../phone/answers.ts';
import { intervalsAnswer, intervalsRecords, workoutsPath } from '../../services/intervalsClient.ts';
import { MOST_REPEATS, tooManyRepeats } from '../steps/workoutProblem.ts';
import { heartFor, resolveZonesIntoHr } from './heartRates.ts';

/** Reads the workouts that are planned on intervals.icu. */

/** What the calendar on intervals.icu says about a workout, apart from its steps. */
export interface PlannedEvent {
  date: string;
  /** "07:00". Missing for the whole day. */
  time?: string;
  name: string;
  eventId?: string | number;
  externalId?: string;
  /** The sport's name on intervals.icu. */
  sport?: string;
}

export interface IcuWorkoutEntry extends PlannedEvent {
  workout: WorkoutSchema;
  /** The athlete's maximum in this sport. */
  maxHr?: number;
  /** A target is relative to a value of the athlete that intervals.icu doesn't know. */
  lacksTargets?: boolean;
  /** A step was meant to go gradually from one value to another. */
  hasRamps?: boolean;
}

export interface SkippedWorkout extends PlannedEvent {
  reason: string;
}

/** Rejects when intervals.icu can't be asked. Workouts that nobody can follow are skipped. */
export async function fetchIntervalsWorkouts(
  oldest: string,
  newest: string,
): Promise<{ entries: IcuWorkoutEntry[]; skipped: SkippedWorkout[] }> {
  const athlete = firstRecord(await intervalsAnswer('/athlete/{me}', '/athlete'));
  // Only with `resolve=true` does it return watts, beats and speeds instead of percentages and zones.
  const events = await intervalsRecords(`${workoutsPath(oldest, newest)}&resolve=true`, '/events');

  const entries: IcuWorkoutEntry[] = [];
  const skipped: SkippedWorkout[] = [];
  for (const event of events) {
    const planned = plannedIn(event);
    try {
      entries.push({ ...planned, ...stepsIn(event, planned, athlete.sportSettings) });
    } catch (error) {
      skipped.push({ ...planned, reason: messageOf(error) });
    }
  }
  return { entries, skipped };
}

export function plannedIn({ start_date_local, name, id, external_id, type }: Answer): PlannedEvent {
  const start = String(start_date_local ?? '');
  const time = start.slice(11, 16);
  return {
    date: start.slice(0, 10),
    ...(time > '00:00' && { time }),
    name: String(name ?? '').trim() || 'Workout',
    eventId: (id ?? undefined) as PlannedEvent['eventId'],
    externalId: external_id ? String(external_id) : undefined,
    sport: type ? String(type) : undefined,
  };
}

function stepsIn({ workout_doc }: Answer, { name, sport }: PlannedEvent, sportSettings: unknown) {
  const { zones, maxHr } = heartFor(sport, sportSettings);
  const steps = resolveZonesIntoHr(records(asRecord(workout_doc).steps), zones);
  const { power_zones, pace_zones } =
    records(sportSettings).find(({ types }) => Array.isArray(types) && types.includes(sport)) ?? {};
  const counts = { hr: countOf(zones), power: countOf(power_zones), pace: countOf(pace_zones) };
  return {
    workout: convertWorkout(steps, name, { zones: counts, isSwim: isSwim(sport ?? '') }),
    lacksTargets: anyStep(steps, lacksTargets),
    hasRamps: anyStep(steps, ({ ramp }) => ramp === true),
    maxHr,
  };
}

const countOf = (zones: unknown) => (Array.isArray(zones) && zones.length) || undefined;

const anyStep = (steps: readonly Answer[], test: (step: Answer) => boolean): boolean =>
  steps.some((step) => test(step) || anyStep(records(step.steps), test));

/** What a step's targets depend on. */
interface Sport {
  /** The number of the athlete's zones of each kind. */
  zones?: Partial<Record<string, number>>;
  isSwim?: boolean;
}

export function convertWorkout(steps: readonly Answer[], name: string, sport: Sport = {}): WorkoutSchema {
  if (!steps.length) throw new Error(either('no steps in this workout', 'aucune étape dans cette séance'));
  return { name, steps: convertSteps(steps, sport) };
}

const convertSteps = (steps: readonly Answer[], sport: Sport): WorkoutStep[] =>
  steps.flatMap((step) => {
    if (!Array.isArray(step.steps)) return convertStep(step, sport);
    const inner = records(step.steps);
    if (inner.some((one) => Array.isArray(one.steps))) {
      throw new Error(
        either(
          'the watch can’t handle a repeat inside a repeat',
          'la montre ne gère pas une répétition dans une autre',
        ),
      );
    }
    const block = inner.map((one) => convertStep(one, sport));
    const times = Math.trunc(numberOr0(step.reps ?? 1));
    if (times <= 1) return block;
    if (times > MOST_REPEATS) throw new Error(tooManyRepeats());
    return [
      { type: { typeName: 'repeatStart', value: times } },
      ...block,
      { type: { typeName: 'repeatEnd' } },
    ];
  });

function convertStep(step: Answer, { zones = {}, isSwim: isInWater }: Sport): WorkoutStep {
  const text = String(step.text ?? '').trim();
  const targets = targetsIn(step, zones);
  // No device monitors targets in the water.
  const [target = NO_TARGET, ...also] = isInWater ? [NO_TARGET, ...targets] : targets;
  return {
    type: { typeName: typeOf(step, text) },
    duration: durationOf(step),
    target,
    ...(also.length && { also }),
    ...(text && { text }),
  };
}

/**
 * Even for steps that end by distance or with the Lap button, the service gives a duration, which is only its estimate.
 */
function durationOf(step: Answer): WorkoutDuration {
  if (step.until_lap_press === true) return { durationName: 'lap', value: 1 };
  const distance = wholeNumber(numberOr0(step.distance));
  if (distance) return { durationName: 'distance', value: distance };
  const seconds = wholeNumber(numberOr0(step.duration));
  if (seconds) return { durationName: 'time', value: seconds };
  throw new Error(
    either('a step has neither a duration nor a distance', 'une étape n’a ni durée ni distance'),
  );
}

/** Words in a step's text that show its type, without accents. The first type with a match counts. */
const TYPE_WORDS: [type: string, words: RegExp][] = [
  ['warmup', /\b(warm|wu\b|ech\b|echauf)/],
  ['cooldown', /\b(cool|cd\b|rac\b|retour au calme)/],
  [
    'recovery',
    /\b(walk|rest\b(?! of)|recover|rec\b|recup|easy|repos\b|facile|marche|trot|souple|relache|tranquille)/,
  ],
];

/** The intensity that the author chose takes precedence over the words in the text. */
const INTENSITY_TYPES: Record<string, string> = {
  warmup: 'warmup',
  cooldown: 'cooldown',
  recovery: 'recovery',
  rest: 'recovery',
  active: 'interval',
  interval: 'interval',
};

function typeOf({ warmup, cooldown, intensity }: Answer, text: string): string {
  if (warmup === true) return 'warmup';
  if (cooldown === true) return 'cooldown';
  const plain = unaccented(text).toLowerCase();
  return (
    INTENSITY_TYPES[String(intensity ?? '').toLowerCase()] ??
    TYPE_WORDS.find(([, words]) => words.test(plain))?.[0] ??
    'interval'
  );
}

const NO_TARGET: WorkoutTarget = { targetName: 'none' };

/** The most important target comes first. The values are the units that the plan uses too. */
const TARGET_UNITS = { hr: 'bpm', power: 'w', pace: '', cadence: 'rpm' };

const lacksTargets = (step: Answer): boolean =>
  Object.keys(TARGET_UNITS).filter((name) => boundsOf(step[name])).length > targetsIn(step).length;

/** Values that intervals.icu computed for the athlete take precedence over what the author wrote. */
const targetsIn = (step: Answer, zones: Sport['zones'] = {}): WorkoutTarget[] =>
  Object.entries(TARGET_UNITS).flatMap(([targetName, units]) => {
    const written = asRecord(step[targetName]);
    const bounds = boundsOf(step[`_${targetName}`]) ?? (written.units === units ? boundsOf(written) : null);
    if (!bounds) return [];
    const [min, max] = bounds;
    const zone = /_zone$/.test(String(written.units)) ? boundsOf(written)?.[1] : undefined;
    const isHighest = (zone ?? 0) >= (zones[targetName] ?? Number.POSITIVE_INFINITY);
    const valueRange =
      targetName === 'pace'
        ? { min: isHighest ? 0 : paceOf(max), ...(min && { max: paceOf(min) }) }
        : { min: wholeNumber(min), ...(!isHighest && { max: wholeNumber(max) }) };
    return { targetName, valueRange };
  });

/** Converts metres per second to minutes per kilometre, rounded to hundredths. */
const paceOf = (speedMps: number) => roundTo(1000 / 60 / speedMps, 2);

/** Returns the lower and upper bound of a value or range. Null for a target of 0, which is no target at all. */
function boundsOf(target: unknown): [min: number, max: number] | null {
  const { value, start, end } = asRecord(target);
  const bounds = [start ?? value, end ?? start ?? value].map(numberOr0);
  const max = Math.max(...bounds);
  return max > 0 ? [Math.min(...bounds), max] : null;
}
