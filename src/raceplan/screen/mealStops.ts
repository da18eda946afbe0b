import { either } from '../../app/texts/texts.ts';
import { wholeNumber } from '../../base/figures.ts';
import type { RideTimeline } from '../engine/timeline.ts';
import type { RacePlanUi } from '../racePlanUi.ts';

type PlannedStop = RacePlanUi['plannedStops'][number];

/** A lunch and a dinner, at the first controls reached in the afternoon and in the evening. */
export function mealStops({ controls }: RideTimeline): PlannedStop[] {
  const kmAtHour = (hour: number) => {
    const control = controls.find(({ arrival_dt }) => Number(arrival_dt.slice(11, 13)) >= hour);
    return control ? wholeNumber(control.distance_km) : 0;
  };
  const [lunchKm, dinnerKm] = [kmAtHour(13), kmAtHour(20)];
  return [
    ...(lunchKm ? [{ label: either('Lunch', 'Déjeuner'), km: String(lunchKm), min: '30' }] : []),
    ...(dinnerKm > lunchKm ? [{ label: either('Dinner', 'Dîner'), km: String(dinnerKm), min: '40' }] : []),
  ];
}
