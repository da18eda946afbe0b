import { t } from '../app/texts/texts.ts';
import { kilometres, written } from '../base/figures.ts';

export const distanceText = (metres: number): string =>
  metres >= 1000 ? kilometres(metres, 2) : `${Math.round(metres)} m`;

interface RouteFigures {
  distanceM: number;
  ascentM: number;
  descentM: number;
}

/** Without any rise or fall, nobody has told the heights. */
export const routeStats = ({ distanceM, ascentM, descentM }: RouteFigures, pointCount: number): string =>
  ascentM || descentM
    ? t.routeStats(distanceText(distanceM), written(pointCount), written(ascentM), written(descentM))
    : `${distanceText(distanceM)} · ${written(pointCount)}\u00a0points`;
