/** Calendar days as "YYYY-MM-DD", whatever the time zone. */

export const MINUTE_MS = 60_000;
export const HOUR_MS = 60 * MINUTE_MS;
export const DAY_MS = 24 * HOUR_MS;

/** The day in UTC at that time. */
export const utcDay = (ms: number): string => new Date(ms).toISOString().slice(0, 10);

export const addDays = (date: string, days: number): string =>
  utcDay(Date.parse(`${date}T00:00:00Z`) + days * DAY_MS);

/** The day that the phone's calendar shows at that time. */
export function localDate(timeMs: number): string {
  const time = new Date(timeMs);
  return utcDay(Date.UTC(time.getFullYear(), time.getMonth(), time.getDate()));
}

/** Sorts the earliest day first. */
export const byDay = (a: { date: string }, b: { date: string }): number =>
  a.date < b.date ? -1 : Number(a.date > b.date);

export const yearOf = (date: string): number => Number(date.slice(0, 4));

/** The week that contains the day, from Monday to Sunday. */
export function weekOf(date: string): string[] {
  const weekday = new Date(`${date}T00:00:00Z`).getUTCDay();
  const monday = addDays(date, -((weekday + 6) % 7));
  return [0, 1, 2, 3, 4, 5, 6].map((days) => addDays(monday, days));
}

/** Whether the text names a day that exists. */
export function isDay(text: string): boolean {
  const ms = /^\d{4}-\d\d-\d\d$/.test(text) ? Date.parse(`${text}T00:00:00Z`) : Number.NaN;
  return !Number.isNaN(ms) && utcDay(ms) === text;
}
