import { twoDigits } from '../../base/figures.ts';

/** "1h05"; what is left of a minute is dropped. */
export function fmtDur(seconds: number | null | undefined): string {
  if (typeof seconds !== 'number') return '—';
  const minutes = Math.floor(Math.abs(seconds) / 60);
  return `${seconds < 0 ? '-' : ''}${Math.floor(minutes / 60)}h${twoDigits(minutes % 60)}`;
}
