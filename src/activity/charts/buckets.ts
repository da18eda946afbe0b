import type { Series } from '../streams/activityStreams.ts';

/** Runs of stream points that are drawn as one: bucket `b` holds the points from `edges[b]` up to the next edge. */
export type Buckets = Int32Array;

/** Every point is its own bucket as long as there are no more than `most`. */
export function buckets(i0: number, i1: number, most: number): Buckets {
  const points = i1 - i0 + 1;
  const count = Math.min(points, most);
  const edges = new Int32Array(count + 1);
  for (let b = 0; b < count; b++) edges[b] = i0 + Math.floor((b * points) / count);
  edges[count] = i1 + 1;
  return edges;
}

const bucketCount = (edges: Buckets): number => edges.length - 1;

/** The mean of each bucket's present values; null for a bucket without one. */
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

/** The most frequent band of each bucket; of equally frequent ones, that which got there first. */
export function modeOf(edges: Buckets, bands: readonly (number | null)[]): (number | null)[] {
  return Array.from({ length: bucketCount(edges) }, (_, b) => {
    const counts: number[] = [];
    let leader: number | null = null;
    const end = edges[b + 1]!;
    for (let i = edges[b]!; i < end; i++) {
      const band = bands[i];
      if (band === null || band === undefined) continue;
      const count = (counts[band] ?? 0) + 1;
      counts[band] = count;
      if (leader === null || count > counts[leader]!) leader = band;
    }
    return leader;
  });
}
