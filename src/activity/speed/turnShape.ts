import { angleDiff, bearing } from '../../base/geodesy.ts';
import type { TimedPoint } from './cleaning.ts';

export interface TurnAnalysis {
  /** The index of the point farthest from the start. */
  tip: number;
  /** "Cap": the heading there. */
  cap: number;
  /** "Empannage": whether the turn is a gybe, which goes through downwind. Otherwise it is a tack. */
  empannage: boolean;
  /** The lowest speed during the run, in knots. */
  vmin: number | null;
}

/** The shape of a run that comes back near its start. */
export function analyserVirage(
  points: readonly TimedPoint[],
  i: number,
  j: number,
  windDir: number | null,
): TurnAnalysis {
  const start = points[i]!;
  const shrink = Math.cos((start.lat * Math.PI) / 180);
  let tip = i + 1;
  let farthest = -1;
  let vmin: number | null = null;
  for (let k = i; k <= j; k++) {
    const point = points[k]!;
    const speed = point.speed ?? null;
    if (speed !== null && (vmin === null || speed < vmin)) vmin = speed;
    if (k === i || k === j) continue;
    const squared = ((point.lon - start.lon) * shrink) ** 2 + (point.lat - start.lat) ** 2;
    if (squared > farthest) {
      farthest = squared;
      tip = k;
    }
  }
  const cap = bearing(points[Math.max(tip - 1, i)]!, points[Math.min(tip + 1, j)]!);
  return { tip, cap, empannage: windDir === null || angleDiff(cap, windDir) > 90, vmin };
}
