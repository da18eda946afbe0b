import type { PlotGeometry } from './chartOptions.ts';
import { PLOT_L, PLOT_R } from './shapes.ts';

/** The first and the last x value; null with fewer than two. */
export function ends(xv: readonly number[]): [first: number, last: number] | null {
  const first = xv.findIndex(Number.isFinite);
  const last = xv.findLastIndex(Number.isFinite);
  return last > first ? [xv[first]!, xv[last]!] : null;
}

/** The point nearest to an x value, among those from `from` to `to`. If two are equally near, the first one. */
function nearest(xv: readonly number[], x: number, from: number, to: number): number {
  let best = from;
  let least = Number.POSITIVE_INFINITY;
  for (let i = from; i <= to; i++) {
    const distance = Math.abs(xv[i]! - x);
    if (distance < least) {
      least = distance;
      best = i;
    }
  }
  return best;
}

/** The visible stream point at a pixel column of the plot; -1 without a plot. */
export function idxAt(geometry: PlotGeometry | null, xv: readonly number[], px: number): number {
  if (!geometry) return -1;
  const { L, R, W, x0, x1, i0, i1 } = geometry;
  return nearest(xv, x0 + ((px - L) / (W - L - R)) * (x1 - x0), i0, i1);
}

/** The stream point at a pixel column of the overview. */
export function stripIdxAt(W: number, xv: readonly number[], px: number): number {
  const range = ends(xv);
  if (!range) return 0;
  const [x0, x1] = range;
  return nearest(xv, x0 + ((px - PLOT_L) / (W - PLOT_L - PLOT_R)) * (x1 - x0), 0, xv.length - 1);
}

export type Zoom = [first: number, last: number] | null;

const NARROWEST = 8;

/** Fits a requested range into `count` points; null when it contains all of them. */
export function zoomRange(count: number, from: number, to: number): Zoom {
  const last = count - 1;
  let [a, b] = [from, to];
  if (b - a < NARROWEST) {
    const centre = (a + b) / 2;
    a = centre - NARROWEST / 2;
    b = centre + NARROWEST / 2;
  }
  if (a < 0) {
    b -= a;
    a = 0;
  }
  if (b > last) {
    a = Math.max(0, a - (b - last));
    b = last;
  }
  return b - a >= last - 0.5 ? null : [Math.floor(a + 0.5), Math.floor(b + 0.5)];
}
