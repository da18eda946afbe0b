import { either } from '../../base/language.ts';
import { type CalibrationRide, calibrateFromSingleRide, whyUnsuitable } from './calibration.ts';
import { type Outcome, refusal } from './outcome.ts';
import type { SpeedProfile } from './pace.ts';
import { roundHalfEven } from './rounding.ts';

/** Works out the rider's speed from one recording. */

/** The totals of a recorded ride. */
export interface RideSummary extends Pick<CalibrationRide, 'sport' | 'is_bike'> {
  dist_m?: number | null;
  /** Without any stops, if the recording shows them. */
  motion_s?: number | null;
  timer_s?: number | null;
  elapsed_s?: number | null;
  ascent_m?: number | null;
}

export type FitCalibration = Outcome<{
  profile: SpeedProfile;
  ride: { distance_km: number; ascent_m: number; moving_time_s: number };
}>;

export function calibrateFitSummary(summary: RideSummary): FitCalibration {
  const distance_km = (summary.dist_m ?? 0) / 1000;
  const elapsed_time_s = Math.trunc(summary.elapsed_s ?? 0);
  const moving_time_s = Math.trunc(summary.motion_s || summary.timer_s || 0) || elapsed_time_s;
  if (!(distance_km > 0 && moving_time_s > 0))
    return refusal(
      either(
        'this FIT file has no distance or no time',
        'ce fichier FIT n’a pas de distance ou pas de durée',
      ),
    );
  const ascent_m = summary.ascent_m ?? 0;
  const { sport, is_bike } = summary;
  const ride = { distance_km, ascent_m, moving_time_s, elapsed_time_s, sport, is_bike };
  const reason = whyUnsuitable(ride);
  if (reason) return refusal(reason);
  return {
    ok: true,
    profile: calibrateFromSingleRide(ride)!,
    ride: {
      distance_km: roundHalfEven(distance_km, 1),
      ascent_m: roundHalfEven(ascent_m),
      moving_time_s,
    },
  };
}

/** Movement is measured over this many seconds, because positions drift a little even when the rider stands still. */
const MOTION_OVER_S = 10;
const LEAST_MPS = 1;

/** How long the rider was moving, judging by the distances. Many devices keep their timer running at a stop. */
export function secondsInMotion(seconds: readonly number[], km: readonly (number | null)[]): number {
  let inMotionS = 0;
  let from = 0;
  seconds.forEach((second, i) => {
    const lengthS = second - seconds[from]!;
    if (lengthS < MOTION_OVER_S && i < seconds.length - 1) return;
    if (((km[i] ?? 0) - (km[from] ?? 0)) * 1000 >= LEAST_MPS * lengthS) inMotionS += lengthS;
    from = i;
  });
  return inMotionS;
}
