import { sumOf } from '../../base/lists.ts';
import { brevetLimits, usualHours } from './brevetLimits.ts';
import { laterBy } from './dayMinutes.ts';
import { KM_PER_MILE, type ReadRow } from './roadbookBrevet.ts';
import { type Cell, type Column, cellsOf, columnsInPlace } from './roadbookColumns.ts';
import type { RoadbookRow } from './roadbookRows.ts';
import { DAY_MIN } from './wallClock.ts';

/**
 * Reads tables of rides with their own rules. The columns are known by their
 * headings, or because there are no others.
 */

type Role = 'km' | 'miles' | 'opens' | 'closes' | 'other';

/** The first match counts: "Partial km" isn't a distance from the start. */
const ROLES: readonly (readonly [Role, RegExp])[] = [
  [
    'other',
    /parti[ae]l|parzial|parcial|inter|étape|stage|\bleg\b|section|etappe|abschnitt|tappa|tramo|rest|to go|d\+|dénivel|ascen|climb|elev|höhen|disliv|desniv|alti|prév|plan|\beta\b|estim|previst|passage|service|shop|magasin|allou|allowed|durée|dauer|temps|date/,
  ],
  ['miles', /\bmi(?:les?)?\b|millas|miglia|meilen/],
  ['closes', /ferm|clos|schlie|schluss|chiu|cierr|latest|tard|limit|cut.?off/],
  ['opens', /ouv|open|öffn|apert|abre|earliest|tôt/],
  ['km', /km|kilom|dist|total|cumul|gesamt|strecke/],
];
const LINES_OF_HEADS = 4;

const roleOf = ({ text }: Cell): Role | undefined =>
  ROLES.find(([, words]) => words.test(text.toLowerCase()))?.[0];

/** The column headings above the first row. A heading may take several lines. */
function headsOver(lines: readonly string[], first: number): Cell[] {
  const heads: Cell[] = [];
  for (const line of lines.slice(Math.max(0, first - LINES_OF_HEADS), first)) {
    const cells = cellsOf(line);
    if (!cells.some(roleOf)) continue;
    for (const cell of cells) {
      const above = heads.find(({ from, to }) => from < cell.to && to > cell.from);
      if (above) above.text += ` ${cell.text}`;
      else heads.push(cell);
    }
  }
  return heads;
}

/** Empty unless the headings name the distance and the closing time, and each row has both. */
export function readByHeads(rows: readonly RoadbookRow[], lines: readonly string[]): ReadRow[] {
  const heads = headsOver(lines, Math.min(...rows.map(({ at }) => at)));
  const [numbers, times] = [rows.map((row) => row.numbers), rows.map((row) => row.times)].map((values) =>
    columnsInPlace(values).map((column) => ({ column, head: headOver(heads, column) })),
  ) as [HeadedColumn[], HeadedColumn[]];
  // Pasted text may have lost its alignment.
  const isAligned = heads.every(
    (head) =>
      roleOf(head) === undefined ||
      roleOf(head) === 'other' ||
      [...numbers, ...times].some((found) => found.head === head),
  );
  const hasGroups = times.filter(({ head }) => head && roleOf(head) === 'closes').length > 1;
  if (!isAligned || hasGroups) return [];
  const named = (columns: readonly HeadedColumn[], role: Role) =>
    columns.find(({ head }) => head && roleOf(head) === role)?.column.values;
  const km = named(numbers, 'km');
  const distances = km ?? named(numbers, 'miles');
  const [closings, openings] = [named(times, 'closes'), named(times, 'opens')];
  const read = rows.flatMap((row, i) => {
    const [distance, closes] = [distances?.[i], closings?.[i]];
    if (!distance || !closes) return [];
    const opens = openings?.[i]?.amount ?? null;
    return [{ row, km: distance.amount * (km ? 1 : KM_PER_MILE), closes: closes.amount, opens }];
  });
  return read.length === rows.length ? read : [];
}

interface HeadedColumn {
  column: Column;
  head: Cell | undefined;
}

/** The heading above a column. Of several, the one nearest to its middle counts. */
function headOver(heads: readonly Cell[], column: Column): Cell | undefined {
  const values = column.values.filter((value) => value !== undefined);
  const from = Math.min(...values.map((value) => value.from));
  const to = Math.max(...values.map((value) => value.to));
  const apart = (head: Cell) => Math.abs(head.from + head.to - from - to);
  return heads.filter((head) => head.from < to && head.to > from).toSorted((a, b) => apart(a) - apart(b))[0];
}

/** Empty unless each row has one distance, and all have one time or all have two. */
export function readPlainly(rows: readonly RoadbookRow[], lines: readonly string[]): ReadRow[] {
  const heads = headsOver(lines, Math.min(...rows.map(({ at }) => at)));
  const count = rows[0]?.times.length ?? 0;
  const isPlain = rows.every(({ numbers, times }) => numbers.length === 1 && times.length === count);
  if (!isPlain || count < 1 || count > 2 || heads.some((head) => roleOf(head) === 'other')) return [];
  return rows.map((row) => ({
    row,
    km: row.numbers[0]!.amount,
    closes: row.times.at(-1)!.amount,
    opens: count > 1 ? row.times[0]!.amount : null,
  }));
}

/**
 * Whether the times may be limits: they get later from control to control, at a pace that riders can manage.
 * `lessTime` is the largest share by which they may fall short of the usual time. It is null when the headings
 * already name limits.
 */
export function areLimits(read: readonly ReadRow[], lessTime: number | null): boolean {
  const closings = legsOf(read, 'cutoff_dt', ({ closes }) => closes);
  const openings = legsOf(read, 'open_dt', ({ opens }) => opens ?? Number.NaN);
  const [closing, opening] = [closings, openings].map((legs) => ({
    usualMin: sumOf(legs.map((leg) => leg.usualMin)),
    laterMin: sumOf(legs.map((leg) => leg.laterMin)),
  })) as [Leg, Leg];
  // Planned times are faster than the closings and slower than the openings.
  const maybePlanned =
    closing.laterMin < -(lessTime ?? 1) * closing.usualMin - 30 ||
    opening.laterMin > 0.45 * opening.usualMin + 30;
  return (
    read.every(isWindow) &&
    closings.every(
      ({ usualMin, laterMin }) => laterMin >= -0.4 * usualMin - 30 && laterMin <= usualMin + 60,
    ) &&
    (lessTime === null || !maybePlanned)
  );
}

/** From one control to the next: how much time brevets allow, and how much more the table allows. */
interface Leg {
  usualMin: number;
  laterMin: number;
}

const legsOf = (
  read: readonly ReadRow[],
  key: keyof typeof brevetLimits,
  timeOf: (row: ReadRow) => number,
): Leg[] =>
  read.slice(1).map((row, i) => {
    const last = read[i]!;
    const usualMin = (usualHours(row.km, brevetLimits[key]) - usualHours(last.km, brevetLimits[key])) * 60;
    return { usualMin, laterMin: laterBy(timeOf(row) - timeOf(last), usualMin) };
  });

/** Whether a control is open for about as long as usual. */
function isWindow({ km, opens, closes }: ReadRow): boolean {
  const usual = (usualHours(km, brevetLimits.cutoff_dt) - usualHours(km, brevetLimits.open_dt)) * 60;
  const isOfDay = closes <= DAY_MIN && (opens ?? 0) <= DAY_MIN;
  return isOfDay && (opens === null || Math.abs(laterBy(closes - opens, usual)) <= usual * 0.4 + 45);
}
