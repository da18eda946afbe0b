import { addDays, DAY_MS, localDate } from '../../base/calendarDays.ts';
import { endOfDay } from '../../base/dates.ts';
import { LONGEST_OUTING_MS, SWITCHED_APART_MS } from '../../library/outings/recording.ts';
import { phone } from '../../phone/phone.ts';
import type { HrProfile } from '../../watchconfig/wearer.ts';

/** What the load of an activity depends on. */
export interface LoadMove {
  startMs: number;
  durationS: number;
  /** Beats per minute; 0 when nothing measured them. */
  avgHr: number;
  /** The sport; may be empty. */
  name: string;
  /** How much of it the figures from intervals.icu include, from 0 to 1. */
  reportedShare?: number;
}

export interface ScoredMove extends Pick<LoadMove, 'startMs' | 'durationS' | 'reportedShare'> {
  /** An hour at the hardest effort that can be held for an hour counts as 100. */
  load: number;
  /** Whether the load comes from the heart rate, not from duration and sport. */
  hr: boolean;
}

/** Fitness and fatigue, one value for each day. */
export interface LocalLoadSeries {
  /** Every local day from the first to today. */
  days: string[];
  /** Fitness: the load of the last weeks. */
  ctl: number[];
  /** Fatigue: the load of the last days. */
  atl: number[];
  /** Fitness minus fatigue, including today's activities so far. */
  freshness: number;
  /** The steepest rise of fitness within a week, over the last four weeks. */
  rampPerWeek: number;
  /** The number of recent activities whose load comes from the heart rate, and of the others. */
  hrMoves: number;
  durationMoves: number;
}

export const WINDOW_DAYS = 120;
const RAMP_DAYS = 28;
const FITNESS_KEPT = Math.exp(-1 / 42);
const FATIGUE_KEPT = Math.exp(-1 / 7);

/**
 * The first row with a word found anywhere in the sport's name counts. So "Indoor cycling" doesn't count as "cycling".
 */
const LOADS_PER_HOUR: readonly [words: RegExp, load: number][] = [
  [/walk|hik|trek|nordic/, 9],
  [/indoor cycl|virtual|trainer|spin|zwift/, 55],
  [/cycl|bike|ride|velo|gravel|mtb/, 70],
  [/run|jog|treadmill|trail/, 40],
  [/swim/, 40],
  [/yoga|pilates|stretch|weight|strength|gym|climb|workout|training/, 15],
];
const OTHER_LOAD_PER_HOUR = 30;

export function loadPerHour(sport = ''): number {
  const name = sport.toLowerCase();
  return LOADS_PER_HOUR.find(([words]) => words.test(name))?.[1] ?? OTHER_LOAD_PER_HOUR;
}

/** Load for each unit of Banister's training impulse. */
const TRIMP_TO_LOAD = 0.8;

/** Returns the training impulse, or 0 when the heart rate isn't usable. */
export function banisterTrimp(minutes: number, avgHr: number, { maxHr, restHr, male }: HrProfile): number {
  if (maxHr <= restHr || avgHr <= restHr) return 0;
  const reserve = Math.min(1, (avgHr - restHr) / (maxHr - restHr));
  return minutes * reserve * (male ? 0.64 * Math.exp(1.92 * reserve) : 0.86 * Math.exp(1.67 * reserve));
}

function scored(move: LoadMove, profile: HrProfile | null): ScoredMove[] {
  const { startMs, durationS, avgHr, name, reportedShare } = move;
  if (!(durationS > 0 && durationS * 1000 <= LONGEST_OUTING_MS) || !Number.isFinite(startMs)) return [];
  const impulse = profile && avgHr > 0 ? banisterTrimp(durationS / 60, avgHr, profile) : 0;
  const hr = impulse > 0;
  const load = hr ? TRIMP_TO_LOAD * impulse : (durationS / 3600) * loadPerHour(name);
  return [{ startMs, durationS, hr, load, reportedShare }];
}

const endOf = ({ startMs, durationS }: ScoredMove) => startMs + durationS * 1000;

const isCopy = (one: ScoredMove, other: ScoredMove) =>
  Math.max(Math.abs(one.startMs - other.startMs), Math.abs(endOf(one) - endOf(other))) <= SWITCHED_APART_MS;

