import { laterBy } from './dayMinutes.ts';
import { isMidnight, isOwnStart, offBy, type Reading, type ReadRow } from './roadbookBrevet.ts';
import { columnsOf } from './roadbookColumns.ts';
import { areLimits } from './roadbookTable.ts';

/** Tables with limits for several groups, which start at different times or have 80 or 84 hours instead of 90. */

interface Group {
  /** How much later its first control closes than the rider's. */
  laterMin: number;
  /** It has the same total time as the rider's group. */
  isUsual: boolean;
}

/** Two groups whose first controls close this close together may start at the same time. */
const NEAR_MIN = 60;
const ROUNDED_MIN = 5;
/** A group may have this much less time than usual: 80 hours are 11 % less. */
const LESS_TIME = 0.15;

/** A brevet's limits for the rider; empty when they may be for another group. */
export function ownLimits(brevet: Reading, startMin: number | null): ReadRow[] {
  const { read, start } = brevet;
  const others = otherGroups(brevet);
  if (!others.length) return read;
  const mayBeOther = others.some(({ laterMin, isUsual }) => !isUsual && Math.abs(laterMin) <= NEAR_MIN);
  if (mayBeOther || !isOwnStart(brevet, startMin)) return [];
  // Where the rider's own time is missing, the next group's time nearly fits.
  const mostMin = Math.min(...others.map(({ laterMin }) => Math.abs(laterMin))) / 2;
  const lastKm = Math.max(...read.map(({ km }) => km));
  return read.filter((row) => offBy(row, start, row.km === lastKm)! <= mostMin);
}

/** The groups whose limits are in other columns. */
function otherGroups({ read, start }: Reading): Group[] {
  const sorted = read.toSorted((a, b) => a.km - b.km);
  return columnsOf(sorted.map(({ row }) => row.times)).flatMap(({ values }) => {
    const limits = sorted.flatMap((row, i) => {
      const closes = values[i]?.amount;
      return closes === undefined || closes === row.opens ? [] : [{ ...row, opens: null, closes }];
    });
    const later = limits
      .map(({ row, closes }) => laterBy(closes, read.find((own) => own.row === row)!.closes))
      .filter((laterMin) => Math.abs(laterMin) > ROUNDED_MIN);
    if (later.length * 2 < read.length || !areLimits(limits, LESS_TIME)) return [];
    const [laterMin, last] = [later[0]!, later.at(-1)!];
    // Allowed durations look like limits for a start at midnight.
    if (isMidnight(start + laterMin) && !isMidnight(start)) return [];
    return [{ laterMin, isUsual: Math.abs(laterBy(last, laterMin)) <= 2 * ROUNDED_MIN }];
  });
}
