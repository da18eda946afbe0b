import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { leastBy } from '../../base/lists.ts';
import { kmAtTime, knotsOf } from '../engine/passings.ts';
import { rideClock, secondsBetween } from '../engine/rideClock.ts';
import type { RideTimeline, TimelineControl } from '../engine/timeline.ts';
import { addSeconds, type NaiveDateTime } from '../engine/wallClock.ts';
import type { RacePlanUi } from '../racePlanUi.ts';

type PlannedStop = RacePlanUi['plannedStops'][number];

/**
 * No meal is planned this soon after the start, because riders eat before it, or this close to the finish, because
 * they eat there.
 */
const AFTER_START_S = 2.5 * 3600;
const BEFORE_FINISH_S = 3600;
/** Riders eat at a control if they are there this close to the mealtime. */
const AT_CONTROL_S = 4500;

/** The lunches and dinners of the ride in order of time, each at a control or wherever the rider is then. */
export function mealStops(timeline: RideTimeline): PlannedStop[] {
  const meals = [
    { hour: 12.5, label: either('Lunch', 'Déjeuner'), min: '30' },
    { hour: 19.5, label: either('Dinner', 'Dîner'), min: '40' },
  ];
  const clock = rideClock(timeline);
  const start = addSeconds(clock.time(timeline.start_dt ?? ''), AFTER_START_S);
  const end = addSeconds(clock.time(timeline.finish_eta_dt), -BEFORE_FINISH_S);
  return meals
    .flatMap(({ hour, ...meal }) => {
      const times: NaiveDateTime[] = [];
      for (let time = clock.nextAt(hour, start); time < end; time = clock.nextAt(hour, time))
        times.push(time);
      return times.map((time) => ({ ...meal, time }));
    })
    .sort((a, b) => a.time - b.time)
    .map(({ label, min, time }) => ({ label, min, km: String(wholeNumber(kmOfMeal(time, timeline))) }));
}

function kmOfMeal(time: NaiveDateTime, timeline: RideTimeline): number {
  const meal = rideClock(timeline).text(time);
  const apartS = ({ arrival_dt, depart_dt }: TimelineControl) =>
    Math.max(0, secondsBetween(meal, arrival_dt), secondsBetween(depart_dt, meal));
  const near = leastBy(timeline.controls.slice(0, -1), apartS);
  return near && apartS(near) <= AT_CONTROL_S ? near.distance_km : kmAtTime(knotsOf(timeline), time);
}
