import { hoursAndMinutes } from '../../base/figures.ts';

/** As everywhere; "-" stands before what is below zero, and "—" for what isn't known. */
export const fmtDur = (seconds: number | null | undefined): string =>
  typeof seconds === 'number' ? (seconds < 0 ? '-' : '') + hoursAndMinutes(Math.abs(seconds)) : '—';
