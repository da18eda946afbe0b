import { hoursAndMinutes } from '../../base/figures.ts';

/** A duration as the app writes it everywhere, with "-" before a negative one. An unknown one is "—". */
export const fmtDur = (seconds: number | null | undefined): string =>
  typeof seconds === 'number' ? (seconds < 0 ? '-' : '') + hoursAndMinutes(Math.abs(seconds)) : '—';
