import { plainNumber } from '../../base/figures.ts';
import { channelScale, niceTicks } from '../figures/channels.ts';
import type { Series } from '../streams/activityStreams.ts';
import { type Buckets, buckets, meanOf, modeOf, startsAfterPauses } from './buckets.ts';
import type { ChannelPlace, ChartChannel, ChartOptions, PlotGeometry } from './chartOptions.ts';
import { areaOf } from './paths.ts';
import { drawLegend } from './plotLegend.ts';
import { drawFocus, drawPlannedBlocks, drawSideLine } from './plotLines.ts';
import { type Canvas, PLOT_L, PLOT_R, rgba, rrect, stroke, TICK, write, zoneColour } from './shapes.ts';

/** The data that all parts of a plot use. */
export interface Plot {
  canvas: Canvas;
  options: ChartOptions;
  geometry: PlotGeometry;
  edges: Buckets;
  /** The pixel column of each bucket; null where it has no x value. */
  columns: Series;
  /** The colour band of each bucket; null when the chart isn't coloured. */
  bands: (number | null)[] | null;
}

const ALTITUDE = { key: 'alt', min_span: 60 } as const;

/** Draws the lines on a cleared canvas. Returns null, and draws nothing, when there is nothing to show. */
export function drawPlot(canvas: Canvas, W: number, H: number, options: ChartOptions): PlotGeometry | null {
  const { st, xv, i0, i1, channels, focus, ribbon, target, isDist, colors } = options;
  if (!st?.streams || !channels.length || !focus || i1 - i0 < 1) return null;
  const edges = buckets(
    i0,
    i1,
    Math.max(60, Math.floor((W - PLOT_L - PLOT_R) / 3)),
    startsAfterPauses(options),
  );
  const xs = meanOf(edges, xv);
  const finite = xs.filter((x) => x !== null);
  if (finite.length < 2) return null;
  const [x0, x1] = [finite[0]!, finite.at(-1)!];

  const showsAltitude = channels.some((channel) => channel.key === 'alt');
  const altitudes = !showsAltitude && st.streams.alt ? meanOf(edges, st.streams.alt) : null;
  const silhouette = altitudes && channelScale(ALTITUDE, altitudes);
  const planned = Boolean(target) && !isDist && channels.some((channel) => channel.key === 'pw');
  const legend = drawLegend(canvas, W, options, { silhouette: Boolean(silhouette), planned });

  const TB = legend.y + 16;
  const PB = H - (ribbon ? 38 : 22);
  const X = (value: number) => PLOT_L + ((value - x0) / (x1 - x0 || 1)) * (W - PLOT_L - PLOT_R);
  const geometry: PlotGeometry = {
    L: PLOT_L,
    R: PLOT_R,
    W,
    TB,
    PB,
    x0,
    x1,
    i0,
    i1,
    scales: {},
    legendHits: legend.hits,
    X,
  };
  const columns = xs.map((x) => (x === null ? null : X(x)));
  const bands = ribbon && modeOf(edges, ribbon.bands);
  const plot: Plot = { canvas, options, geometry, edges, columns, bands };

  rrect(canvas, PLOT_L + 0.5, TB + 0.5, W - PLOT_L - PLOT_R - 1, PB - TB - 1, 6);
  stroke(canvas, colors.border, 1);
  if (silhouette && areaOf(plot, silhouette.vals, { ...silhouette, top: TB, bot: PB })) {
    canvas.fillStyle = rgba(colors.borderStrong, 0.28);
    canvas.fill();
  }
  for (const channel of channels) if (channel.id !== focus.id) drawChannel(plot, channel, planned);
  drawChannel(plot, focus, planned);
  drawRibbon(plot);
  drawXLabels(canvas, H, isDist, geometry, colors.muted);
  return geometry;
}

function drawChannel(plot: Plot, channel: ChartChannel, planned: boolean): void {
  const { options, geometry, edges } = plot;
  const series = options.st?.streams[channel.key];
  const scale = series && channelScale(channel, meanOf(edges, series));
  if (!series || !scale) return;

  const blocks = planned && channel.key === 'pw' ? (options.target?.blocks ?? []) : [];
  const highest = 1.05 * blocks.reduce((most, block) => Math.max(most, block.lo, block.hi), 0);
  if (highest > scale.hi) {
    scale.hi = highest;
    scale.ticks = niceTicks(scale.lo, highest).map((value) => [value, plainNumber(value)]);
  }

  const place: ChannelPlace = { lo: scale.lo, hi: scale.hi, top: geometry.TB, bot: geometry.PB };
  geometry.scales[channel.id] = place;
  drawPlannedBlocks(plot, blocks, place);
  if (channel.id === options.focus?.id) drawFocus(plot, channel, series, scale, place);
  else drawSideLine(plot, channel, scale.vals, place);
}

function drawRibbon({ canvas, options, geometry, columns, bands }: Plot): void {
  const { ribbon } = options;
  if (!ribbon || !bands) return;
  for (let b = 0; b + 1 < columns.length; b++) {
    const [band, from, to] = [bands[b], columns[b], columns[b + 1]];
    if (band == null || from == null || to == null) continue;
    canvas.fillStyle = zoneColour(options, ribbon.colourOf(band));
    canvas.fillRect(from, geometry.PB + 4, Math.max(0.6, to - from + 0.4), 11);
  }
}

const LONG_S = 9000;

function drawXLabels(
  canvas: Canvas,
  height: number,
  isDist: boolean,
  { x0, x1, X }: PlotGeometry,
  colour: string,
): void {
  const [size, name] = isDist ? [1, 'km'] : x1 > LONG_S ? [3600, 'h'] : [60, 'min'];
  for (const tick of niceTicks(x0 / size, x1 / size, 5)) {
    const text = `${plainNumber(tick)} ${name}`;
    write(canvas, text, X(tick * size), height - 6, { font: TICK, colour, align: 'center' });
  }
}
