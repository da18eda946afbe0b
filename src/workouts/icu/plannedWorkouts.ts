import { messageOf } from '../../app/errors.ts';
import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type {
  WorkoutDuration,
  WorkoutSchema,
  WorkoutStep,
  WorkoutTarget,
} from '../../library/workouts/workoutSchema.ts';
import { type Answer, asRecord, firstRecord, isRecord, numberOr0, records } from '../../phone/answers.ts';
import { intervalsAnswer, intervalsRecords, workoutsPath } from '../../services/intervalsClient.ts';
import { MOST_REPEATS, tooManyRepeats } from '../steps/workoutProblem.ts';
import { heartFor, karvonenRescale, resolveZonesIntoHr } from './heartRates.ts';

/** Reads the workouts that are planned on intervals.icu. */

export interface IcuWorkoutEntry {
  date: string;
  mode: string;
  name: string;
  workout: WorkoutSchema;
  /** As intervals.icu names it. */
  sport?: string;
  eventId?: string | number;
  externalId?: string;
  /** A step aims at a share of something that intervals.icu doesn't know of the athlete. */
  lacksTargets?: boolean;
}

export interface SkippedWorkout {
  date: string;
  name: string;
  reason: string;
  eventId?: string | number;
}

/** What the watch reckons with, in beats a minute. */
export interface WatchHeart {
  maxHr?: number;
  restHr?: number;
}

type Rescale = (hr: number) => number;

/** Rejects when intervals.icu can't be asked; a workout that nobody can follow is skipped. */
export async function fetchIntervalsWorkouts(
  oldest: string,
  newest: string,
  mode: string,
  watch: WatchHeart,
): Promise<{ entries: IcuWorkoutEntry[]; skipped: SkippedWorkout[] }> {
  const athlete = firstRecord(await intervalsAnswer('/athlete/{me}', '/athlete'));
  // Only then does it tell watts, beats and speeds in place of percents and zones.
  const events = await intervalsRecords(`${workoutsPath(oldest, newest)}&resolve=true`, '/events');

  const entries: IcuWorkoutEntry[] = [];
  const skipped: SkippedWorkout[] = [];
  for (const event of events) {
    const date = String(event.start_date_local ?? '').slice(0, 10);
    const name = String(event.name || 'Workout');
    try {
      entries.push({ date, mode, name, ...fromEvent(event, name, athlete.sportSettings, watch) });
    } catch (error) {
      skipped.push({ date, name, reason: messageOf(error), eventId: eventIdOf(event) });
    }
  }
  return { entries, skipped };
}

const eventIdOf = ({ id }: Answer) => (id ?? undefined) as IcuWorkoutEntry['eventId'];

function fromEvent(event: Answer, name: string, sportSettings: unknown, watch: WatchHeart) {
  const steps = records(asRecord(event.workout_doc).steps);
  if (!steps.length) throw new Error(either('no steps', 'aucune étape'));
  const sport = event.type ? String(event.type) : undefined;
  const heart = heartFor(sport, sportSettings);
  const inBeats = resolveZonesIntoHr(steps, heart, watch.restHr);
  const workout = convertWorkout(inBeats, name, heart.maxHr, watch);
  const isSwim = /swim/i.test(sport ?? '');
  return {
    workout: isSwim ? withoutTargets(workout) : workout,
    lacksTargets: !isSwim && inBeats.some(lacksTarget),
    sport,
    eventId: eventIdOf(event),
    externalId: event.external_id ? String(event.external_id) : undefined,
  };
}

/** In the water no device watches over them. */
const withoutTargets = (workout: WorkoutSchema): WorkoutSchema => ({
  ...workout,
  steps: workout.steps.map((step) => (step.target ? { ...step, target: { targetName: 'none' } } : step)),
});

const lacksTarget = (step: Answer): boolean =>
  Array.isArray(step.steps)
    ? records(step.steps).some(lacksTarget)
    : [step.power, step.hr, step.pace, step.cadence].some(isRecord) &&
      targetOf(step, wholeNumber).targetName === 'none';

