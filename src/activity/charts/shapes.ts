/*
 * Provides the margins, fonts, colours and small canvas operations that the charts share. `rrect`
 * just leaves a path for the caller to fill, while `dot`, `write`, `rule` and `stroke` set their
 * own colours and draw at once. Those settings stay on the canvas afterwards, apart from the dash
 * pattern, so the order of calls can matter to a caller that fills without setting a colour.
 */
import { clamp } from '../../base/figures.ts';
import type { ZoneRole } from '../figures/colourBands.ts';
import type { ChannelPlace, ChartChannel, ChartOptions } from './chartOptions.ts';

/** Margins of the plot area. The left one has the labels of the scale. */
export const PLOT_L = 46;
export const PLOT_R = 12;

export const SMALL = '11px sans-serif';
export const SMALL_BOLD = 'bold 11px sans-serif';
export const TICK = '10px monospace';
export const TICK_BOLD = 'bold 10px monospace';
export const BADGE = '10.5px monospace';

export type Canvas = CanvasRenderingContext2D;

/** "#rrggbb" with an alpha value. Any other colour is returned unchanged. */
export function rgba(colour: string, alpha: number): string {
  const hex = /^#([0-9a-f]{2})([0-9a-f]{2})([0-9a-f]{2})$/i.exec(colour);
  // Short forms such as "#fff" end here too, and so lose the alpha value.
  if (!hex) return colour;
  // "#ff8000" with an alpha of 0.5 becomes "rgba(255,128,0,0.5)".
  const [red, green, blue] = hex.slice(1).map((part) => Number.parseInt(part, 16));
  return `rgba(${red},${green},${blue},${alpha})`;
}

/** The path of a rounded rectangle. */
export function rrect(canvas: Canvas, x: number, y: number, w: number, h: number, radius: number): void {
  // Limits the radius to half the shorter side, so that neighbouring corners can't overlap. A box
  // 18 high with a radius of 9 gets fully round ends.
  const r = clamp(radius, 0, Math.min(w / 2, h / 2));
  canvas.beginPath();
  canvas.moveTo(x + r, y);
  canvas.arcTo(x + w, y, x + w, y + h, r);
  canvas.arcTo(x + w, y + h, x, y + h, r);
  canvas.arcTo(x, y + h, x, y, r);
  canvas.arcTo(x, y, x + w, y, r);
  canvas.closePath();
}

export function dot(canvas: Canvas, x: number, y: number, radius: number, colour: string): void {
  canvas.beginPath();
  canvas.arc(x, y, radius, 0, Math.PI * 2);
  canvas.fillStyle = colour;
  canvas.fill();
}

interface TextStyle {
  font: string;
  colour: string;
  align?: CanvasTextAlign;
}

/** `y` is the baseline. */
export function write(
  canvas: Canvas,
  text: string,
  x: number,
  y: number,
  { font, colour, align = 'left' }: TextStyle,
): void {
  canvas.font = font;
  canvas.textAlign = align;
  canvas.fillStyle = colour;
  canvas.fillText(text, x, y);
}

/**
 * Measure with the font the text will be written in, or a box sized from the result won't fit. The
 * font stays set on the canvas.
 */
export function widthOf(canvas: Canvas, text: string, font: string): number {
  canvas.font = font;
  return canvas.measureText(text).width;
}

/** A horizontal line, dashed when a pattern is given. */
export function rule(
  canvas: Canvas,
  from: number,
  to: number,
  y: number,
  colour: string,
  dash: number[] = [],
  width = 1,
): void {
  canvas.beginPath();
  canvas.moveTo(from, y);
  canvas.lineTo(to, y);
  stroke(canvas, colour, width, dash);
}

export function stroke(canvas: Canvas, colour: string, width: number, dash: number[] = []): void {
  canvas.strokeStyle = colour;
  canvas.lineWidth = width;
  canvas.setLineDash(dash);
  canvas.stroke();
  // Keeps the dashes from reaching strokes made directly on the canvas.
  canvas.setLineDash([]);
}

/**
 * A channel names its colour by a key of the palette; an unknown key gives the primary colour.
 */
export const chanColour = ({ colors }: ChartOptions, channel: ChartChannel): string =>
  colors[channel.color as keyof typeof colors] ?? colors.primary;

export const zoneColour = ({ zone, colors }: ChartOptions, role: ZoneRole): string =>
  zone[role] ?? colors.muted;

/** The pixel row of a value on its channel's scale. */
export const rowOf = ({ lo, hi, top, bot }: ChannelPlace, value: number): number =>
  top + (1 - (value - lo) / (hi - lo)) * (bot - top);