/** When an outing was recorded twice, keeps the copy that says more. The earliest outing comes first. */
export function dedupeMoves(moves: readonly ScoredMove[]): ScoredMove[] {
  const kept: ScoredMove[] = [];
  for (const move of moves.toSorted((a, b) => a.startMs - b.startMs)) {
    const twin = kept.at(-1);
    if (!twin || !isCopy(twin, move)) kept.push(move);
    else if (move.hr === twin.hr ? move.load > twin.load : move.hr) kept[kept.length - 1] = move;
  }
  return kept;
}

/** Fitness and fatigue at the end of a day. */
export interface FitnessPoint {
  date: string;
  fitness: number;
  fatigue: number;
}

/**
 * Computes fitness and fatigue day by day. Without a profile, every load comes from duration and sport. `reported` has the
 * figures of intervals.icu, with the earliest day first. They hold for their days, and the activities that they lack
 * are added.
 */
export function computeLocalSeries(
  moves: readonly LoadMove[],
  profile: HrProfile | null,
  now = phone().clock.now(),
  reported: readonly FitnessPoint[] = [],
): LocalLoadSeries {
  const counted = dedupeMoves(moves.flatMap((move) => scored(move, profile)));
  const latest = reported.at(-1);
  const firstDay = localDate(Math.min(now, counted[0]?.startMs ?? now));
  const window = daysBetween(
    reported[0] && reported[0].date < firstDay ? reported[0].date : firstDay,
    localDate(now),
  );
  const missingPart = (move: ScoredMove): ScoredMove => {
    const included = latest && localDate(move.startMs) <= latest.date ? (move.reportedShare ?? 0) : 0;
    return { ...move, load: move.load * (1 - included) };
  };
  const inWindow = counted.filter((move) => endOf(move) >= now - (WINDOW_DAYS + 1) * DAY_MS);
  const loads = loadsByDay(inWindow.map(missingPart));

  const series = { days: [] as string[], ctl: [] as number[], atl: [] as number[] };
  const reportedOn = new Map(reported.map((point) => [point.date, point]));
  let theirs = { fitness: 0, fatigue: 0 };
  let [fitness, fatigue] = [0, 0];
  for (const day of window) {
    const load = loads.get(day) ?? 0;
    fitness = fitness * FITNESS_KEPT + load * (1 - FITNESS_KEPT);
    fatigue = fatigue * FATIGUE_KEPT + load * (1 - FATIGUE_KEPT);
    const point = reportedOn.get(day);
    theirs = point ?? { fitness: theirs.fitness * FITNESS_KEPT, fatigue: theirs.fatigue * FATIGUE_KEPT };
    if (latest && !point && day < latest.date) continue;
    series.days.push(day);
    series.ctl.push(theirs.fitness + fitness);
    series.atl.push(theirs.fatigue + fatigue);
  }
  const recent = counted.filter(({ startMs }) => startMs >= now - WINDOW_DAYS * DAY_MS);
  const hrMoves = recent.filter(({ hr }) => hr).length;
  return {
    ...series,
    freshness: theirs.fitness + fitness - theirs.fatigue - fatigue,
    rampPerWeek: steepestWeek(series.ctl),
    hrMoves,
    durationMoves: recent.length - hrMoves,
  };
}

/** An activity that continues past midnight is split between both days. */
function loadsByDay(moves: readonly ScoredMove[]): Map<string, number> {
  const loads = new Map<string, number>();
  for (const move of moves) {
    const { startMs, load } = move;
    const endMs = endOf(move);
    for (let fromMs = startMs; fromMs < endMs; ) {
      const day = localDate(fromMs);
      const toMs = Math.min(endMs, endOfDay(day) + 1);
      loads.set(day, (loads.get(day) ?? 0) + (load * (toMs - fromMs)) / (endMs - startMs));
      fromMs = toMs;
    }
  }
  return loads;
}

/** Returns the days from `first` to today, but at most as many as the window has. */
const daysBetween = (first: string, today: string): string[] =>
  Array.from({ length: WINDOW_DAYS }, (_, i) => addDays(today, i + 1 - WINDOW_DAYS)).filter(
    (day) => day >= first,
  );

export function steepestWeek(ctl: readonly number[]): number {
  const rises = ctl.map((fitness, i) => fitness - (ctl[i - 7] ?? fitness));
  return Math.max(0, ...rises.slice(-RAMP_DAYS));
}
