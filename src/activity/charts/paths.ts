import type { Series } from '../streams/activityStreams.ts';
import { isPause } from './buckets.ts';
import type { ChannelPlace } from './chartOptions.ts';
import type { Plot } from './drawPlot.ts';
import { rowOf } from './shapes.ts';

/** The number of buckets in a piece of a line. */
const PIECE = 8;

/**
 * Makes the path of a line through the buckets' values, interrupted at each gap. A jagged line is drawn faster in
 * pieces, so `drawPiece` is called to draw the path so far. Pieces meet in the middle of a straight section, where
 * the join is invisible.
 */
export function pathOf(
  { canvas, columns }: Plot,
  values: Series,
  place: ChannelPlace,
  drawPiece?: () => void,
): void {
  canvas.beginPath();
  let before: { x: number; y: number } | null = null;
  values.forEach((value, b) => {
    const x = columns[b];
    if (value === null || x == null) {
      before = null;
      return;
    }
    const y = rowOf(place, value);
    if (!before) canvas.moveTo(x, y);
    else if (drawPiece && b % PIECE === 0) {
      const middle = [(before.x + x) / 2, (before.y + y) / 2] as const;
      canvas.lineTo(...middle);
      drawPiece();
      canvas.beginPath();
      canvas.moveTo(...middle);
    }
    if (before) canvas.lineTo(x, y);
    before = { x, y };
  });
}

/**
 * Makes the path of the area between the values and the bottom of the plot. It continues across gaps but not across
 * pauses. Returns false when it is empty.
 */
export function areaOf(
  { canvas, columns, edges }: Pick<Plot, 'canvas' | 'columns' | 'edges'>,
  values: Series,
  place: ChannelPlace,
): boolean {
  canvas.beginPath();
  let isEmpty = true;
  let last: number | null = null;
  const close = () => {
    if (last !== null) canvas.lineTo(last, place.bot);
    last = null;
  };
  values.forEach((value, b) => {
    if (isPause(edges, b)) close();
    const x = columns[b];
    if (value === null || x == null) return;
    if (last === null) canvas.moveTo(x, place.bot);
    canvas.lineTo(x, rowOf(place, value));
    last = x;
    isEmpty = false;
  });
  close();
  return !isEmpty;
}
