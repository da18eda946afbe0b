import { addSeconds, iso, type NaiveDateTime, parseIso } from './wallClock.ts';

/**
 * Summer time begins or ends on the way. The plan counts on with the clock of the start, so that no hour is lost or won;
 * controls close, and people look at their watches, by the clock on the wall.
 */
export interface ClockChange {
  /** By the clock of the start. */
  at: NaiveDateTime;
  /** By how much the clock on the wall is ahead from then on; below 0 where summer time ends. */
  forwardS: number;
}

type Change = ClockChange | null | undefined;

/** What the clock on the wall shows at a time by the clock of the start. */
export const onTheWall = (time: NaiveDateTime, change: Change): NaiveDateTime =>
  change && time >= change.at ? addSeconds(time, change.forwardS) : time;

/**
 * The other way round, by the clock of the start: an hour that comes again is there twice. One that is left out is where it
 * would have been.
 */
export function timesShown(wall: NaiveDateTime, change: Change): NaiveDateTime[] {
  if (!change) return [wall];
  const afterwards = addSeconds(wall, -change.forwardS);
  const isBefore = wall < change.at || afterwards < change.at;
  return [...(isBefore ? [wall] : []), ...(afterwards >= change.at ? [afterwards] : [])];
}

const ISO_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?$/;

/** A part of the plan with all its times as the clocks on the way show them. */
export const shownOnTheWall = <Part>(part: Part, change: Change): Part =>
  change
    ? JSON.parse(JSON.stringify(part), (_, value) =>
        typeof value === 'string' && ISO_TIME.test(value) ? iso(onTheWall(parseIso(value), change)) : value,
      )
    : part;
