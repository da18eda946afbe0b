import { clamp, fmtClock, wholeNumber, written } from '../../base/figures.ts';
import { channelValueText, shownValue } from '../figures/channels.ts';
import type { ChartOptions, PlannedTarget, PlotGeometry } from './chartOptions.ts';
import {
  type Canvas,
  chanColour,
  dot,
  rowOf,
  rrect,
  SMALL,
  stroke,
  widthOf,
  write,
  zoneColour,
} from './shapes.ts';

interface CursorRow {
  colour: string;
  label: string;
  value: string;
}

const VALUE = 'bold 12px monospace';

/** Marks a stream point on the layer above the plot, and shows its values in a card. */
export function drawCursor(
  canvas: Canvas,
  options: ChartOptions,
  geometry: PlotGeometry | null,
  point: number,
): void {
  const streams = options.st?.streams;
  if (!geometry || !streams || point < geometry.i0 || point > geometry.i1) return;
  const x = geometry.X(options.xv[point] ?? Number.NaN);
  if (Number.isNaN(x)) return;

  const { colors } = options;
  canvas.beginPath();
  canvas.moveTo(x, geometry.TB);
  canvas.lineTo(x, geometry.PB);
  stroke(canvas, colors.text, 1);
  drawDots(canvas, options, geometry, point, x);

  let rows = cursorRows(options, geometry, point);
  let width = cardWidth(canvas, rows);
  if (width > geometry.W / 2) {
    rows = rows.map(withoutLongValue);
    width = cardWidth(canvas, rows);
  }
  const fitsRight = x + 14 + width <= geometry.W - geometry.R;
  const left = Math.max(2, fitsRight ? x + 14 : x - 14 - width);
  const top = geometry.TB + 6;
  rrect(canvas, left, top, width, 26 + 19 * rows.length, 10);
  canvas.fillStyle = colors.card;
  canvas.fill();
  stroke(canvas, colors.borderStrong, 1);
  write(canvas, headText(options, point), left + 12, top + 18, {
    font: '11px monospace',
    colour: colors.muted,
  });
  rows.forEach(({ colour, label, value }, i) => {
    const y = top + 34 + 19 * i;
    dot(canvas, left + 16, y, 4, colour);
    write(canvas, label, left + 26, y + 4, { font: SMALL, colour: colors.muted });
    write(canvas, value, left + width - 12, y + 4, { font: VALUE, colour: colors.text, align: 'right' });
  });
}

/** The card's text for screen readers; "" without a point. */
export function cursorText(options: ChartOptions, geometry: PlotGeometry | null, point: number): string {
  if (!geometry || !options.st || point < 0) return '';
  const rows = cursorRows(options, geometry, point).map(({ label, value }) => `${label} ${value}`);
  return [headText(options, point), ...rows].join(', ');
}

const cardWidth = (canvas: Canvas, rows: CursorRow[]): number =>
  rows.reduce(
    (most, { label, value }) =>
      Math.max(most, 50 + widthOf(canvas, label, SMALL) + widthOf(canvas, value, VALUE)),
    176,
  );

const LONG_VALUE = 16;

/** The long name of a colour needs no label. With one, the card would cover the marked point. */
const withoutLongValue = (row: CursorRow): CursorRow =>
  row.value.length > LONG_VALUE ? { ...row, label: row.value, value: '' } : row;

function drawDots(
  canvas: Canvas,
  options: ChartOptions,
  geometry: PlotGeometry,
  point: number,
  x: number,
): void {
  for (const channel of options.channels) {
    const place = geometry.scales[channel.id];
    const value = shownValue(channel, options.st?.streams[channel.key]?.[point]);
    if (!place || value === null) continue;
    dot(canvas, x, rowOf(place, clamp(value, place.lo, place.hi)), 4.5, chanColour(options, channel));
    stroke(canvas, options.colors.card, 2);
  }
}

function cursorRows(options: ChartOptions, geometry: PlotGeometry, point: number): CursorRow[] {
  const { channels, ribbon, target, isDist, colors, labels } = options;
  const { streams } = options.st!;
  const rows: CursorRow[] = [];
  for (const channel of channels) {
    const raw = streams[channel.key]?.[point];
    if (!geometry.scales[channel.id] || shownValue(channel, raw) === null) continue;
    const value = channelValueText(channel, raw) ?? '–';
    const colour = chanColour(options, channel);
    rows.push({ colour, label: channel.label, value: channel.unit ? `${value} ${channel.unit}` : value });
  }

  const altitude = streams.alt?.[point];
  if (altitude != null && !channels.some((channel) => channel.key === 'alt')) {
    rows.push({ colour: colors.borderStrong, label: labels.altitude, value: `${written(altitude)} m` });
  }
  const watts = target && !isDist ? targetAt(target, streams.t[point]! - streams.t[0]!) : null;
  if (watts !== null) rows.push({ colour: colors.primary, label: labels.target, value: `${watts} W` });

  const band = ribbon?.bands[point];
  if (ribbon && band != null) {
    const colour = zoneColour(options, ribbon.colourOf(band));
    rows.push({ colour, label: labels.colour, value: ribbon.label(band) });
  }
  return rows;
}

function targetAt({ blocks }: PlannedTarget, seconds: number): number | null {
  const block = blocks.find(({ t0, t1 }) => t0 <= seconds && seconds < t1);
  if (!block) return null;
  const { t0, t1, lo, hi } = block;
  return wholeNumber(lo + ((hi - lo) * (seconds - t0)) / (t1 - t0 || 1));
}

function headText({ st, isDist }: ChartOptions, point: number): string {
  const { t, dist } = st!.streams;
  const clock = fmtClock(t[point]! - t[0]!);
  const km = isDist ? dist?.[point] : null;
  return km == null ? clock : `${written(km, 2)} km · ${clock}`;
}
