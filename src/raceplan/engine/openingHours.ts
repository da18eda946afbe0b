import { maybeHoliday } from './publicHolidays.ts';
import { addSeconds, DAY_MIN, fields, type NaiveDateTime } from './wallClock.ts';

/**
 * The opening hours that OpenStreetMap publishes: "Mo-Fr 08:00-12:00,14:00-18:00; Oct-Mar Su off; PH
 * 09:00-12:00". If any rule isn't fully understood, the hours are unknown: a shop that turns out to be
 * closed leaves a rider without water.
 */
export type OpeningHours = readonly Rule[];

interface Rule {
  /** First and last day of each season, with 1225 for 25 December. Without any, the rule holds all year. */
  seasons: readonly Range[];
  /** Monday is 0. */
  weekdays: readonly number[];
  isForHolidays: boolean;
  /** Minutes of the day. A span that doesn't end later than it starts runs past midnight. */
  spans: readonly Range[];
  /** The rule adds to those before it. Other rules replace them on their days. */
  isMore: boolean;
}
type Range = readonly [from: number, to: number];

export type OpenStatus = 'open' | 'closed' | 'unknown';

const DAYS = ['mo', 'tu', 'we', 'th', 'fr', 'sa', 'su'];
const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec'];

const listOf = (item: string) => `${item}(?:,${item})*`;
const [day, month, clock] = [`(?:${DAYS.join('|')})`, `(?:${MONTHS.join('|')})`, String.raw`\d\d?:\d\d`];
const season = `${month}(?: \\d\\d?(?:-(?:${month} )?\\d\\d?)?|-${month})?`;
const RULE = new RegExp(
  `^(?:(${listOf(season)})(?:: ?| |$))?(?:(${listOf(`(?:${day}(?:-${day})?|ph)`)})(?:: ?| |$))?(off|closed|24/7|24h|${listOf(`${clock}-${clock}`)})$`,
);
/** After hours, a comma may start a new rule. */
const NEXT_RULE = /;|(?<=:\d\d|off|closed),(?=[a-z])/;

export function parseHours(text: string): OpeningHours | null {
  const plain = text
    .trim()
    .toLowerCase()
    .replaceAll('–', '-')
    // The hours may come from a sentence with a full stop.
    .replace(/\.$/, '')
    .replace(/\s+/g, ' ')
    .replace(/ ?([-,;]) ?/g, '$1');
  const rules: Rule[] = [];
  let end = -1;
  for (const part of plain.split(NEXT_RULE)) {
    const isMore = plain[end] === ',';
    end += part.length + 1;
    if (!part) continue;
    const rule = ruleOf(part, isMore);
    if (!rule) return null;
    rules.push(rule);
  }
  return rules.some(({ weekdays }) => weekdays.length) ? rules : null;
}

function ruleOf(text: string, isMore: boolean): Rule | null {
  const [, seasons, days, hours] = RULE.exec(text) ?? [];
  const spans = hours === undefined ? null : spansOf(hours);
  if (!spans) return null;
  return {
    seasons: seasons?.split(',').map(seasonOf) ?? [],
    weekdays: days ? days.split(',').flatMap(weekdaysOf) : DAYS.map((_, i) => i),
    isForHolidays: !!days?.includes('ph'),
    spans,
    isMore: isMore && spans.length > 0,
  };
}

/** "oct-mar", "dec 25", "dec 24-26" or "apr 15-oct 15". */
function seasonOf(text: string): Range {
  const [from = '', to = from] = text.split('-');
  const monthOf = (part: string) => MONTHS.indexOf(part.slice(0, 3)) + 1;
  const dayOf = (part: string) => Number(/\d+/.exec(part)?.[0] ?? 0);
  return [monthOf(from) * 100 + dayOf(from), (monthOf(to) || monthOf(from)) * 100 + (dayOf(to) || 31)];
}

function weekdaysOf(text: string): number[] {
  if (text === 'ph') return [];
  const [from = 0, to = from] = text.split('-').map((name) => DAYS.indexOf(name));
  return Array.from({ length: ((to - from + 7) % 7) + 1 }, (_, i) => (from + i) % 7);
}

/** Null for times that no clock shows. "18:00-26:00" ends at two in the morning. */
function spansOf(hours: string): Range[] | null {
  if (hours === 'off' || hours === 'closed') return [];
  if (hours.startsWith('24')) return [[0, DAY_MIN]];
  const spans = hours.split(',').map((span) => {
    const [from = 0, to = 0] = span.split('-').map((text) => {
      const [hour = 0, minute = 0] = text.split(':').map(Number);
      return minute < 60 ? hour * 60 + minute : Number.NaN;
    });
    return [from, to > DAY_MIN ? to - DAY_MIN : to, to] as const;
  });
  const isSound = spans.every(([from, to, written]) => from < DAY_MIN && (to === written || to <= from));
  return isSound ? spans.map(([from, to]) => [from, to]) : null;
}

/**
 * Public holidays differ from place to place. On a possible one, the status is only
 * known if it is the same either way.
 */
export function openStatus(hours: OpeningHours, time: NaiveDateTime): OpenStatus {
  const onWeekday = isOpen(hours, time, false);
  const hasHolidays = hours.some(({ isForHolidays }) => isForHolidays);
  if (hasHolidays && maybeHoliday(time) && isOpen(hours, time, true) !== onWeekday) return 'unknown';
  return onWeekday ? 'open' : 'closed';
}

function isOpen(hours: OpeningHours, time: NaiveDateTime, isHoliday: boolean): boolean {
  const { hour, minute } = fields(time);
  const now = hour * 60 + minute;
  return (
    spansOn(hours, time, isHoliday).some(([from, to]) => now >= from && (now < to || to <= from)) ||
    spansOn(hours, addSeconds(time, -86_400), false).some(([from, to]) => to <= from && now < to)
  );
}

function spansOn(hours: OpeningHours, time: NaiveDateTime, isHoliday: boolean): readonly Range[] {
  const { month, day, weekday } = fields(time);
  const date = month * 100 + day;
  const isInSeason = ([from, to]: Range) =>
    from <= to ? date >= from && date <= to : date >= from || date <= to;
  const rules = hours.filter(
    ({ seasons, weekdays, isForHolidays }) =>
      (isHoliday ? isForHolidays || weekdays.length === 7 : weekdays.includes(weekday)) &&
      (!seasons.length || seasons.some(isInSeason)),
  );
  const first = rules.findLastIndex(({ isMore }) => !isMore);
  return rules.slice(Math.max(0, first)).flatMap(({ spans }) => spans);
}
