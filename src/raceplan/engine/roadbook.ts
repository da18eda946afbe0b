import { wrapped } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { clockText } from './dayMinutes.ts';
import { type Outcome, refusal } from './outcome.ts';
import { areAllowances, isMidnight, LONGEST_LEG_KM, type ReadRow, readBrevet } from './roadbookBrevet.ts';
import { ownLimits } from './roadbookGroups.ts';
import { labelledRows, linesOf, placeRows, type RoadbookRow } from './roadbookRows.ts';
import { areLimits, readByHeads, readPlainly } from './roadbookTable.ts';
import { roundHalfEven } from './rounding.ts';
import { DAY_MIN } from './wallClock.ts';

/** One control of a brevet's roadbook. */
export interface RoadbookControl {
  /** "C1". */
  label: string;
  name: string;
  km: number;
  /** "HH:MM"; null when the row has only one time. */
  open: string | null;
  close: string;
}

/** A row that looks like a control but has no limits, or limits that don't fit the others. */
export interface UnreadControl {
  label: string;
  name: string;
  /** Null when other figures in the row could be the distance, too. */
  km: number | null;
  hasTimes: boolean;
  /** The number of successfully read controls before it. */
  place: number;
}

export interface Roadbook {
  /** In route order. */
  controls: RoadbookControl[];
  unread: UnreadControl[];
  /** The start time for which a brevet's limits are given, in minutes after midnight. */
  start_min: number | null;
}

export interface RoadbookRequest {
  text?: string;
  /** When the ride starts, in minutes after midnight. */
  start_min?: number | null;
}

export function importRoadbook({ text, start_min }: RoadbookRequest): Outcome<Roadbook & { count: number }> {
  if (!text) return refusal(either('no roadbook text or readable PDF provided', 'aucun texte'));
  const lines = linesOf(text);
  const roadbook = readRoadbook(lines, start_min ?? null);
  if (roadbook) return { ok: true, ...roadbook, count: roadbook.controls.length };
  return refusal(
    hasNumberedRows(lines)
      ? either(
          "its table isn't understood; add the controls by hand, or paste lines like 'C1 - PLACE   112,5   9:19   12:30'",
          'son tableau n’est pas compris ; ajoutez les contrôles à la main, ou collez des lignes comme « C1 - LIEU   112,5   9:19   12:30 »',
        )
      : either(
          "no control rows found (expected lines like 'C1 - PLACE ... 112,5 ... 12:30')",
          'aucune ligne de contrôle trouvée (par exemple « C1 - LIEU ... 112,5 ... 12:30 »)',
        ),
  );
}

/** The controls in a whole page of text; empty when it can't be read. Nothing in the app calls this yet. */
export const parseRoadbook = (text: string): RoadbookControl[] =>
  readRoadbook(linesOf(text), null)?.controls ?? [];

const isUsable = ({ numbers, times }: RoadbookRow): boolean => numbers.length > 0 && times.length > 0;

/** Whether the table has rows with a control's number. */
const hasNumberedRows = (lines: readonly string[]): boolean =>
  labelledRows(lines, true).some((row) => /\d/.test(row.label) && isUsable(row));

/** Returns null when in doubt: a wrong limit is worse than one that the rider has to type. */
function readRoadbook(lines: readonly string[], startMin: number | null): Roadbook | null {
  const rowsOf = hasNumberedRows(lines) ? labelledRows : placeRows;
  // "1 046,1" may be one distance or two figures. The reading that finds more controls counts.
  const [a, b] = [true, false].map((isLong) => readRows(rowsOf(lines, isLong), lines, startMin));
  return a && b ? (b.controls.length > a.controls.length ? b : a) : (a ?? b ?? null);
}

const MILES = /(?<!\p{L})(?:mi|miles?|millas|miglia|meilen)(?!\p{L})/iu;

/** No ride has more controls. Larger tables would take too long, because each row is compared with all others. */
const MOST_ROWS = 100;

