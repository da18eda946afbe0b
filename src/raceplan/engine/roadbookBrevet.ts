import { sumOf } from '../../base/lists.ts';
import { brevetLimits, MOST_LONGER_KM, usualHours } from './brevetLimits.ts';
import { laterBy } from './dayMinutes.ts';
import { type Column, columnsOf } from './roadbookColumns.ts';
import type { RoadbookRow } from './roadbookRows.ts';
import { DAY_MIN } from './wallClock.ts';

/**
 * A roadbook is read by what its figures mean, not by where they are. A brevet's control closes at a time that
 * follows from its distance and the start, so the right columns are those that fit each other. Other tables need
 * column headings. In doubt nothing is read, because a wrong limit may end a rider's brevet.
 */

/** What a row of a roadbook says, in km and minutes after midnight. */
export interface ReadRow {
  row: RoadbookRow;
  km: number;
  opens: number | null;
  closes: number;
}

/** What certain columns of a table say if they are read as distances and limits. */
export interface Reading {
  /** The start time that fits most rows, and those rows. */
  start: number;
  read: ReadRow[];
  hasOpenings: boolean;
  /** How much their times differ from the usual ones, in total. */
  offMin: number;
  /** All its figures are aligned in columns. */
  isInPlace: boolean;
}

export const KM_PER_MILE = 1.609344;
const TOLERANCE_MIN = 20;
/** A rule that few controls follow is less likely, so it counts as this much farther off. */
const RARE_MIN = 2;
/** Some organisers set all opening times by this speed. */
const SLOW_OPENING_KMH = 30;
/** This has to be strict, because a fast rider's planned times are nearly as late. */
const SLOW_TOLERANCE_MIN = 8;
/** The km and hours of each brevet. The finish closes by the nominal distance, however long the route really is. */
const FINISHES = [
  [200, 13.5],
  [300, 20],
  [400, 27],
  [600, 40],
  [1000, 75],
  [1200, 90],
] as const;

export const isMidnight = (minutes: number): boolean => Math.abs(laterBy(minutes, 0)) <= TOLERANCE_MIN;

/** Whether the times may be the hours allowed to each control. Those look like times of day for a start at midnight. */
export const areAllowances = (read: readonly ReadRow[]): boolean =>
  read.every((row, i) => offBy({ ...row, opens: null }, 0, i === read.length - 1) !== null);

/**
 * Finds the columns with a brevet's limits. The limits follow from the distances and the start, so no other columns
 * fit each other as well. Of several start groups, the rider's own counts. Null when too few rows agree on a start.
 */
export function readBrevet(
  rows: readonly RoadbookRow[],
  hasMiles: boolean,
  startMin: number | null,
): Reading | null {
  const readings = readingsOf(
    rows.toSorted((a, b) => a.rank - b.rank),
    hasMiles,
  );
  const ownWeight = (reading: Reading) =>
    weightOf(reading) + (isOwnStart(reading, startMin) ? OPENINGS_WEIGHT + reading.read.length / 4 : 0);
  const best = readings.reduce<Reading | null>((a, b) => (a && ownWeight(a) >= ownWeight(b) ? a : b), null);
  if (!best) return null;
  const read = rows.flatMap((row) => rowAlone(row, best) ?? []);
  return isRising(read) ? { ...best, read } : best;
}

/** A reading with opening times is more certain, because two times rarely fit one control by chance. */
const OPENINGS_WEIGHT = 2;

const weightOf = ({ start, read, hasOpenings, offMin, isInPlace }: Reading): number =>
  read.length +
  (hasOpenings ? OPENINGS_WEIGHT : 0) -
  (isMidnight(start) ? 2 : 0) +
  (isInPlace ? 0.5 : 0) -
  offMin / 10_000;

/** Less than half of the quarter of an hour between two start groups. */
const OWN_START_MIN = 7;

export const isOwnStart = ({ start }: Reading, startMin: number | null): boolean =>
  startMin !== null && Math.abs(laterBy(start, startMin)) <= OWN_START_MIN;

const isNear = (km: number, other: number): boolean => Math.abs(km - other) <= 2 + km * 0.02;

/** Figures outside the columns must fit better than those in them: by this much, plus twice the average difference. */
const STRAY_MIN = 5;

/**
 * Figures in names and notes can push a row's own out of their columns. Those that best fit the others' start count.
 */
function rowAlone(row: RoadbookRow, reading: Reading): ReadRow | null {
  const { start, read, hasOpenings, isInPlace, offMin } = reading;
  const inColumns = read.find((known) => known.row === row);
  // A single time fits too many distances.
  if (isInPlace || (!inColumns && !hasOpenings)) return inColumns ?? null;
  const openings = hasOpenings ? row.times.map(({ amount }) => amount) : [null];
  const strays = row.numbers.flatMap(({ amount: km }) =>
    row.times.flatMap(({ amount: closes }) =>
      openings.filter((opens) => opens !== closes).map((opens) => ({ row, km, closes, opens })),
    ),
  );
  const lastKm = Math.max(...read.map(({ km }) => km));
  const strayMin = STRAY_MIN + (2 * offMin) / read.length;
  const ways = [...(inColumns ? [inColumns] : []), ...strays].flatMap((way) => {
    const wayMin = offBy(way, start, way.km >= lastKm);
    return wayMin === null ? [] : [{ way, offMin: wayMin + (way === inColumns ? 0 : strayMin) }];
  });
  const [best, ...others] = ways.toSorted((a, b) => a.offMin - b.offMin).map(({ way }) => way);
  return best && (inColumns || others.every(({ km }) => isNear(km, best.km))) ? best : null;
}

