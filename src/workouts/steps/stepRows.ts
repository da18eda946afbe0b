/*
 * Builds the editor's default rows and translates rows to the steps of a workout and back. Rows
 * hold a number in the unit the user chose, while a workout holds whole base units such as seconds
 * and metres, so one table of units serves both directions. Pool lengths are outside that table
 * because their unit depends on the pool: pass the same pool length both ways, or the distances
 * change. Repeats are flat marker rows in the list, and their pairing has to be checked
 * separately.
 */
import { wholeNumber } from '../../base/figures.ts';
import type {
  ValueRange,
  WorkoutDuration,
  WorkoutSchema,
  WorkoutStep,
} from '../../library/workouts/workoutSchema.ts';
import { numberOr0 } from '../../phone/answers.ts';
import type { WorkoutStepRow } from './stepRow.ts';
import { lengthsFor, type SwimKind } from './swimWords.ts';

/** Converts the editor's rows to a workout and back. */

const POOL_LENGTH_M = 25;

/**
 * Members that a type doesn't use are filled in too, so a row can change its type in the editor
 * without gaps. The count of 3 has an effect only once the row is a repeat start.
 */
export const defaultStep = (stepType: string, minutes = 10): WorkoutStepRow => ({
  stepType,
  durationKind: 'time_min',
  durationValue: minutes,
  targetKind: 'none',
  targetMin: 0,
  targetMax: 0,
  repeatCount: 3,
  lightStart: true,
  lightLimits: false,
  stepText: '',
});

export const defaultSteps = (): WorkoutStepRow[] => [
  defaultStep('warmup', 10),
  defaultStep('repeatStart'),
  defaultStep('interval', 4),
  defaultStep('recovery', 2),
  defaultStep('repeatEnd'),
  defaultStep('cooldown', 5),
];

/** Whether each repeat has a start and an end, and no repeat is inside another. */
export function repeatsBalanced(rows: readonly WorkoutStepRow[]): boolean {
  let open = 0;
  for (const { stepType } of rows) {
    if (stepType === 'repeatStart') open++;
    if (stepType === 'repeatEnd') open--;
    // Checked after each row, not just at the end: an end before its start would otherwise cancel
    // out to 0, and a nested repeat would go unnoticed.
    if (open < 0 || open > 1) return false;
  }
  return open === 0;
}

export const toWorkout = (
  name: string,
  rows: readonly WorkoutStepRow[],
  poolLength = POOL_LENGTH_M,
): WorkoutSchema => ({
  name: name.trim() || 'Workout',
  steps: rows.map((row) => toSchema(row, poolLength)),
});

/** The members are in the order of the JSON that the compiler site gets. */
export function toSchema(row: WorkoutStepRow, poolLength = POOL_LENGTH_M): WorkoutStep {
  const { stepType, targetKind } = row;
  if (stepType === 'repeatStart') {
    // The count is rounded and kept at 1 or more, so 0 or a negative number gives one round.
    return { type: { typeName: stepType, value: Math.max(1, wholeNumber(row.repeatCount)) } };
  }
  if (stepType === 'repeatEnd') return { type: { typeName: stepType } };
  // Without a target there is no range, and the light at the limits is switched off even if the
  // row still has it ticked.
  const hasTarget = targetKind !== 'none';
  return {
    type: { typeName: stepType },
    duration: toDuration(row, poolLength),
    target: {
      targetName: targetKind,
      ...(hasTarget && { valueRange: rangeOf(row) }),
    },
    ...(row.also && { also: row.also }),
    ...(row.stepText && { text: row.stepText }),
    notify: { light: row.lightStart !== false, limitLight: hasTarget && row.lightLimits === true },
  };
}

/** The limits may be typed in either order: for paces, the faster one is the smaller number. */
function rangeOf({ targetMin, targetMax }: WorkoutStepRow): ValueRange {
  const limits = [numberOr0(targetMin), numberOr0(targetMax)] as const;
  // A maximum of 0 means no upper limit and is left out, as in 150 and 0, which give only min 150.
  // With 0 and 150 the minimum stays in as 0. Sorting before this check would turn a lone lower
  // limit into an upper one.
  return limits[1] ? { min: Math.min(...limits), max: Math.max(...limits) } : { min: limits[0] };
}

/** What the editor's kinds are called in a workout, with the largest unit first. */
const DURATIONS: [kind: string, durationName: string, unit: number][] = [
  ['time_min', 'time', 60],
  ['time_s', 'time', 1],
  ['distance_km', 'distance', 1000],
  ['distance_m', 'distance', 1],
  ['lap', 'lap', 1],
  ['energy_kcal', 'energy', 1],
  ['hr_above', 'hr_above', 1],
  ['hr_below', 'hr_below', 1],
  ['ascent_m', 'ascent', 1],
];

function toDuration({ durationKind, durationValue }: WorkoutStepRow, poolLength: number): WorkoutDuration {
  // Nothing is measured for a lap step, so a number left over from another kind is replaced by 1.
  if (durationKind === 'lap') return { durationName: 'lap', value: 1 };
  const [, durationName = 'ascent', unit = 1] =
    durationKind === 'lengths'
      ? ['', 'distance', poolLength]
      : (DURATIONS.find(([kind]) => kind === durationKind) ?? []);
  // Multiply first and round afterwards: 1.5 min are 90 s, whereas rounding first would lose the
  // half minute. Three lengths of 33.33 m become 100 m in the same way.
  return { durationName, value: wholeNumber(numberOr0(durationValue) * unit) };
}

export function fromSchema(
  step: WorkoutStep,
  swim: SwimKind = '',
  poolLength = POOL_LENGTH_M,
): WorkoutStepRow {
  const { type, duration, target, also, text = '', notify } = step;
  const row = defaultStep(type.typeName);
  // A missing count and a count of 0 both show as 2.
  if (type.typeName === 'repeatStart') return { ...row, repeatCount: type.value || 2 };
  if (type.typeName === 'repeatEnd') return row;
  const [durationKind, durationValue] = fromDuration(duration, swim, poolLength);
  // Missing notify members take the same defaults as in toSchema: the light at the start is on
  // unless it is false, and the one at the limits is off unless it is true.
  return {
    ...row,
    durationKind,
    durationValue,
    targetKind: target?.targetName ?? 'none',
    targetMin: target?.valueRange?.min ?? 0,
    targetMax: target?.valueRange?.max ?? 0,
    ...(also && { also }),
    repeatCount: 0,
    lightStart: notify?.light !== false,
    lightLimits: notify?.limitLight === true,
    stepText: text,
  };
}

function fromDuration(
  duration: WorkoutDuration | undefined,
  swim: SwimKind,
  poolLength: number,
): [kind: string, value: number] {
  const { durationName = '', value = 0 } = duration ?? {};
  const inPool = swim === 'pool' && durationName === 'distance';
  const lengths = inPool ? lengthsFor(value, poolLength) : null;
  if (lengths !== null) return ['lengths', lengths];
  // A pool distance that isn't a whole number of lengths stays in metres, even 1000 m in a 33 m
  // pool, because the pool choices don't include kilometres.
  if (inPool) return ['distance_m', value];
  // Relies on DURATIONS listing the larger unit first: 120 matches minutes before seconds, and 90
  // skips minutes because of its remainder. A step without a duration matches nothing and becomes
  // 0 s.
  const [kind = 'time_s', , unit = 1] =
    DURATIONS.find(([, name, unit]) => name === durationName && value % unit === 0) ?? [];
  return [kind, value / unit];
}
