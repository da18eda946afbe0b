import { fmtClock, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { median } from '../../base/lists.ts';
import { zoneOf } from '../figures/zones.ts';
import type { ActivityStreams, SwimLength } from '../streams/activityStreams.ts';
import type { ChartColours, ChartLabels, ZoneColours } from './chartOptions.ts';
import {
  BADGE,
  type Canvas,
  PLOT_L,
  rgba,
  rrect,
  rule,
  stroke,
  TICK,
  TICK_BOLD,
  widthOf,
  write,
} from './shapes.ts';

export type SwimYMode = 'len' | 'pace';
export type SwimColourMode = 'stroke' | 'speed';

export interface SwimChartOptions {
  st: ActivityStreams;
  /** The height of a bar: the time for the length, or its pace per 100 m. */
  yMode: SwimYMode;
  colourMode: SwimColourMode;
  showHr: boolean;
  /** The bar under the pointer, or -1. */
  hover: number;
  colors: ChartColours;
  zone: ZoneColours;
  labels: ChartLabels;
}

export interface SwimGeometry {
  L: number;
  /** The distance from one bar to the next. */
  bw: number;
  n: number;
  pool: number;
  lengths: SwimLength[];
}

type TimedLength = SwimLength & { swim_s: number };

/** A key is a theme colour, or "zone:" followed by a role. */
const SWIM_STROKES = [
  { stroke: 'breaststroke', key: 'primary', label: either('Breaststroke', 'Brasse') },
  { stroke: 'freestyle', key: 'zone:down', label: either('Freestyle', 'Crawl') },
  { stroke: 'backstroke', key: 'secondary', label: either('Backstroke', 'Dos') },
  { stroke: 'butterfly', key: 'zone:z7', label: either('Butterfly', 'Papillon') },
  { stroke: 'drill', key: 'warning', label: either('Drill', 'Éducatif') },
];

const MARGIN = { right: 10, top: 18, bottom: 22 };
const CEILING_S: Record<SwimYMode, number> = { len: 90, pace: 300 };

export const swumLengths = (st: ActivityStreams | null): TimedLength[] =>
  (st?.lengths ?? []).filter((length): length is TimedLength => length.active && Boolean(length.swim_s));

/** Draws a bar for each length of a pool swim. Returns null, and draws nothing, when there are none. */
export function drawSwim(
  canvas: Canvas,
  W: number,
  H: number,
  options: SwimChartOptions,
): SwimGeometry | null {
  const { st, yMode, colors } = options;
  const lengths = swumLengths(st);
  const n = lengths.length;
  if (!n) return null;
  const pool = st.summary.pool_length_m || 25;
  const bw = (W - PLOT_L - MARGIN.right) / n;
  const ceiling = CEILING_S[yMode];
  const Y = (value: number) => rowAt(H, Math.min(value, ceiling) / ceiling);
  const barValue = (length: TimedLength) => (yMode === 'pace' ? (length.swim_s * 100) / pool : length.swim_s);

  const right = W - MARGIN.right;
  for (let value = 0; value <= ceiling; value += yMode === 'pace' ? 60 : 30) {
    const label = yMode === 'pace' ? fmtClock(value) : String(value);
    rule(canvas, PLOT_L, right, Y(value), colors.border);
    write(canvas, label, 40, Y(value) + 3, { font: TICK, colour: colors.muted, align: 'right' });
  }
  const unit = yMode === 'pace' ? '/100 m' : 's';
  write(canvas, unit, 40, 9, { font: TICK_BOLD, colour: colors.text, align: 'right' });

  const colourOf = barColours(options, lengths);
  lengths.forEach((length, i) => {
    const x = PLOT_L + i * bw + 1;
    const width = Math.max(2, bw - 2);
    const top = Y(barValue(length));
    rrect(canvas, x, top, width, Y(0) - top, 2);
    canvas.fillStyle = i === options.hover ? rgba(colourOf(length), 0.75) : colourOf(length);
    canvas.fill();

    const rest = yMode === 'len' ? Math.min(length.rest_s, ceiling - length.swim_s) : 0;
    if (rest < 1) return;
    const restTop = Y(length.swim_s + rest);
    rrect(canvas, x, restTop, width, Math.max(1, top - restTop - 1), 2);
    canvas.fillStyle = colors.borderStrong;
    canvas.fill();
  });

  drawMedian(canvas, right, Y, median(lengths.map(barValue)) ?? 0, options);
  if (options.showHr) drawHeartRate(canvas, H, bw, lengths, options);
  for (const number of new Set([1, ...TENS, n])) {
    if (number > n) continue;
    const x = PLOT_L + (number - 0.5) * bw;
    write(canvas, String(number), x, H - 6, { font: TICK, colour: colors.muted, align: 'center' });
  }
  return { L: PLOT_L, bw, n, pool, lengths };
}

/** Describes a bar for screen readers. */
export function lengthText({ lengths }: SwimGeometry, bar: number): string {
  const length = lengths[bar];
  if (!length) return '';
  const stroke = SWIM_STROKES.find((row) => row.stroke === length.stroke)?.label;
  const time = `${written(length.swim_s ?? 0, 1)} s`;
  return [either(`Length ${bar + 1}`, `Longueur ${bar + 1}`), time, stroke].filter(Boolean).join(', ');
}

const TENS = [10, 20, 30, 40, 50, 60, 70, 80, 90, 100];

/** The pixel row for a share of the chart's height, from 0 (bottom) to 1 (top). */
const rowAt = (height: number, share: number): number =>
  MARGIN.top + (1 - share) * (height - MARGIN.top - MARGIN.bottom);

function barColours(options: SwimChartOptions, lengths: TimedLength[]): (length: TimedLength) => string {
  if (options.colourMode === 'stroke') {
    return ({ stroke }) =>
      legendColour(options, SWIM_STROKES.find((row) => row.stroke === stroke)?.key ?? 'muted');
  }
  const times = lengths.map((length) => length.swim_s).sort((a, b) => a - b);
  const cuts = [0.2, 0.4, 0.6, 0.8].map((share) => times[Math.floor(share * (times.length - 1))]!);
  return ({ swim_s }) => legendColour(options, `zone:z${5 - zoneOf(swim_s, cuts)}`);
}

function drawMedian(
  canvas: Canvas,
  right: number,
  Y: (value: number) => number,
  value: number,
  { yMode, colors, labels }: SwimChartOptions,
): void {
  const shown = yMode === 'pace' ? `${fmtClock(value)} /100 m` : `${written(value, 1)} s`;
  const text = `${labels.median} ${shown}`;
  const width = widthOf(canvas, text, BADGE) + 12;
  rule(canvas, PLOT_L, right, Y(value), colors.text, [4, 4], 1.2);
  rrect(canvas, right - width, Y(value) - 19, width, 16, 4);
  canvas.fillStyle = colors.text;
  canvas.fill();
  write(canvas, text, right - width + 6, Y(value) - 7, { font: BADGE, colour: colors.background });
}

function drawHeartRate(
  canvas: Canvas,
  height: number,
  bw: number,
  lengths: TimedLength[],
  { colors, zone }: SwimChartOptions,
): void {
  const rates = lengths.map((length) => length.avg_hr).filter(Boolean) as number[];
  if (rates.length < 2) return;
  const low = Math.min(...rates) - 5;
  const high = Math.max(...rates) + 5;
  canvas.beginPath();
  let down = false;
  lengths.forEach(({ avg_hr }, i) => {
    if (avg_hr) {
      const x = PLOT_L + (i + 0.5) * bw;
      const y = rowAt(height, (avg_hr - low) / (high - low));
      if (down) canvas.lineTo(x, y);
      else canvas.moveTo(x, y);
    }
    down = Boolean(avg_hr);
  });
  canvas.lineJoin = 'round';
  stroke(canvas, zone.casing ?? colors.card, 4.5);
  stroke(canvas, colors.hard, 2.2);
}

export interface SwimLegendEntry {
  key: string;
  label: string;
}

export function swimLegend(st: ActivityStreams | null, colourMode: SwimColourMode): SwimLegendEntry[] {
  if (colourMode === 'speed') {
    return [
      { key: 'zone:z1', label: either('Slowest lengths', 'Longueurs les plus lentes') },
      { key: 'zone:z3', label: either('Middle', 'Moyennes') },
      { key: 'zone:z5', label: either('Fastest lengths', 'Longueurs les plus rapides') },
    ];
  }
  const strokes = new Set(swumLengths(st).map((length) => length.stroke));
  const entries: SwimLegendEntry[] = SWIM_STROKES.filter((row) => strokes.delete(row.stroke)).map(
    ({ key, label }) => ({ key, label }),
  );
  return strokes.size
    ? [...entries, { key: 'muted', label: either('Stroke not recorded', 'Nage non enregistrée') }]
    : entries;
}

export function legendColour(
  { colors, zone }: { colors: ChartColours; zone: ZoneColours },
  key: string,
): string {
  const colour = key.startsWith('zone:')
    ? zone[key.slice('zone:'.length)]
    : colors[key as keyof ChartColours];
  return colour ?? colors.muted;
}
