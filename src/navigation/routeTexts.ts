import { t } from '../app/texts/texts.ts';
import { kilometres } from '../base/figures.ts';

export const distanceText = (metres: number): string =>
  metres >= 1000 ? kilometres(metres, 2) : `${Math.round(metres)} m`;

interface RouteFigures {
  distanceM: number;
  ascentM: number;
  descentM: number;
}

export const routeStats = ({ distanceM, ascentM, descentM }: RouteFigures, pointCount: number): string =>
  t.routeStats(distanceText(distanceM), pointCount, ascentM, descentM);
