import { wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';

export function ageText(seconds: number): string {
  const s = Math.max(0, wholeNumber(seconds));
  if (s < 90) return either('just now', 'à l’instant');
  const ago = (count: number, english: string, french: string) =>
    either(`${wholeNumber(count)} ${english} ago`, `il y a ${wholeNumber(count)} ${french}`);
  if (s < 5400) return ago(s / 60, 'min', 'min');
  if (s < 129_600) return ago(s / 3600, 'h', 'h');
  return ago(s / 86_400, 'days', 'jours');
}
