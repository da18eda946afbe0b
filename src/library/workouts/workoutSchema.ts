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
  target?: WorkoutTarget;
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

export interface WorkoutTarget {
  /** "none", "hr" (bpm), "pace" (min/km, decimal), "speed" (km/h), "power" (W) or "cadence" (1/min). */
  targetName: string;
  valueRange?: { min: number; max: number };
}
