/*
 * Draws the rows of names above a chart and records where each channel's name can be tapped. A
 * cursor moves right entry by entry and starts a new row when the next entry would pass the right
 * margin. The captions for the silhouette and the planned target come last and get no tap box. The
 * returned baseline tells the caller how far down the wrapping went.
 */
import type { ChartChannel, ChartOptions, LegendHit } from './chartOptions.ts';
import {
  type Canvas,
  chanColour,
  PLOT_L,
  PLOT_R,
  rgba,
  rrect,
  rule,
  SMALL,
  SMALL_BOLD,
  stroke,
  widthOf,
  write,
} from './shapes.ts';

interface DrawnLegend {
  hits: LegendHit[];
  /** The baseline of the last row. */
  y: number;
}

/** Writes the names of the lines above the plot, wrapped to its width. Each channel gets a box that can be tapped. */
export function drawLegend(
  canvas: Canvas,
  width: number,
  options: ChartOptions,
  also: { silhouette: boolean; planned: boolean },
): DrawnLegend {
  const { channels, focus, colors, labels } = options;
  const hits: LegendHit[] = [];
  let x = PLOT_L;
  let y = 12;
  // At a width of 400 the limit is 388, so an entry of 90 at x = 300 moves to the next row.
  const wrap = (entryWidth: number) => {
    if (x + entryWidth <= width - PLOT_R) return;
    x = PLOT_L;
    y += 20;
  };

  for (const channel of channels) {
    const isFocus = channel.id === focus?.id;
    const name = channel.pace ? `${channel.label} ${labels.fasterUp}` : channel.label;
    const font = isFocus ? SMALL_BOLD : SMALL;
    // The 30 covers 23 pixels from the box's left edge to the text and 7 after it.
    const w = 30 + widthOf(canvas, name, font);
    // An entry already at the left margin stays, as a new row would give it no more room.
    if (x > PLOT_L) wrap(w);
    if (isFocus) {
      rrect(canvas, x - 4, y - 12, w, 18, 9);
      canvas.fillStyle = colors.cardNested;
      canvas.fill();
    }
    drawSwatch(canvas, x, y, options, channel, isFocus);
    write(canvas, name, x + 19, y + 1, { font, colour: isFocus ? colors.text : colors.muted });
    hits.push({ x: x - 4, y: y - 12, w, h: 18, id: channel.id });
    x += w + 6;
  }

  const caption = { font: SMALL, colour: colors.muted };
  if (also.silhouette) {
    wrap(80);
    canvas.fillStyle = rgba(colors.borderStrong, 0.6);
    canvas.fillRect(x, y - 8, 14, 10);
    write(canvas, labels.altitude, x + 19, y + 1, caption);
    x += 30 + widthOf(canvas, labels.altitude, SMALL);
  }
  if (also.planned) {
    wrap(140);
    canvas.fillStyle = rgba(colors.primary, 0.18);
    canvas.fillRect(x, y - 8, 14, 10);
    rule(canvas, x, x + 14, y - 8, rgba(colors.primary, 0.7), [3, 2]);
    write(canvas, labels.plannedTarget, x + 19, y + 1, caption);
  }
  return { hits, y };
}

function drawSwatch(
  canvas: Canvas,
  x: number,
  y: number,
  options: ChartOptions,
  channel: ChartChannel,
  isFocus: boolean,
): void {
  canvas.lineCap = 'round';
  canvas.beginPath();
  canvas.moveTo(x + 2, y - 3);
  canvas.lineTo(x + 14, y - 3);
  stroke(canvas, chanColour(options, channel), isFocus ? 4 : 2.5);
  // `stroke` doesn't set the cap, so round ends would carry over to later lines.
  canvas.lineCap = 'butt';
}