export function convertWorkout(
  steps: readonly Answer[],
  name: string,
  sourceMaxHr: number | undefined,
  { maxHr, restHr }: WatchHeart,
): WorkoutSchema {
  if (!steps.length) throw new Error(either('no steps in this workout', 'aucune étape dans cette séance'));
  const rescale = (hr: number) => {
    // The lowest zone begins at 0 there.
    const beats = Math.max(hr, restHr ?? 0);
    // Where one of the scales isn't known, a beat is a beat.
    return sourceMaxHr && maxHr && restHr
      ? karvonenRescale(beats, sourceMaxHr, maxHr, restHr)
      : wholeNumber(beats);
  };
  return { name, steps: convertSteps(steps, rescale) };
}

const convertSteps = (steps: readonly Answer[], rescale: Rescale): WorkoutStep[] =>
  steps.flatMap((step) => {
    if (!Array.isArray(step.steps)) return convertStep(step, rescale);
    const inner = records(step.steps);
    if (inner.some((one) => Array.isArray(one.steps))) {
      throw new Error(
        either(
          'a repeat inside a repeat doesn’t fit the watch',
          'une répétition dans une autre ne passe pas sur la montre',
        ),
      );
    }
    const block = inner.map((one) => convertStep(one, rescale));
    const times = Math.trunc(numberOr0(step.reps ?? 1));
    if (times <= 1) return block;
    if (times > MOST_REPEATS) throw new Error(tooManyRepeats());
    return [
      { type: { typeName: 'repeatStart', value: times } },
      ...block,
      { type: { typeName: 'repeatEnd' } },
    ];
  });

function convertStep(step: Answer, rescale: Rescale): WorkoutStep {
  const text = String(step.text ?? '').trim();
  return {
    type: { typeName: typeOf(step, text) },
    duration: durationOf(step),
    target: targetOf(step, rescale),
    ...(text && { text }),
  };
}

/** Beside a distance, and beside the Lap button, the service tells how long it expects the step to take. */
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

/** Words of a step's text that tell what it is, without accents; the first type that has one counts. */
const TYPE_WORDS: [type: string, words: RegExp][] = [
  ['warmup', /\b(warm|wu\b|echauf)/],
  ['cooldown', /\b(cool|cd\b|retour au calme)/],
  [
    'recovery',
    /\b(walk|rest\b(?! of)|recover|rec\b|recup|easy|repos\b|facile|marche|trot|souple|relache|tranquille)/,
  ],
];

/** What the author calls the step goes before what its words suggest. */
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
  const plain = text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
  return (
    INTENSITY_TYPES[String(intensity ?? '').toLowerCase()] ??
    TYPE_WORDS.find(([, words]) => words.test(plain))?.[0] ??
    'interval'
  );
}

const band = (targetName: string, start: number, end: number): WorkoutTarget => ({
  targetName,
  valueRange: { min: Math.min(start, end), max: Math.max(start, end) },
});

const isGiven = (value: unknown) => value !== null && value !== undefined;
/** Minutes a kilometre, in hundredths, at so many metres a second. */
const paceOf = (speedMps: number) => wholeNumber((1000 / 60 / speedMps) * 100) / 100;

/** One value, or a range. */
function boundsOf(target: unknown): { start: number; end: number } | null {
  const { value, start, end } = asRecord(target);
  const first = start ?? value;
  return isGiven(first) ? { start: numberOr0(first), end: numberOr0(end ?? first) } : null;
}

/** What intervals.icu made of the athlete's own values goes before what the author wrote. */
function targetOf(step: Answer, rescale: Rescale): WorkoutTarget {
  const hr = boundsOf(step._hr);
  if (hr) {
    const isOnScale = asRecord(step._hr).startIsWatchRest === true;
    return band('hr', isOnScale ? hr.start : rescale(hr.start), rescale(hr.end));
  }
  const power = boundsOf(step._power);
  if (power) return band('power', wholeNumber(power.start), wholeNumber(power.end));
  const pace = boundsOf(step._pace);
  if (pace && pace.start > 0 && pace.end > 0) return band('pace', paceOf(pace.start), paceOf(pace.end));

  const written = [
    ['power', 'w', wholeNumber],
    ['hr', 'bpm', rescale],
    ['cadence', 'rpm', wholeNumber],
  ] as const;
  for (const [name, units, toWhole] of written) {
    const bounds = asRecord(step[name]).units === units && boundsOf(step[name]);
    if (bounds) return band(name, toWhole(bounds.start), toWhole(bounds.end));
  }
  return { targetName: 'none' };
}
