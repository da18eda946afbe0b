/*
 * Checks how pointer columns and requested windows become stream indices, and how points are
 * shared out among buckets, with and without pauses. Plain arrays and partial objects stand for
 * real activities, so no canvas is needed.
 */
import { expect, test } from 'vitest';
import { buckets, meanOf, modeOf, startsAfterPauses } from './buckets.ts';
import type { ChartOptions } from './chartOptions.ts';
import { idxAt, zoomRange } from './pointing.ts';

// A window from 10 to 12 is widened to 8 around its centre 11. One from 90 to 105 moves back by 6
// to end at 99.
test.each([
  [100, 10, 12, [7, 15]],
  [100, -5, 20, [0, 25]],
  [100, 90, 105, [84, 99]],
  [100, 2.5, 20.5, [3, 21]],
  [100, 0.4, 98.9, null],
  [9, 3, 4, null],
  [10, 0, 2, [0, 8]],
])('a window in %i points from %d to %d is %j', (count, from, to, zoom) => {
  expect(zoomRange(count, from, to)).toEqual(zoom);
});

test('a pixel selects the nearest point with an x value', () => {
  const xv = [0, 1, Number.NaN, 3, 4];
  // One x unit is 100 pixels. Column 246 is x = 2, equally near 1 and 3, so the first wins.
  const plot = { L: 46, R: 12, W: 458, x0: 0, x1: 4, i0: 0, i1: 4 } as Parameters<typeof idxAt>[0];
  expect([10, 46, 95, 97, 246, 247, 500].map((px) => idxAt(plot, xv, px))).toEqual([0, 0, 0, 1, 1, 3, 4]);
});

test('an empty bucket keeps what was before a pause apart from what came after it', () => {
  const [t, pauses] = [[0, 1, 2, 3602, 3603, 3604], [[2, 3602]]];
  const options = { st: { streams: { t }, pauses }, i0: 0, i1: 5, isDist: false } as unknown as ChartOptions;
  // The pause turns two requested buckets into three, the middle one empty.
  const edges = buckets(0, 5, 2, startsAfterPauses(options));
  expect(meanOf(edges, t)).toEqual([1, null, 3603]);
  expect(meanOf(buckets(0, 5, 3, startsAfterPauses(options)), t)).toEqual([0.5, 2, null, 3602, 3603.5]);
  expect(startsAfterPauses({ ...options, isDist: true })).toEqual([]);
});

test('each point is in exactly one bucket', () => {
  const edges = buckets(10, 109, 60);
  expect([...edges].every((edge, b) => b === 0 || edge > edges[b - 1]!)).toBe(true);
  expect([edges[0], edges.at(-1), edges.length]).toEqual([10, 110, 61]);
  expect(meanOf(buckets(0, 3, 2), [1, null, null, Number.NaN])).toEqual([1, null]);
  // In the second bucket 1 and 2 tie, and the earlier wins.
  expect(modeOf(buckets(0, 5, 2), [1, 2, 2, 1, 2, null])).toEqual([2, 1]);
});
