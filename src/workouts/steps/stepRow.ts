import type { WorkoutStep } from '../../library/workouts/workoutSchema.ts';

/** One step as the step editor shows it. Of a repeat marker only the type and, at its start, the count matter. */
export interface WorkoutStepRow {
  /** "warmup", "interval", "recovery", "cooldown", "repeatStart" or "repeatEnd"; imported ones may have others. */
  stepType: string;
  /** How the step ends, in the unit that the kind names: "time_min", "distance_km", "lap" … */
  durationKind: string;
  durationValue: number;
  /** A `TargetName`, or "none". */
  targetKind: string;
  /** 0 where the target is open to that side. */
  targetMin: number;
  targetMax: number;
  /** What the step aims at beside it. */
  also?: WorkoutStep['also'];
  repeatCount: number;
  /** The backlight flashes as the step begins. */
  lightStart: boolean;
  /** The backlight flashes with the beeps outside the target. */
  lightLimits: boolean;
  /** What the watch shows during the step. */
  stepText: string;
}

/** What a device takes, in the order in which the editor offers it. */
export interface DeviceCaps {
  durations: readonly string[];
  targets: readonly string[];
}

export const isMarker = ({ stepType }: Pick<WorkoutStepRow, 'stepType'>): boolean =>
  stepType === 'repeatStart' || stepType === 'repeatEnd';
