/** A part of a pictogram, on a grid of 24 × 24 units. Without `width`, a stroke has the usual one. */
export type Shape =
  | { kind: 'line'; d: string; width?: number }
  | { kind: 'ring'; x: number; y: number; r: number; width?: number }
  | { kind: 'box'; x: number; y: number; w: number; h: number; r: number; width?: number }
  | { kind: 'dot'; x: number; y: number; r: number }
  | { kind: 'bar'; x: number; y: number; w: number; h: number; r: number }
  /** `width` is the stroke that rounds the area's corners. */
  | { kind: 'area'; d: string; width?: number };

export const line = (d: string, width?: number): Shape => ({ kind: 'line', d, width });

export const ring = (x: number, y: number, r: number, width?: number): Shape => ({
  kind: 'ring',
  x,
  y,
  r,
  width,
});

export const box = (x: number, y: number, w: number, h: number, r: number, width?: number): Shape => ({
  kind: 'box',
  x,
  y,
  w,
  h,
  r,
  width,
});

export const dot = (x: number, y: number, r: number): Shape => ({ kind: 'dot', x, y, r });

export const bar = (x: number, y: number, w: number, h: number, r: number): Shape => ({
  kind: 'bar',
  x,
  y,
  w,
  h,
  r,
});

export const area = (d: string, width?: number): Shape => ({ kind: 'area', d, width });
