import { t } from '../app/texts/texts.ts';
import { kilometres, written } from '../base/figures.ts';
import { either } from '../base/language.ts';
import type { NavRoute } from '../devices/watch/navigationRegions.ts';

export const distanceText = (metres: number): string =>
  metres >= 1000 ? kilometres(metres, 2) : `${Math.round(metres)} m`;

type Measured = Pick<NavRoute, 'distanceM' | 'ascentM' | 'descentM'>;

/** Without any rise or fall, nobody has told the heights. */
export const routeStats = ({ distanceM, ascentM, descentM }: Measured, pointCount: number): string =>
  ascentM || descentM
    ? t.routeStats(distanceText(distanceM), written(pointCount), written(ascentM), written(descentM))
    : `${distanceText(distanceM)} · ${written(pointCount)}\u00a0points`;

/** A line on a device may lie this far off before anybody has to know. */
const MOST_OFF_ROAD_M = 100;

export const offRoadText = (offRoadM: number): string =>
  offRoadM > MOST_OFF_ROAD_M
    ? either(
        `The route has more bends than fit on the device: the line there is up to ${written(Math.round(offRoadM))} m off the road.`,
        `L’itinéraire a plus de virages que l’appareil n’en contient : la ligne y passe jusqu’à ${written(Math.round(offRoadM))} m à côté de la route.`,
      )
    : '';
