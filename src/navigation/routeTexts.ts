import { t } from '../app/texts/texts.ts';
import { kilometres } from '../base/figures.ts';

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
    ? t.routeStats(distanceText(distanceM), pointCount, ascentM, descentM)
    : `${distanceText(distanceM)} · ${pointCount}\u00a0points`;
