import { addSeconds, fields, type NaiveDateTime, ndt } from './wallClock.ts';

/** Public holidays in at least one country of western Europe, with 1225 for 25 December. */
const DATES = [
  101, 106, 317, 425, 501, 508, 509, 602, 610, 623, 714, 721, 801, 815, 1003, 1005, 1012, 1026, 1031, 1101,
  1111, 1201, 1206, 1208, 1225, 1226,
];
/** Days after Easter Sunday, from Maundy Thursday to Corpus Christi. */
const AFTER_EASTER = [-3, -2, 0, 1, 39, 49, 50, 60];

/** Whether shops may have holiday hours on that day. */
export function maybeHoliday(time: NaiveDateTime): boolean {
  const { year, month, day, weekday } = fields(time);
  const isBankHoliday =
    weekday === 0 && ((month === 5 && day <= 7) || ((month === 5 || month === 8) && day >= 25));
  return (
    isBankHoliday ||
    DATES.includes(month * 100 + day) ||
    AFTER_EASTER.some((days) => addSeconds(easterSunday(year), days * 86_400) === ndt(year, month, day))
  );
}

/** Uses the moon's cycle of 19 years. Valid from 1900 to 2099. */
function easterSunday(year: number): NaiveDateTime {
  const moon = (19 * (year % 19) + 24) % 30;
  const sunday = (2 * (year % 4) + 4 * (year % 7) + 6 * moon + 5) % 7;
  const isWeekEarly = (moon === 29 && sunday === 6) || (moon === 28 && sunday === 6 && year % 19 > 10);
  return ndt(year, 3, 22 + moon + sunday - (isWeekEarly ? 7 : 0));
}
