import type { RoutePoint } from '../../base/geodesy.ts';
import { pointsPast } from '../alongLine.ts';
import type { GpxTurn } from '../gpxRoute.ts';
import { distanceM } from '../planeLine.ts';
import { findForks } from './forks.ts';
import { findPasses } from './passes.ts';
import { type PinWord, WEIGHT } from './pinWords.ts';
import { SIGHT_M } from './roads.ts';
import { type RouteLine, routeLineOf, STEP_M } from './routeLine.ts';
import { findTurnarounds } from './turnarounds.ts';

/** A place where somebody who follows the line on a screen needs a direction. */
export interface PinEvent {
  /** A fork of the line, a place where it turns back, or a turn in the route's file. */
  kind: 'decision' | 'turn' | 'file';
  /** Index of the resampled point. */
  idx: number;
  km: number;
  word: PinWord;
  /** The fork's number, which is the same at each pass; -1 for others. */
  jid: number;
  /** If there isn't room for all pins, those with the lowest weight are left out. */
  weight: number;
}

export interface PinAnalysis extends RouteLine {
  pts: readonly RoutePoint[];
  /** In the order of the route. */
  events: PinEvent[];
  /** The number of dead ends that are too short to matter. */
  spikes: number;
}

/** `pts` has two or more points; `fileTurns` are the turns in the route's file. */
export function analyzePins(pts: readonly RoutePoint[], fileTurns: readonly GpxTurn[] = []): PinAnalysis {
  const route = routeLineOf(pts);
  const { res, al } = route;
  const passes = findPasses(res);
  const forks = findForks(passes);
  const { turnarounds, spikes } = findTurnarounds(passes.roads);
  const fromLine = [
    ...forks.map(({ at, word, loopM }) => ({
      kind: 'decision' as const,
      idx: at,
      word,
      jid: forks.findIndex((other) => distanceM(res, other.at, at) <= SIGHT_M),
      weight: word === 'Straight' ? WEIGHT.straight : WEIGHT.fork + loopM,
    })),
    ...turnarounds.map((idx) => ({
      kind: 'turn' as const,
      idx,
      word: 'Turn back' as const,
      jid: -1,
      weight: WEIGHT.back,
    })),
  ];
  const fromFile = turnsOnRoute(route, fileTurns)
    .filter(({ idx }) => fromLine.every((event) => Math.abs(event.idx - idx) * STEP_M > SIGHT_M))
    .map((turn) => ({ kind: 'file' as const, jid: -1, weight: WEIGHT.fileTurn, ...turn }));
  const events = [...fromLine, ...fromFile].map((event) => ({ ...event, km: al[event.idx]! / 1000 }));
  return { ...route, pts, spikes, events: events.sort((a, b) => a.idx - b.idx) };
}

/** A turn farther off than this isn't on the route. */
const NEAR_M = 30;

function turnsOnRoute({ res, ll }: RouteLine, fileTurns: readonly GpxTurn[]) {
  if (!fileTurns.length) return [];
  const line = Array.from(res.x, (x, at) => ll(x, res.y[at]!));
  return [...pointsPast(line, fileTurns, NEAR_M)].flatMap((idx, turn) =>
    idx < 0 ? [] : { idx, word: fileTurns[turn]!.word },
  );
}

/** The figures that both targets report. */
export function pinFigures({ al, events, spikes, pts }: PinAnalysis) {
  const decisions = events.filter(({ kind }) => kind === 'decision');
  return {
    km: Math.round(al.at(-1)! / 10) / 100,
    pointsIn: pts.length,
    junctions: new Set(decisions.map(({ jid }) => jid)).size,
    decisions: decisions.length,
    turnarounds: events.filter(({ kind }) => kind === 'turn').length,
    ignoredSpikes: spikes,
  };
}
