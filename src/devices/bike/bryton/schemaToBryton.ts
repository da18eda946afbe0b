import { roundTo } from '../../../base/figures.ts';
import { either } from '../../../base/language.ts';
import {
  inverted,
  type TargetName,
  targetsOf,
  type WorkoutSchema,
  type WorkoutStep,
  withTolerance,
} from '../../../library/workouts/workoutSchema.ts';
import { flatSteps, intensityOf, stepEndingBy } from '../workoutSteps.ts';
import type { BrytonProfile } from './profileFile.ts';
import type { BrytonStep, BrytonUnit, BrytonWorkout } from './workoutFile.ts';

/** The rider's limits on the device, which stores targets as percentages of them. */
export type BrytonThresholds = Pick<BrytonProfile, 'ftp' | 'maxHr' | 'lthr'>;

type TargetKind = 'power' | 'hr' | 'speed' | 'cadence';

const kinds: Readonly<Record<TargetName, TargetKind>> = {
  power: 'power',
  hr: 'hr',
  pace: 'speed',
  speed: 'speed',
  cadence: 'cadence',
};

/**
 * The range for a step without a target, in any unit. Only sprints exceed it, so a target without an upper limit
 * reaches to at least twice its lower one.
 */
const [LOWEST, HIGHEST] = [0, 200];

/**
 * The most common kind of first target among the hard steps or, if none of them has a target, among all steps. In a
 * tie, the kind that comes first wins.
 */
function mainKind(steps: readonly WorkoutStep[]): TargetKind {
  const kindsIn = (some: readonly WorkoutStep[]) =>
    some.flatMap((step) => targetsOf(step).slice(0, 1)).map(({ targetName }) => kinds[targetName]);
  const hard = kindsIn(steps.filter((step) => intensityOf(step) === 'work'));
  const found = hard.length ? hard : kindsIn(steps);
  const count = (kind: TargetKind) => found.filter((other) => other === kind).length;
  return found.toSorted((one, other) => count(other) - count(one))[0] ?? 'power';
}

interface Measure {
  kind: TargetKind;
  unit: BrytonUnit;
  /** The value that counts as 100. */
  whole: number;
}

function measureOf(
  steps: readonly WorkoutStep[],
  { ftp, maxHr, lthr }: BrytonThresholds,
  heartUnit: 'mhr' | 'lthr' = 'mhr',
): Measure {
  const kind = mainKind(steps);
  if (kind === 'power') return { kind, unit: 'ftp', whole: ftp };
  if (kind === 'hr') return { kind, unit: heartUnit, whole: heartUnit === 'mhr' ? maxHr : lthr };
  return { kind, unit: kind, whole: 100 };
}

/** Null for a step without this kind of target, or if the device doesn't know the limit that it is a percentage of. */
function targetRange(step: WorkoutStep, { kind, whole }: Measure): Pick<BrytonStep, 'low' | 'high'> | null {
  const target = targetsOf(step).find(({ targetName }) => kinds[targetName] === kind);
  if (!target || !whole) return null;
  const range = withTolerance(target.valueRange);
  const { min, max } = target.targetName === 'pace' ? inverted(range) : range;
  const inUnit = (value: number) => roundTo((value * 100) / whole, kind === 'speed' ? 1 : 0);
  const end = max || Math.max((HIGHEST * whole) / 100, 2 * min);
  return { low: inUnit(Math.min(min, end)), high: inUnit(Math.max(min, end)) };
}

/** Whether some of the steps' targets can't be sent to the device. */
export function losesTargetsOnBryton(schema: WorkoutSchema, thresholds: BrytonThresholds): boolean {
  const steps = flatSteps(schema);
  const measure = measureOf(steps, thresholds);
  return steps.some((step) => targetsOf(step).length > (targetRange(step, measure) ? 1 : 0));
}

/** Converts a planned workout. On the Aero 60, a workout has only one kind of target and one kind of duration. */
export function schemaToBryton(
  schema: WorkoutSchema,
  thresholds: BrytonThresholds,
  heartUnit?: 'mhr' | 'lthr',
): BrytonWorkout {
  const steps = flatSteps(schema);
  const measure = measureOf(steps, thresholds, heartUnit);
  return {
    name: schema.name || 'Workout',
    unit: measure.unit,
    basedOn: 'range',
    intervalMode: intervalModeOf(steps),
    steps: steps.map((step) => ({
      intensity: intensityOf(step),
      duration: step.duration?.value ?? 0,
      ...(targetRange(step, measure) ?? { low: LOWEST, high: HIGHEST }),
    })),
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
