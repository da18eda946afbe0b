/**
 * The one shape of a structured workout: what the calendar plans, what bike computers and watches are given, and, as
 * JSON, what the compiler site takes.
 */
export interface WorkoutSchema {
  name: string;
  steps: WorkoutStep[];
}

/** The steps between a "repeatStart" and the next "repeatEnd" run as often as the former's value says. */
export interface WorkoutStep {
  /** "warmup", "interval", "recovery", "cooldown", "rest", "repeatStart" or "repeatEnd". */
  type: { typeName: string; value?: number };
  /** Missing on repeat markers only. */
  duration?: WorkoutDuration;
  /** The one that a device watches over where it can watch over no more. */
  target?: WorkoutTarget;
  /** All others. */
  also?: readonly WorkoutTarget[];
  /** What the watch shows during the step. */
  text?: string;
  /**
   * The backlight flashes as the step begins, and outside the target; an interval app beeps, too. Missing, the second
   * counts as off, the others as on.
   */
  notify?: { light: boolean; limitLight: boolean; beep?: boolean };
}

export interface WorkoutDuration {
  /** "time" (s), "distance" (m), "lap", "energy" (kcal), "ascent" (m), "hr_above" or "hr_below" (bpm). */
  durationName: string;
  value: number;
}

/**
 * The steps as they are done, with every repeat written out, as often as `rounds` makes of its count. One that is never
 * closed ends with the workout, and an end without a start counts for nothing.
 */
export function writtenOut(steps: readonly WorkoutStep[], rounds = (count = 1) => count): WorkoutStep[] {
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

/** What a step can aim at: bpm, min/km (decimal), km/h, W, turns a minute. For a new one, the types lead to each device. */
export type TargetName = 'hr' | 'pace' | 'speed' | 'power' | 'cadence';

/** Something for each of them, looked up by whatever a step names. */
export type ByTarget<T> = Readonly<Record<string, T> & Record<TargetName, T>>;

/** In the athlete's own watts, beats and paces. */
export interface WorkoutTarget {
  /** A `TargetName`, or "none". */
  targetName: string;
  valueRange?: ValueRange;
}

/** An open one begins at 0, or has no `max`. */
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

/** Paces as speeds, and speeds as paces: the fastest pace is the smallest number. */
export const turnedOver = ({ min, max }: ValueRange): ValueRange => ({
  min: max ? 60 / max : 0,
  ...(min && { max: 60 / min }),
});

/** To each side. */
const TOLERANCE = 0.05;
/** Of a zone's middle: the zones of a plan are wider, also the narrow ones of the heart. */
const NARROWEST = 0.03;

/** As a device that beeps outside the limits has to get it: nobody holds a single value, or keeps within so little. */
export function withTolerance(range: ValueRange): ValueRange {
  const { min, max } = range;
  if (!min || !max) return range;
  const middle = (min + max) / 2;
  if (Math.abs(max - min) >= NARROWEST * middle) return range;
  return { min: middle * (1 - TOLERANCE), max: middle * (1 + TOLERANCE) };
}
