import { HOUR_MS } from '../../base/calendarDays.ts';
import { clockText } from './dayMinutes.ts';
import { roundHalfEven } from './rounding.ts';
import {
  addSeconds,
  clockHour,
  diffSeconds,
  iso,
  minuteOfDay,
  type NaiveDateTime,
  parseIso,
  replaceHM,
} from './wallClock.ts';

/** What a request and a timeline say about the clocks on a ride. */
export interface Clocks {
  /** "Australia/Hobart" */
  zone?: string;
  /** Hours by which clocks are ahead of UTC at the start. */
  tz?: number;
  /** When summer time begins or ends on the way, by the clock at the start, and how far clocks then go forward. */
  clock_change?: { at: NaiveDateTime; forwardS: number } | null;
}

export type RideClock = ReturnType<typeof rideClock>;

/**
 * Inside the engine, every time follows the clock at the start, so that no hour is lost or gained on the way. People
 * and time limits follow the local clocks, so each time that comes in or goes out is converted here. A change after
 * `last` is ignored.
 */
export function rideClock({ tz = 0, clock_change }: Clocks = {}, last = Number.POSITIVE_INFINITY) {
  const change = clock_change && clock_change.at <= last ? clock_change : null;
  const forwardS = (time: NaiveDateTime) => (change && time >= change.at ? change.forwardS : 0);
  /** Hours by which clocks are ahead of UTC at that time. */
  const aheadH = (time: NaiveDateTime) => tz + forwardS(time) / 3600;
  /** What clocks show at that time. */
  const shown = (time: NaiveDateTime) => addSeconds(time, forwardS(time));
  /** When clocks show that time: twice in a repeated hour. A skipped time is put where it would have been. */
  const moments = (wall: NaiveDateTime): NaiveDateTime[] => {
    if (!change) return [wall];
    const afterwards = addSeconds(wall, -change.forwardS);
    const isBefore = wall < change.at || afterwards < change.at;
    return [...(isBefore ? [wall] : []), ...(afterwards >= change.at ? [afterwards] : [])];
  };
  /** All times within a day or two at which clocks show that hour, to the minute. */
  const timesAt = (hour: number, near: NaiveDateTime): NaiveDateTime[] => {
    const today = replaceHM(shown(near), 0, roundHalfEven(clockHour(hour) * 60));
    return [-1, 0, 1, 2].flatMap((day) => moments(addSeconds(today, day * 86_400)));
  };
  return {
    clocks: { tz, clock_change: change } satisfies Clocks,
    aheadH,
    shown,
    timesAt,
    utcMs: (time: NaiveDateTime): number => Math.floor(time / 1000) - tz * HOUR_MS,
    /** "2026-10-25T02:30:00+01:00", and without the offset where clocks don't change. */
    text: <Time extends NaiveDateTime | null>(time: Time) =>
      (time === null
        ? null
        : iso(shown(time)) + (change ? offsetText(aheadH(time)) : '')) as Time extends null ? null : string,
    time: (text: string): NaiveDateTime =>
      OFFSET.test(text) ? addSeconds(momentOf(text), tz * 3600) : moments(parseIso(text))[0]!,
    nextAt: (hour: number, from: NaiveDateTime): NaiveDateTime =>
      timesAt(hour, from).find((time) => time > from)!,
  };
}

const OFFSET = /([+-])(\d\d:\d\d)$/;

const offsetText = (hours: number): string => (hours < 0 ? '-' : '+') + clockText(Math.abs(hours) * 60);

/** In UTC if the text has an offset. */
function momentOf(text: string): NaiveDateTime {
  const [, sign, offset = ''] = OFFSET.exec(text) ?? [];
  const aheadS = (minuteOfDay(offset) ?? 0) * 60;
  return addSeconds(parseIso(text), sign === '-' ? aheadS : -aheadS);
}

/** The seconds between two times of a ride, given as texts; below 0 when the second one is earlier. */
export const secondsBetween = (from: string, to: string): number => diffSeconds(momentOf(to), momentOf(from));