/** The distances of the rows, in km. */
interface Distances {
  km: readonly (number | undefined)[];
  isInPlace: boolean;
}

function readingsOf(rows: readonly RoadbookRow[], hasMiles: boolean): Reading[] {
  const numbers = columnsOf(rows.map((row) => row.numbers));
  const times = columnsOf(rows.map((row) => row.times.filter(({ amount }) => amount <= DAY_MIN)));
  const distancesIn = (unitKm: number): Distances[] =>
    numbers.map(({ values, isInPlace }) => ({
      km: values.map((value) => value && value.amount * unitKm),
      isInPlace,
    }));
  const [given, inMiles] = [distancesIn(1), distancesIn(KM_PER_MILE)];
  const alsoInMiles = inMiles.map((miles, i) =>
    given.some(({ km }, other) => other !== i && isSame(miles.km, km)),
  );
  // Without a word for miles, they are recognised by the length of the whole brevet.
  const maybeMiles = alsoInMiles.includes(true)
    ? []
    : inMiles.filter(({ km }) => hasMiles || isWholeBrevet(km));
  const distances = [...given.filter((_, i) => !alsoInMiles[i]), ...maybeMiles];
  return distances
    .filter(({ km }) => isMostlyRising(km))
    .flatMap((column) =>
      times.flatMap((closes) =>
        [null, ...times].flatMap((opens) =>
          opens === closes ? [] : (readingOf(rows, column, closes, opens) ?? []),
        ),
      ),
    );
}

function isWholeBrevet(km: readonly (number | undefined)[]): boolean {
  const longestKm = Math.max(...km.map((amount) => amount ?? 0));
  return FINISHES.some(([lengthKm]) => longestKm >= lengthKm - 1 && longestKm <= lengthKm + MOST_LONGER_KM);
}

/** Only most distances have to rise, because figures in names may push others into the column. */
const isMostlyRising = (km: readonly (number | undefined)[]): boolean =>
  km.filter((amount, i) => i === 0 || (amount ?? 0) >= (km[i - 1] ?? 0)).length * 3 >= km.length * 2;

/** Whether at least half of the rows have nearly the same distance in both. */
const isSame = (a: readonly (number | undefined)[], b: readonly (number | undefined)[]): boolean =>
  a.filter((km, i) => km && isNear(km, b[i] ?? 0)).length * 2 >= a.length;

function readingOf(
  rows: readonly RoadbookRow[],
  distances: Distances,
  closings: Column,
  openings: Column | null,
): Reading | null {
  const given = rows.flatMap((row, i) => {
    const [km, closes, opens] = [distances.km[i], closings.values[i], openings?.values[i]];
    if (km === undefined || !closes || (openings && !opens) || closes === opens) return [];
    return [{ row, km, closes: closes.amount, opens: opens?.amount ?? null }];
  });
  const least = Math.max(openings ? 2 : 4, (rows.length * 2) / 3);
  if (given.length < least) return null;
  const isInPlace = distances.isInPlace && closings.isInPlace && (openings?.isInPlace ?? true);
  const longestKm = Math.max(...given.map(({ km }) => km));
  const readings = given.map(({ km, closes }): Reading => {
    const start = closes - usualHours(km, brevetLimits.cutoff_dt) * 60;
    const suiting = given.flatMap((control) => {
      const offMin = offBy(control, start, control.km === longestKm);
      return offMin === null ? [] : [{ control, offMin }];
    });
    const read = suiting.map(({ control }) => control);
    const offMin = sumOf(suiting.map((control) => control.offMin));
    return { start, read, hasOpenings: !!openings, offMin, isInPlace };
  });
  const best = readings.reduce((a, b) => (weightOf(b) > weightOf(a) ? b : a));
  return best.read.length >= least && isRising(best.read) ? best : null;
}

/** Over fewer kilometres, any times would fit each other. */
const LEAST_KM = 30;
/** Between two controls. Heights, which may look like distances, rise faster. */
export const LONGEST_LEG_KM = 300;

function isRising(read: readonly ReadRow[]): boolean {
  const sorted = read.toSorted((a, b) => a.row.rank - b.row.rank || a.km - b.km).map(({ km }) => km);
  const legs = sorted.slice(1).map((km, i) => km - sorted[i]!);
  return sorted.at(-1)! - sorted[0]! >= LEAST_KM && legs.every((km) => km >= 0 && km <= LONGEST_LEG_KM);
}

/**
 * The minutes by which a control's times differ from those of a brevet with that
 * start. Null when they don't fit at all.
 */
export function offBy({ km, opens, closes }: ReadRow, start: number, isFinish: boolean): number | null {
  const finish = isFinish && FINISHES.find(([name]) => km > name && km <= name + MOST_LONGER_KM);
  // The first rule is the usual one.
  const off = (time: number, hours: readonly number[]) =>
    Math.min(...hours.map((hour, i) => Math.abs(laterBy(time, start + hour * 60)) + (i && RARE_MIN)));
  const closing = off(closes, [
    ...(finish ? [finish[1]] : []),
    // Near the start, controls stay open for longer.
    ...(km < 60 ? [1 + km / 20] : []),
    usualHours(km, brevetLimits.cutoff_dt),
  ]);
  const openings = [...(finish ? [finish[0]] : []), km].map((name) => usualHours(name, brevetLimits.open_dt));
  const slowMin = opens === null ? 0 : off(opens, [km / SLOW_OPENING_KMH]);
  const isSlow = slowMin <= SLOW_TOLERANCE_MIN;
  const opening = opens === null ? 0 : Math.min(off(opens, openings), isSlow ? slowMin : Infinity);
  return Math.max(closing, opening) <= TOLERANCE_MIN ? closing + opening : null;
}
