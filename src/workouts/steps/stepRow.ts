import type { WorkoutStep } from '../../library/workouts/workoutSchema.ts';

/** One step as the step editor shows it. For a repeat marker, only the type matters, and at its start the count. */
export interface WorkoutStepRow {
  /**
   * "warmup", "interval", "recovery", "cooldown", "repeatStart" or "repeatEnd". Imported steps may have other types.
   */
  stepType: string;
  /** How the step ends, in the unit that the kind names: "time_min", "distance_km", "lap" … */
  durationKind: string;
  durationValue: number;
  /** A `TargetName`, or "none". */
  targetKind: string;
  /** 0 means no limit on that side. */
  targetMin: number;
  targetMax: number;
  /** Further targets of the step. */
  also?: WorkoutStep['also'];
  repeatCount: number;
  /** The backlight flashes as the step begins. */
  lightStart: boolean;
  /** The backlight flashes with the beeps outside the target. */
  lightLimits: boolean;
  /** What the watch shows during the step. */
  stepText: string;
}

/** What a device accepts, in the order in which the editor offers it. */
export interface DeviceCaps {
  durations: readonly string[];
  targets: readonly string[];
}

export const isMarker = ({ stepType }: Pick<WorkoutStepRow, 'stepType'>): boolean =>
  stepType === 'repeatStart' || stepType === 'repeatEnd';
