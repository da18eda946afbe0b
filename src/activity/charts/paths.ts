import type { Series } from '../streams/activityStreams.ts';
import type { ChannelPlace } from './chartOptions.ts';
import type { Plot } from './drawPlot.ts';
import { rowOf } from './shapes.ts';

/** The path of a line through the buckets' values, lifted at each gap. */
export function pathOf({ canvas, columns }: Plot, values: Series, place: ChannelPlace): void {
  canvas.beginPath();
  let down = false;
  values.forEach((value, b) => {
    const x = columns[b];
    if (value === null || x == null) {
      down = false;
      return;
    }
    if (down) canvas.lineTo(x, rowOf(place, value));
    else canvas.moveTo(x, rowOf(place, value));
    down = true;
  });
}

/** The path of the area between the values and the plot's bottom, across gaps; false when it is empty. */
export function areaOf({ canvas, columns }: Plot, values: Series, place: ChannelPlace): boolean {
  canvas.beginPath();
  let last: number | null = null;
  values.forEach((value, b) => {
    const x = columns[b];
    if (value === null || x == null) return;
    if (last === null) canvas.moveTo(x, place.bot);
    canvas.lineTo(x, rowOf(place, value));
    last = x;
  });
  if (last === null) return false;
  canvas.lineTo(last, place.bot);
  canvas.closePath();
  return true;
}
