/**
 * The common format of structured workouts. The calendar plans them, bike computers and watches receive them, and the
 * compiler site takes them as JSON.
 */
export interface WorkoutSchema {
  name: string;
  steps: WorkoutStep[];
}

/**
 * The steps between a "repeatStart" and the next "repeatEnd" are repeated as often as the value of the "repeatStart"
 * says.
 */
export interface WorkoutStep {
  /** "warmup", "interval", "recovery", "cooldown", "rest", "repeatStart" or "repeatEnd". */
  type: { typeName: string; value?: number };
  /** Missing on repeat markers only. */
  duration?: WorkoutDuration;
  /** The target that counts on devices that can only watch one. */
  target?: WorkoutTarget;
  /** All other targets. */
  also?: readonly WorkoutTarget[];
  /** What the watch shows during the step. */
  text?: string;
  /**
   * `light`: the backlight flashes when the step begins. `limitLight`: it flashes outside the target. `beep`: an
   * interval app beeps. If `notify` is missing, `limitLight` counts as off, the others as on.
   */
  notify?: { light: boolean; limitLight: boolean; beep?: boolean };
}

export interface WorkoutDuration {
  /** "time" (s), "distance" (m), "lap", "energy" (kcal), "ascent" (m), "hr_above" or "hr_below" (bpm). */
  durationName: string;
  value: number;
}

/**
 * The steps as they are done, with every repeat written out. `rounds` turns a repeat's value into its number of rounds.
 * A repeat without an end ends with the workout, and an end without a start is ignored.
 */
export function expandRepeats(steps: readonly WorkoutStep[], rounds = (count = 1) => count): WorkoutStep[] {
  const whole: WorkoutStep[] = [];
  const open: { times: number; steps: WorkoutStep[] }[] = [];
  const current = () => open.at(-1)?.steps ?? whole;
  const close = () => {
    const block = open.pop();
    for (let time = 1; block && time <= block.times; time++) current().push(...block.steps);
  };
  for (const step of steps) {
    const { typeName, value } = step.type;
    if (typeName === 'repeatStart') open.push({ times: rounds(value), steps: [] });
    else if (typeName === 'repeatEnd') close();
    else current().push(step);
  }
  while (open.length) close();
  return whole;
}

/**
 * What a step can aim at: bpm, min/km (decimal), km/h, W, turns a minute. After you add one, type errors show where
 * each device needs it.
 */
export type TargetName = 'hr' | 'pace' | 'speed' | 'power' | 'cadence';

/** A value for each target, looked up by the name in a step. */
export type ByTarget<T> = Readonly<Record<string, T> & Record<TargetName, T>>;

/** A target in the athlete's own watts, beats and paces. */
export interface WorkoutTarget {
  /** A `TargetName`, or "none". */
  targetName: string;
  valueRange?: ValueRange;
}

/** An open range starts at 0, or has no `max`. */
export interface ValueRange {
  min: number;
  max?: number;
}

export interface AimedTarget extends Required<WorkoutTarget> {
  targetName: TargetName;
}

/** All targets of a step, the most important first. */
export const targetsOf = ({ target, also = [] }: WorkoutStep): AimedTarget[] =>
  [target, ...also].filter((one): one is AimedTarget => one?.valueRange !== undefined);

/** Converts paces to speeds, and speeds to paces. The fastest pace is the smallest number. */
export const inverted = ({ min, max }: ValueRange): ValueRange => ({
  min: max ? 60 / max : 0,
  ...(min && { max: 60 / min }),
});

/** Added to each side, as a share of the range's middle. */
const TOLERANCE = 0.05;
/** As a share of the range's middle. The zones of a plan are wider, even the narrow heart-rate zones. */
const NARROWEST = 0.03;

/**
 * Widens narrow ranges for devices that beep outside the limits: nobody can hold a single value, or stay that close to
 * it.
 */
export function withTolerance(range: ValueRange): ValueRange {
  const { min, max } = range;
  if (!min || !max) return range;
  const middle = (min + max) / 2;
  if (Math.abs(max - min) >= NARROWEST * middle) return range;
  return { min: middle * (1 - TOLERANCE), max: middle * (1 + TOLERANCE) };
}
