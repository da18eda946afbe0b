import { channelScale } from '../figures/channels.ts';
import { buckets, meanOf, startsAfterPauses } from './buckets.ts';
import type { ChartOptions } from './chartOptions.ts';
import { areaOf } from './paths.ts';
import { ends } from './pointing.ts';
import { type Canvas, chanColour, PLOT_L, PLOT_R, rgba, rrect, SMALL, stroke, write } from './shapes.ts';

const TOP = 18;

/** A small overview of the whole activity, with a frame around the visible range. */
export function drawStrip(canvas: Canvas, W: number, H: number, options: ChartOptions): void {
  const { st, xv, focus, i0, i1, colors, labels } = options;
  const series = focus && st?.streams[focus.key];
  const range = ends(xv);
  if (!series || !range) return;
  const width = W - PLOT_L - PLOT_R;
  const edges = buckets(0, xv.length - 1, Math.max(60, Math.floor(width / 2)), startsAfterPauses(options));
  const scale = channelScale(focus, meanOf(edges, series));
  if (!scale) return;

  const [x0, x1] = range;
  const X = (value: number) => PLOT_L + ((value - x0) / (x1 - x0 || 1)) * width;
  const height = H - TOP - 4;
  const place = { lo: scale.lo, hi: scale.hi, top: TOP, bot: H - 4 };

  rrect(canvas, PLOT_L, TOP, width, height, 6);
  canvas.fillStyle = colors.cardNested;
  canvas.fill();

  const columns = meanOf(edges, xv).map((x) => (x === null ? null : X(x)));
  if (areaOf({ canvas, columns, edges }, scale.vals, place)) {
    canvas.fillStyle = rgba(chanColour(options, focus), 0.35);
    canvas.fill();
  }

  const zoomed = i0 > 0 || i1 < xv.length - 1;
  const right = W - PLOT_R;
  const from = zoomed ? X(xv[i0]!) : PLOT_L;
  const to = zoomed ? X(xv[i1]!) : right;
  canvas.fillStyle = rgba(colors.card, 0.65);
  canvas.fillRect(PLOT_L, TOP, Math.max(0, from - PLOT_L), height);
  canvas.fillRect(to, TOP, Math.max(0, right - to), height);
  rrect(canvas, from, TOP, Math.max(2, to - from), height, 5);
  stroke(canvas, colors.primary, 2);
  write(canvas, labels.stripHint, PLOT_L, 12, { font: SMALL, colour: colors.muted });
}
