/*
 * Draws the data of a plot: pale secondary lines, the main line with its scale and labels, and the
 * planned power blocks. `drawFocus` chooses between a plain line over a tinted area and a line
 * split into zone-coloured runs, then puts the scale, average and highest point on top. Lines use
 * one value per bucket, while the highest point is searched in the raw series. Rows come from the
 * `place` passed in, so its `lo` and `hi` must be in the same shown units as the values.
 */
import { clamp, written } from '../../base/figures.ts';
import { mean } from '../../base/lists.ts';
import { type ChannelScale, channelValueText, shownValue } from '../figures/channels.ts';
import type { PowerBlock } from '../figures/guidedWorkouts.ts';
import type { ChannelKey, Series } from '../streams/activityStreams.ts';
import { movingSeconds } from '../streams/pauses.ts';
import { meanOf } from './buckets.ts';
import type { ChannelPlace, ChartChannel, ChartRibbon } from './chartOptions.ts';
import type { Plot } from './drawPlot.ts';
import { areaOf, pathOf } from './paths.ts';
import {
  BADGE,
  chanColour,
  dot,
  PLOT_L,
  PLOT_R,
  rgba,
  rowOf,
  rrect,
  rule,
  stroke,
  TICK,
  TICK_BOLD,
  widthOf,
  write,
  zoneColour,
} from './shapes.ts';

/** A secondary line: thin and pale. */
export function drawSideLine(plot: Plot, channel: ChartChannel, values: Series, place: ChannelPlace): void {
  const { canvas, options } = plot;
  const colour = rgba(chanColour(options, channel), options.ribbon ? 0.45 : 0.7);
  canvas.lineJoin = 'round';
  const draw = () => stroke(canvas, colour, 1.4);
  // `pathOf` strokes each finished piece itself but leaves the last one as the current path, so
  // `draw` has to be called once more.
  pathOf(plot, values, place, draw);
  draw();
}

/** The main line with its scale, average and highest point. */
export function drawFocus(
  plot: Plot,
  channel: ChartChannel,
  series: Series,
  scale: ChannelScale,
  place: ChannelPlace,
): void {
  const { canvas, options } = plot;
  const { ribbon } = options;
  const colour = chanColour(options, channel);
  // Zone colours need a ribbon for this same channel; a ribbon for another channel leaves the main
  // line plain.
  if (ribbon?.key === channel.key && plot.bands) {
    drawZoneLine(plot, ribbon, plot.bands, scale.vals, place, colour);
  } else {
    // The area is filled before the line's path is begun, since both use the canvas's one current
    // path and the line belongs on top.
    if (areaOf(plot, scale.vals, place)) {
      canvas.fillStyle = rgba(colour, 0.16);
      canvas.fill();
    }
    const draw = () => strokeRound(plot, colour, 2.4);
    pathOf(plot, scale.vals, place, draw);
    draw();
  }
  drawScale(plot, channel, scale, place, colour);
  if (channel.key !== 'alt') drawAverage(plot, channel, series, place);
  drawHighest(plot, channel, series, place, colour);
}

function strokeRound({ canvas }: Plot, colour: string, width: number): void {
  canvas.lineJoin = 'round';
  canvas.lineCap = 'round';
  stroke(canvas, colour, width);
  canvas.lineCap = 'butt';
}

interface BandRun {
  band: number | null;
  /** The first and the last bucket. */
  from: number;
  to: number;
}

/** Adjacent runs share a bucket, so that the line has no gaps. */
function bandRuns(bands: (number | null)[], values: Series, columns: Series): BandRun[] {
  const runs: BandRun[] = [];
  let open: BandRun | null = null;
  values.forEach((value, b) => {
    if (value === null || columns[b] == null) {
      open = null;
      return;
    }
    const band = bands[b] ?? null;
    // With no open run the left side is undefined, which also differs from a null band, so a run
    // without a zone can start after a gap.
    if (open?.band === band) {
      open.to = b;
      return;
    }
    // Bands 1, 1, 2, 2 give the runs 0–1 and 1–3: the second starts at the bucket where the first
    // ended. After a gap there is nothing to join, so the run starts at its own bucket.
    open = { band, from: open ? open.to : b, to: b };
    runs.push(open);
  });
  // A run of one bucket has no length to draw. Bands 1, 2, 2 give 0–0 and 0–2, and dropping the
  // first loses nothing because the second covers its bucket.
  return runs.filter((run) => run.to > run.from);
}

