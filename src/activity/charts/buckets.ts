import { mostFrequent } from '../../base/lists.ts';
import type { Series } from '../streams/activityStreams.ts';
import type { ChartOptions } from './chartOptions.ts';

/**
 * Groups of stream points that are drawn as one. Bucket `b` contains the points from `edges[b]` up to the next edge.
 */
export type Buckets = Int32Array;

/**
 * Divides the points into at most `most` buckets. With fewer points than that, each gets its own. An empty bucket is
 * put before each point in `starts`, so that no line is drawn to it.
 */
export function buckets(i0: number, i1: number, most: number, starts: readonly number[] = []): Buckets {
  const points = i1 - i0 + 1;
  const count = Math.min(points, most);
  const edges = new Int32Array(count + 1);
  for (let b = 0; b < count; b++) edges[b] = i0 + Math.floor((b * points) / count);
  edges[count] = i1 + 1;
  const added = starts
    .filter((start) => start > i0 && start <= i1)
    .flatMap((start) => (edges.includes(start) ? [start] : [start, start]));
  return added.length ? Int32Array.of(...edges, ...added).sort() : edges;
}

const bucketCount = (edges: Buckets): number => edges.length - 1;

/** The shortest pause that gets a gap, as a share of the chart. Shorter ones would hardly be visible. */
const LEAST_SHARE = 1 / 100;

/** The points at which the device continued after a pause. On a distance axis, a pause takes up no space. */
export function startsAfterPauses({ st, i0, i1, isDist }: ChartOptions): number[] {
  if (!st || isDist) return [];
  const { t } = st.streams;
  const least = (t[i1]! - t[i0]!) * LEAST_SHARE;
  const long = st.pauses.filter(([from, to]) => to - from >= least);
  return long.map(([, to]) => t.findIndex((seconds) => seconds >= to)).filter((start) => start > 0);
}

/** Whether this is the empty bucket of a pause. */
export const isPause = (edges: Buckets, b: number): boolean => edges[b] === edges[b + 1];

/** The mean of the values in each bucket; null for a bucket without any. */
export function meanOf(edges: Buckets, values: Series | readonly number[]): Series {
  const means: Series = new Array(bucketCount(edges));
  for (let b = 0; b < means.length; b++) {
    let total = 0;
    let count = 0;
    const end = edges[b + 1]!;
    for (let i = edges[b]!; i < end; i++) {
      const value = values[i];
      if (value === null || value === undefined || Number.isNaN(value)) continue;
      total += value;
      count++;
    }
    means[b] = count ? total / count : null;
  }
  return means;
}

/** The most frequent band of each bucket. */
export const modeOf = (edges: Buckets, bands: readonly (number | null)[]): (number | null)[] =>
  Array.from({ length: bucketCount(edges) }, (_, b) => mostFrequent(bands.slice(edges[b], edges[b + 1])));
