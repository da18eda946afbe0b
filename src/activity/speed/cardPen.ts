/** The result card's canvas, and the tools with which all its parts are drawn. */

export const BACKGROUND = '#1d1e22';
export const GREY = '#9aa0a8';
export const EDGE = '#3a3d44';
const FONT = '"Segoe UI", Roboto, Arial, sans-serif';

export const canvas = document.querySelector('canvas') as HTMLCanvasElement;
export const pen = canvas.getContext('2d') as CanvasRenderingContext2D;

interface TextStyle {
  size: number;
  weight?: number;
  color: string;
  align?: CanvasTextAlign;
  /** A longer text is compressed to this width. */
  room?: number;
}

/** Writes a text and returns its width. */
export function write(
  text: string,
  x: number,
  y: number,
  { size, weight = 400, color, align = 'left', room }: TextStyle,
): number {
  pen.font = `${weight} ${size}px ${FONT}`;
  pen.fillStyle = color;
  pen.textAlign = align;
  pen.fillText(text, x, y, room);
  return pen.measureText(text).width;
}

export function roundedBox(x: number, y: number, width: number, height: number, radius: number): void {
  pen.beginPath();
  pen.roundRect(x, y, width, height, radius);
}