/** The main line in the colours of its zones, with an outline. */
function drawZoneLine(
  plot: Plot,
  ribbon: ChartRibbon,
  bands: (number | null)[],
  values: Series,
  place: ChannelPlace,
  plainColour: string,
): void {
  const { canvas, options, columns } = plot;
  const runs = bandRuns(bands, values, columns);
  const trace = ({ from, to }: BandRun) => {
    canvas.beginPath();
    // The first `lineTo` on an empty path acts as a `moveTo`. The assertions hold because
    // `bandRuns` ends a run at every missing value or column.
    for (let b = from; b <= to; b++) canvas.lineTo(columns[b]!, rowOf(place, values[b]!));
  };
  const colourOf = (band: number) => zoneColour(options, ribbon.colourOf(band));

  // The order matters: fills first, then the wide outline over their upper edges, then the
  // narrower coloured runs on the outline.
  for (const run of runs) {
    if (run.band === null) continue;
    trace(run);
    canvas.lineTo(columns[run.to]!, place.bot);
    canvas.lineTo(columns[run.from]!, place.bot);
    canvas.closePath();
    canvas.fillStyle = rgba(colourOf(run.band), 0.28);
    canvas.fill();
  }
  // Without `drawPiece` the whole line stays one path, which the next call strokes once. That call
  // also leaves round joins and flat caps set, so coloured runs end at their shared bucket without
  // bulging into each other.
  pathOf(plot, values, place);
  strokeRound(plot, options.zone.casing ?? plainColour, 5);
  for (const run of runs) {
    trace(run);
    stroke(canvas, run.band === null ? plainColour : colourOf(run.band), 2.8);
  }
}

function drawScale(
  { canvas, options, geometry }: Plot,
  channel: ChartChannel,
  scale: ChannelScale,
  place: ChannelPlace,
  colour: string,
): void {
  const { colors } = options;
  for (const [value, label] of scale.ticks) {
    const y = rowOf(place, value);
    rule(canvas, PLOT_L, geometry.W - PLOT_R, y, colors.border, [2, 4]);
    write(canvas, label, 40, y + 3, { font: TICK, colour: colors.muted, align: 'right' });
  }
  write(canvas, channel.unit, 40, place.top - 9, { font: TICK_BOLD, colour, align: 'right' });
}

/** Shown as the pace at a standstill. */
const NO_PACE = '–';

function drawAverage(plot: Plot, channel: ChartChannel, series: Series, place: ChannelPlace): void {
  const { canvas, options, geometry } = plot;
  const average = averageOf(plot, channel, series);
  if (average === null) return;
  const { colors, labels } = options;
  // The average is already in shown units, but `channelValueText` multiplies by `mul` again, so it
  // is divided out first. With a `mul` of 3.6, 18 goes in as 5 and is written as 18.
  const value = channelValueText(channel, average / (channel.mul ?? 1)) ?? NO_PACE;
  const text = `${labels.avg} ${value} ${channel.unit}`;
  // The average can lie outside the drawn range; clamping keeps the dashed line at the plot's
  // edge, while the text still gives the real figure.
  const y = rowOf(place, clamp(average, place.lo, place.hi));
  rule(canvas, PLOT_L, geometry.W - PLOT_R, y, rgba(colors.text, 0.7), [5, 4]);
  rrect(canvas, 50, y - 19, widthOf(canvas, text, BADGE) + 12, 16, 4);
  canvas.fillStyle = colors.text;
  canvas.fill();
  write(canvas, text, 56, y - 7, { font: BADGE, colour: colors.background });
}

/**
 * The device's own figure, if the whole activity is visible. The streams are reduced, and so lack the highest points.
 */
function reportedOverall(
  { st, i0, i1 }: Plot['options'],
  key: ChannelKey,
  kind: 'avg' | 'max',
): number | null {
  const name = key === 'v' ? 'speed' : key;
  const isWhole = i0 === 0 && i1 === st!.streams.t.length - 1;
  const figures: Partial<Record<string, number | null>> = { ...st!.summary };
  // `||` also turns a reported 0 into null, so a zero counts as no figure and callers fall back to
  // the streams.
  return (isWhole && figures[`${kind}_${name}`]) || null;
}

/**
 * The average of the visible part, in shown units. Speed is calculated from distance and time, so that stops count
 * but pauses don't.
 */