function readRows(
  rows: readonly RoadbookRow[],
  lines: readonly string[],
  startMin: number | null,
): Roadbook | null {
  const usable = rows.filter(isUsable);
  if (!usable.length || usable.length > MOST_ROWS) return null;
  const brevet = readBrevet(
    usable,
    lines.some((line) => MILES.test(line)),
    startMin,
  );
  const headed = readByHeads(usable, lines);
  const labels = new Set(rows.filter(({ rank }) => rank > 0).map(({ label }) => label));
  const isLabelled = !labels.has('');
  const ways = [
    { found: brevet ? ownLimits(brevet, startMin) : [], isSound: () => true },
    { found: headed, isSound: (read: ReadRow[]) => areLimits(read, null) },
    {
      found: isLabelled ? readPlainly(usable, lines) : [],
      isSound: (read: ReadRow[]) => areLimits(read, 0.05),
    },
  ];
  for (const [i, { found, isSound }] of ways.entries()) {
    const read = inOrder(found);
    const isMost = found.length * 3 >= usable.length * 2 && found.length * 2 >= labels.size;
    if (!read || !isMost || !isSound(read)) continue;
    if (areAllowances(read) && !(startMin !== null && isMidnight(startMin))) return null;
    const start_min = i === 0 && brevet ? startOf(brevet.start) : null;
    return { controls: read.map(controlOf), unread: unreadOf(rows, read), start_min };
  }
  return null;
}

/** Lists each control once. Null when a control has contradictory figures, or when distances don't rise. */
function inOrder(read: readonly ReadRow[]): ReadRow[] | null {
  // Other figures in a line about the start, such as the distance to the car park, don't belong to a control.
  const sorted = read
    .filter(({ row, km }) => !row.isStart || km === 0)
    .toSorted((a, b) => a.row.rank - b.row.rank || a.km - b.km);
  const single = sorted.filter(
    ({ km, closes }, i) => km !== sorted[i - 1]?.km || closes !== sorted[i - 1]?.closes,
  );
  const isInOrder = single.every(({ row, km }, i) => {
    const last = single[i - 1];
    const legKm = km - (last?.km ?? km);
    return legKm >= 0 && legKm <= LONGEST_LEG_KM && (!row.label || row.label !== last?.row.label);
  });
  return single.length && isInOrder ? single : null;
}

/** Without labels, only rows inside the table may be controls. */
function unreadOf(rows: readonly RoadbookRow[], read: readonly ReadRow[]): UnreadControl[] {
  const known = new Set<unknown>(read.map(({ row }) => row.label || row));
  const lines = read.map(({ row }) => row.at);
  const [first, last] = [Math.min(...lines) - 1, Math.max(...lines) + 1];
  const unread: UnreadControl[] = [];
  for (const row of rows) {
    const { label, name, rank, at, numbers, times } = row;
    const isControl = label ? rank > 0 : at >= first && at <= last;
    if (!isControl || known.has(label || row)) continue;
    known.add(label || row);
    const place = read.filter((other) => other.row.rank < rank).length;
    // In any language, the distance of the start is 0.
    if (row.isStart || (!place && numbers.some(({ amount }) => amount === 0))) continue;
    const [from, to] = [read[place - 1]?.km ?? 0, read[place]?.km ?? Infinity];
    const between = numbers.map(({ amount }) => amount).filter((amount) => amount > from && amount < to);
    const km = between.length === 1 ? between[0]! : null;
    unread.push({ label, name, km, hasTimes: times.length > 0, place });
  }
  return unread;
}

const controlOf = ({ row: { label, name }, km, opens, closes }: ReadRow): RoadbookControl => ({
  label,
  name,
  km: roundHalfEven(km, 1),
  open: opens === null ? null : clockText(opens),
  close: clockText(closes),
});

/** Rounds to five minutes. The limits are rounded, and rides start at round times. */
const startOf = (minutes: number): number => wrapped(Math.round(minutes / 5) * 5, DAY_MIN);
