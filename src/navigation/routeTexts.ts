import { t } from '../app/texts/texts.ts';
import { kilometres, written } from '../base/figures.ts';
import { either } from '../base/language.ts';
import type { NavRoute } from '../devices/watch/navigationRegions.ts';

export const distanceText = (metres: number): string =>
  metres >= 1000 ? kilometres(metres, 2) : `${Math.round(metres)} m`;

type Measured = Pick<NavRoute, 'distanceM' | 'ascentM' | 'descentM'>;

/** If there is neither ascent nor descent, the heights are unknown. */
export const routeStats = ({ distanceM, ascentM, descentM }: Measured, pointCount: number): string =>
  ascentM || descentM
    ? t.routeStats(distanceText(distanceM), written(pointCount), written(ascentM), written(descentM))
    : `${distanceText(distanceM)} · ${written(pointCount)}\u00a0points`;

/** A line on a device may be this far off the road without a warning. */
const MOST_OFF_ROAD_M = 100;

export const offRoadText = (offRoadM: number): string =>
  offRoadM > MOST_OFF_ROAD_M
    ? either(
        `This route has too many bends for the device: its line is up to ${written(Math.round(offRoadM))} m off the road in places.`,
        `Cet itinéraire a trop de virages pour l’appareil : le tracé s’écarte parfois de la route, jusqu’à ${written(Math.round(offRoadM))} m.`,
      )
    : '';