function averageOf({ options, edges }: Plot, channel: ChartChannel, series: Series): number | null {
  const { st, i0, i1 } = options;
  const reported = reportedOverall(options, channel.key, 'avg');
  if (reported) return reported * (channel.mul ?? 1);
  const { dist } = st!.streams;
  const [from, to] = [dist?.[i0], dist?.[i1]];
  if (channel.key === 'v' && from != null && to != null) {
    const seconds = movingSeconds(st!, i0, i1);
    // Distances are in km: from 1 to 3 km in 500 moving seconds is 2000 / 500 = 4 m/s, before
    // `mul`. Without moving time there is no average, which avoids dividing by zero.
    return seconds > 0 ? (((to - from) * 1000) / seconds) * (channel.mul ?? 1) : null;
  }
  // Buckets are averaged raw and converted afterwards, so the channel's minimum is tested against
  // a bucket's mean, not against each point.
  return mean(meanOf(edges, series).map((value) => shownValue(channel, value)));
}

const HIGHEST = 'bold 11px monospace';

function drawHighest(
  { canvas, options, geometry }: Plot,
  channel: ChartChannel,
  series: Series,
  place: ChannelPlace,
  colour: string,
): void {
  const { xv, i0, i1, labels, colors } = options;
  // Stays -1 if no visible point has a shown value; the x value then falls back to NaN. Among
  // equal values the first one wins.
  let at = -1;
  let highest = Number.NEGATIVE_INFINITY;
  for (let i = i0; i <= i1; i++) {
    const value = shownValue(channel, series[i]);
    if (value !== null && value > highest) {
      highest = value;
      at = i;
    }
  }
  // A reported maximum changes the text alone. The dot stays at the highest stream point, which
  // may be lower than the figure written beside it.
  const reported = reportedOverall(options, channel.key, 'max') ?? series[at];
  const x = geometry.X(xv[at] ?? Number.NaN);
  if (Number.isNaN(x)) return;
  const text =
    channel.key === 'alt'
      ? `${written(series[at]!)} m ${labels.top}`
      : `${channelValueText(channel, reported) ?? NO_PACE} ${channel.unit} ${channel.pace ? labels.best : labels.max}`;
  const y = rowOf(place, clamp(highest, place.lo, place.hi));
  const width = widthOf(canvas, text, HIGHEST) + 14;
  // Centres the label on the point, then pushes it inside the plot. With W = 458 and a label 80
  // wide, a point at 430 would start it at 390, but the limit is 446 - 80 = 366.
  const left = Math.min(geometry.W - PLOT_R - width, Math.max(PLOT_L, x - width / 2));
  const top = Math.max(place.top + 2, y - 24);
  dot(canvas, x, y, 4, colour);
  rrect(canvas, left, top, width, 17, 4);
  // The fill colour is the one `dot` has just set, so the dot must be drawn before the label's
  // box.
  canvas.fill();
  write(canvas, text, left + 7, top + 12, { font: HIGHEST, colour: colors.background });
}

/** The planned power, as shaded blocks behind the power line. */
export function drawPlannedBlocks(
  { canvas, options, geometry }: Plot,
  blocks: PowerBlock[],
  place: ChannelPlace,
): void {
  const { primary } = options.colors;
  const right = geometry.W - PLOT_R;
  // An easy section may be below the scale of the actual power.
  canvas.save();
  canvas.beginPath();
  canvas.rect(PLOT_L, place.top, right - PLOT_L, place.bot - place.top);
  canvas.clip();
  for (const { t0, t1, lo, hi } of blocks) {
    const [from, to] = [geometry.X(t0), geometry.X(t1)];
    if (to < PLOT_L || from > right) continue;
    const [start, end] = [Math.max(PLOT_L, from), Math.min(right, to)];
    // Interpolates from the block's real start, not the cut one, so that a partly visible ramp
    // keeps its slope. From 200 at column 0 to 300 at column 100, the target at column 46 is 246.
    // The `|| 1` gives a block without width the value `lo`.
    const targetRow = (x: number) => rowOf(place, lo + ((hi - lo) * (x - from)) / (to - from || 1));
    canvas.beginPath();
    canvas.moveTo(start, place.bot);
    canvas.lineTo(start, targetRow(start));
    canvas.lineTo(end, targetRow(end));
    canvas.lineTo(end, place.bot);
    canvas.closePath();
    canvas.fillStyle = rgba(primary, 0.13);
    canvas.fill();
    canvas.beginPath();
    canvas.moveTo(start, targetRow(start));
    canvas.lineTo(end, targetRow(end));
    stroke(canvas, rgba(primary, 0.6), 1.2, [4, 3]);
  }
  // Lifts the clipping, which would otherwise cut off later drawing in the margins.
  canvas.restore();
}
