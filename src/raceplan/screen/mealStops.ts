import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { atHour } from '../engine/noRideHours.ts';
import { kmAtTime, knotsOf } from '../engine/passings.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import { addSeconds, diffSeconds, parseIso } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';

type PlannedStop = RacePlanUi['plannedStops'][number];

/** Riders eat before they start, and so near to the finish they eat there. */
const AFTER_START_S = 2.5 * 3600;
const BEFORE_FINISH_S = 3600;
/** Riders eat at a control that they reach so near to the mealtime. */
const AT_CONTROL_S = 4500;

/** The lunches and dinners of the ride, by the hour: each at a control or where the rider is then. */
export function mealStops(timeline: RideTimeline): PlannedStop[] {
  const meals = [
    { hour: 12.5, label: either('Lunch', 'Déjeuner'), min: '30' },
    { hour: 19.5, label: either('Dinner', 'Dîner'), min: '40' },
  ];
  const start = addSeconds(parseIso(timeline.start_dt ?? ''), AFTER_START_S);
  const end = addSeconds(parseIso(timeline.finish_eta_dt), -BEFORE_FINISH_S);
  return meals
    .flatMap(({ hour, ...meal }) => {
      const first = atHour(start, hour);
      const days = Math.max(0, Math.ceil(diffSeconds(end, first) / 86_400));
      return Array.from({ length: days }, (_, day) => ({ ...meal, time: addSeconds(first, day * 86_400) }));
    })
    .sort((a, b) => a.time - b.time)
    .map(({ label, min, time }) => ({ label, min, km: String(wholeNumber(kmOfMeal(time, timeline))) }));
}

function kmOfMeal(time: number, timeline: RideTimeline): number {
  const apartS = ({ arrival_dt }: { arrival_dt: string }) =>
    Math.abs(diffSeconds(parseIso(arrival_dt), time));
  const [near] = timeline.controls.slice(0, -1).sort((a, b) => apartS(a) - apartS(b));
  return near && apartS(near) <= AT_CONTROL_S ? near.distance_km : kmAtTime(knotsOf(timeline), time);
}
