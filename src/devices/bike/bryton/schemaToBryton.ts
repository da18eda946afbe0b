import { roundTo, wholeNumber } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import type { WorkoutSchema, WorkoutStep } from '../../../library/workouts/workoutSchema.ts';
import { type Intensity, intensityOf, stepEndingBy, writtenOut } from '../workoutSteps.ts';
import type { BrytonStep, BrytonWorkout } from './workoutFile.ts';

/** The rider's limits as the device has them, by which it takes targets in percent. */
export interface BrytonThresholds {
  ftp: number;
  maxHr: number;
  lthr: number;
}

type TargetKind = 'power' | 'hr' | 'speed' | 'cadence';
type Band = readonly [low: number, high: number];

const kinds: Readonly<Record<string, TargetKind>> = {
  power: 'power',
  hr: 'hr',
  pace: 'speed',
  speed: 'speed',
  cadence: 'cadence',
};

const kindOf = ({ target }: WorkoutStep): TargetKind | undefined => kinds[target?.targetName ?? ''];

/** For steps without a target of the workout's kind; in percent, or in turns a minute. */
const USUAL: Record<Intensity, Band> = {
  warmup: [50, 60],
  recovery: [45, 55],
  cooldown: [45, 55],
  work: [85, 95],
};

/** The step's target in the schema's units, paces as km/h, the lower bound first. */
function bandOf({ target }: WorkoutStep): Band | null {
  if (!target?.valueRange) return null;
  const { min, max } = target.valueRange;
  const bounds = target.targetName === 'pace' ? [60 / min, 60 / max] : [min, max];
  if (!bounds.every(Number.isFinite)) return null;
  return [Math.min(...bounds), Math.max(...bounds)];
}

/** What most of the hard steps aim at; the first one wins a tie. */
function mainKind(steps: readonly WorkoutStep[]): TargetKind {
  const counts = new Map<TargetKind, number>();
  for (const step of steps) {
    const kind = intensityOf(step) === 'work' && kindOf(step);
    if (kind) counts.set(kind, (counts.get(kind) ?? 0) + 1);
  }
  const [most] = [...counts].sort(([, one], [, other]) => other - one);
  return most?.[0] ?? 'power';
}

/** Whether steps aim at something else than the workout's one kind of target, and get what is usual for such a step. */
export function losesTargetsOnBryton(schema: WorkoutSchema): boolean {
  const steps = writtenOut(schema.steps);
  const kind = mainKind(steps);
  return steps.some((step) => (kindOf(step) ?? kind) !== kind);
}

/** The Aero 60 knows one kind of target and one kind of duration for a whole workout. */
export function schemaToBryton(
  schema: WorkoutSchema,
  thresholds: BrytonThresholds,
  heartUnit: 'mhr' | 'lthr' = 'mhr',
): BrytonWorkout {
  const steps = writtenOut(schema.steps);
  const kind = mainKind(steps);
  const units = { power: 'ftp', hr: heartUnit, speed: 'speed', cadence: 'cadence' } as const;
  const unit = units[kind];
  const bandsOf = (step: WorkoutStep) => (kindOf(step) === kind ? bandOf(step) : null);
  const fastest = Math.max(0, ...steps.map((step) => bandsOf(step)?.[1] ?? 0));
  const limits = { ftp: thresholds.ftp, mhr: thresholds.maxHr, lthr: thresholds.lthr };

  function targetOf(step: WorkoutStep): Band {
    const band = bandsOf(step);
    if (unit === 'speed') {
      const [low, high] = band ?? [0, fastest];
      return [roundTo(low, 1), roundTo(high, 1)];
    }
    if (band && unit === 'cadence') return [wholeNumber(band[0]), wholeNumber(band[1])];
    const limit = unit !== 'cadence' && limits[unit];
    if (!band || !limit) return USUAL[intensityOf(step)];
    return [wholeNumber((band[0] / limit) * 100), wholeNumber((band[1] / limit) * 100)];
  }

  return {
    name: schema.name || 'Workout',
    unit,
    basedOn: 'range',
    intervalMode: intervalModeOf(steps),
    steps: steps.map((step): BrytonStep => {
      const [low, high] = targetOf(step);
      return { intensity: intensityOf(step), duration: step.duration?.value ?? 0, low, high };
    }),
  };
}

function intervalModeOf(steps: readonly WorkoutStep[]): BrytonWorkout['intervalMode'] {
  const names = steps.flatMap(({ duration }) => duration?.durationName ?? []);
  const byDistance = names.filter((name) => name === 'distance').length;
  if (byDistance && byDistance < names.length)
    throw new Error(
      either(
        'the Aero 60 takes steps by time or by distance; this workout mixes time and distance steps',
        'l’Aero 60 prend des étapes au temps ou à la distance ; cette séance mélange les deux',
      ),
    );
  const other = names.find((name) => name !== 'time' && name !== 'distance');
  if (other)
    throw new Error(
      either(
        `the Aero 60 takes time or distance steps only; this workout has ${stepEndingBy(other)}`,
        `l’Aero 60 ne prend que des étapes au temps ou à la distance ; cette séance a ${stepEndingBy(other)}`,
      ),
    );
  return byDistance ? 'distance' : 'time';
}
