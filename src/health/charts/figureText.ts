import { hoursAndMinutes, written } from '../../base/figures.ts';

/** How a metric's values are written. */
export interface FigureForm {
  /** Follows the value directly, so it includes its own space: " kg". */
  unit?: string;
  decimals?: number;
}

/** Hours are written with their minutes. */
export const figureText = (value: number, { unit = '', decimals = 0 }: FigureForm): string =>
  unit === ' h' ? hoursAndMinutes(value * 3600) : written(value, decimals) + unit;
