import type { SpeedProfile } from './engine/pace.ts';

/** The answers to the planner's questions, as typed. They are kept between visits and with each saved plan. */
export interface RacePlanUi {
  /** The whole text of the route's file. */
  gpx: string;
  gpxName: string;
  startDate: string;
  startTime: string;
  eventName: string;
  baseSpeed: string;
  calibratedProfile: SpeedProfile | null;
  stopTotal: string;
  /** The app filled in the stop total, not the rider. */
  stopTotalSuggested?: boolean;
  sleep: string;
  fatigueOn: boolean;
  usualBed: string;
  usualWake: string;
  noRideOn: boolean;
  noRideFrom: string;
  noRideTo: string;
  /**
   * `limitsFrom`: the start, "07:00", for which a roadbook gives the control's
   * times. Empty once the rider types them.
   */
  controls: { label: string; km: string; hours: string; opens: string; limitsFrom?: string }[];
  plannedStops: { label: string; km: string; min: string }[];
  /** The plan takes the forecast wind into account. */
  isWindIn: boolean;
  /** Stop time in seconds, by the control's index. */
  controlOverrides: Record<string, number>;
  /** The rider has seen the plan, so the next visit starts with it and not with the first question. */
  isPlanned?: boolean;
}
