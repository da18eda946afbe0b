import { isDay } from '../../base/calendarDays.ts';

/** "2026-09-02" for a day typed as 2/9/2026, 02.09.2026, 2-9-2026 or 2026-09-02; null for anything else. */
export function typedDay(text: string): string | null {
  const [, day, month, year] = /^(\d{1,2})[/.-](\d{1,2})[/.-](\d{4})$/.exec(text.trim()) ?? [];
  const date = year ? `${year}-${month!.padStart(2, '0')}-${day!.padStart(2, '0')}` : text.trim();
  return isDay(date) ? date : null;
}
