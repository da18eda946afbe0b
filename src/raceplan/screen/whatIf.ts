import { wholeNumber } from '../../base/figures.ts';
import { sumOf } from '../../base/lists.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import type { PlanBody } from '../raceApi.ts';
import type { RidePlan } from './ridePlan.ts';

/** How much the rider would change; all 0 for the plan as it is. */
export interface Offsets {
  speedKmh: number;
  stopsMin: number;
  sleepH: number;
}

export const noOffsets: Offsets = { speedKmh: 0, stopsMin: 0, sleepH: 0 };

/** The request behind the shown timeline, with these changes. */
export function whatIfRequest(
  { request, timeline: { stop_time_s, controls } }: RidePlan,
  { speedKmh, stopsMin, sleepH }: Offsets,
): PlanBody {
  const changed = { ...request };
  const profile = request.athlete?.speed_profile;
  if (speedKmh && profile) {
    const base_speed_kmh = profile.base_speed_kmh + speedKmh;
    changed.athlete = { ...request.athlete, speed_profile: { ...profile, base_speed_kmh } };
  }
  if (stopsMin) {
    // If the request has a share of the riding time instead of a total, the shown stops are the total.
    const shownS = stop_time_s - sumOf(controls.map(({ wait_s = 0 }) => wait_s));
    changed.stop_total_s = Math.max(0, (request.stop_total_s ?? shownS) + stopsMin * 60);
    changed.is_total_with_planned = true;
    delete changed.stop_profile;
  }
  const { no_ride: hours } = request;
  // A rider who rests at fixed hours does so for longer each night.
  if (hours) changed.no_ride = { ...hours, end_h: (hours.end_h ?? 0) + sleepH };
  else changed.sleep_total_s = (request.sleep_total_s ?? 0) + sleepH * 3600;
  return changed;
}

export interface Difference {
  finishS: number;
  /** Null when a timeline has no closing time. */
  marginS: number | null;
  /** Controls that would be missed, but aren't in the shown plan. */
  missed: number;
}

export function differenceOf(shown: RideTimeline, changed: RideTimeline): Difference {
  const [before, after] = [shown.worst_margin_s, changed.worst_margin_s];
  const isMissed = (marginS: number | null | undefined) => typeof marginS === 'number' && marginS < 0;
  const missed = changed.controls.filter((control, i) => {
    const marginS = shown.controls[i]?.margin_s ?? null;
    return isMissed(control.margin_s) && marginS !== null && marginS >= 0;
  });
  return {
    finishS: wholeNumber(changed.elapsed_time_s - shown.elapsed_time_s),
    marginS: typeof before === 'number' && typeof after === 'number' ? wholeNumber(after - before) : null,
    missed: missed.length,
  };
}
