import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { atHour } from '../engine/noRideHours.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { diffSeconds, hourOf, parseIso } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';

type PlannedStop = RacePlanUi['plannedStops'][number];

/** So near to the finish, riders eat there. */
const NEARLY_HOME_S = 3600;

/** A lunch and a dinner, at the first controls reached in the afternoon and in the evening. */
export function mealStops(timeline: RideTimeline): PlannedStop[] {
  const [lunchKm, dinnerKm] = [kmAtHour(timeline, 13), kmAtHour(timeline, 20)];
  return [
    ...(lunchKm ? [{ label: either('Lunch', 'Déjeuner'), km: String(lunchKm), min: '30' }] : []),
    ...(dinnerKm > lunchKm ? [{ label: either('Dinner', 'Dîner'), km: String(dinnerKm), min: '40' }] : []),
  ];
}

/** 0 when the rider is home by then. */
function kmAtHour({ start_dt, controls }: RideTimeline, hour: number): number {
  const onTheWay = controls.slice(0, -1);
  const control = onTheWay.find(({ arrival_dt }) => hourOf(parseIso(arrival_dt)) >= hour);
  if (control) return wholeNumber(control.distance_km);

  // Between the last control and the finish.
  const [last, finish] = [onTheWay.at(-1), controls.at(-1)!];
  const fromKm = last?.distance_km ?? 0;
  const [from, to] = [parseIso(last?.depart_dt ?? start_dt ?? ''), parseIso(finish.arrival_dt)];
  if (last && hourOf(from) >= hour) return wholeNumber(fromKm);
  const mealtime = atHour(from, hour);
  if (diffSeconds(to, mealtime) < NEARLY_HOME_S) return 0;
  const part = diffSeconds(mealtime, from) / diffSeconds(to, from);
  return wholeNumber(fromKm + (finish.distance_km - fromKm) * part);
}
