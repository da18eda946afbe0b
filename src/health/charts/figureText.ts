import { hoursAndMinutes, written } from '../../base/figures.ts';

/** A value with the unit that follows it at once, " kg" with its blank; hours are told with their minutes. */
export const figureText = (value: number, unit: string, decimals: number): string =>
  unit === ' h' ? hoursAndMinutes(value * 3600) : written(value, decimals) + unit;
