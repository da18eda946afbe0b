import type { RoutePoint } from '../../app/routes.ts';
import { decisionsAt, type PinWord } from './decisions.ts';
import { findJunctions, gridOf } from './junctions.ts';
import { layOut, type RouteLine } from './routeLine.ts';
import { findTurnarounds } from './turnarounds.ts';

/** A place where a line on a screen doesn't tell which way to go. */
export interface PinEvent {
  kind: 'decision' | 'turn';
  /** Index of the resampled point. */
  idx: number;
  km: number;
  word: PinWord;
  /** The junction's number; -1 for a turn. */
  jid: number;
}

export interface PinAnalysis extends RouteLine {
  pts: readonly RoutePoint[];
  /** In the order of the route. */
  events: PinEvent[];
  /** Short ways there and back, which count for nothing. */
  spikes: number;
}

/** Finds where a route of two or more points meets itself or turns back. */
export function analyzePins(pts: readonly RoutePoint[]): PinAnalysis {
  const route = layOut(pts);
  const { res, al } = route;
  const { turnarounds, spikes } = findTurnarounds(res);
  const grid = gridOf(res);
  const event = (kind: PinEvent['kind'], idx: number, word: PinWord, jid: number): PinEvent => ({
    kind,
    idx,
    km: al[idx]! / 1000,
    word,
    jid,
  });
  const decisions = findJunctions(route, grid, turnarounds).flatMap((junction, jid) =>
    decisionsAt(res, grid, junction).map(({ at, word }) => event('decision', at, word, jid)),
  );
  const turns = turnarounds.map(({ apex }) => event('turn', apex, 'Turn back', -1));
  return { ...route, pts, spikes, events: [...decisions, ...turns].sort((a, b) => a.km - b.km) };
}

/** What both targets tell about a route. */
export function pinFigures({ al, events, spikes, pts }: PinAnalysis) {
  const decisions = events.filter(({ kind }) => kind === 'decision');
  return {
    km: Math.round(al.at(-1)! / 10) / 100,
    pointsIn: pts.length,
    junctions: new Set(decisions.map(({ jid }) => jid)).size,
    decisions: decisions.length,
    turnarounds: events.length - decisions.length,
    ignoredSpikes: spikes,
  };
}
