import { clamp } from '../../base/figures.ts';
import type { Chart } from './chartPage.ts';
import { idxAt, stripIdxAt } from './pointing.ts';

interface Point {
  x: number;
  y: number;
}

interface Pinch {
  distance: number;
  window: [first: number, last: number];
  centre: number;
}

const DOUBLE_TAP_MS = 300;

/** The place on the canvas, in its own layout pixels. */
const pointOn = ({ offsetX, offsetY }: MouseEvent): Point => ({ x: offsetX, y: offsetY });

/**
 * One finger reads values, and two fingers zoom. A double tap shows everything, and a tap on the legend chooses the
 * main line.
 */
export function handlePlotPointers(canvas: HTMLCanvasElement, chart: Chart): void {
  const held = new Map<number, Point>();
  let pinch: Pinch | null = null;
  let isScrubbing = false;
  let lastTap = Number.NEGATIVE_INFINITY;

  const hoverAt = (x: number) => chart.setHover(idxAt(chart.plot(), chart.xv(), x));

  const startPinch = (): Pinch => {
    const [a, b] = [...held.values()] as [Point, Point];
    const centre = idxAt(chart.plot(), chart.xv(), (a.x + b.x) / 2);
    return { distance: Math.abs(a.x - b.x) || 1, window: chart.shown(), centre };
  };

  canvas.addEventListener('pointerdown', (event) => {
    const plot = chart.plot();
    if (!plot) return;
    const point = pointOn(event);
    // This is the first finger, so any others must have been lifted outside the canvas.
    if (event.isPrimary) held.clear();
    held.set(event.pointerId, point);
    // Keeps the mouse's events on this canvas until it is released, as the browser does for fingers.
    if (event.pointerType === 'mouse') canvas.setPointerCapture(event.pointerId);
    if (held.size === 2) {
      pinch = startPinch();
      isScrubbing = false;
      return;
    }
    const entry = plot.legendHits.find(
      ({ x, y, w, h }) => point.x >= x && point.x <= x + w && point.y >= y && point.y <= y + h,
    );
    if (entry) {
      chart.setFocus(entry.id);
      return;
    }
    if (event.timeStamp - lastTap < DOUBLE_TAP_MS) {
      lastTap = Number.NEGATIVE_INFINITY;
      chart.showAll();
      return;
    }
    lastTap = event.timeStamp;
    isScrubbing = true;
    hoverAt(point.x);
  });

  canvas.addEventListener('pointermove', (event) => {
    const { x } = pointOn(event);
    const point = held.get(event.pointerId);
    if (point) point.x = x;
    if (pinch && held.size === 2) {
      const [a, b] = [...held.values()] as [Point, Point];
      scaleAround(chart, pinch.window, pinch.centre, pinch.distance / (Math.abs(a.x - b.x) || 1));
    } else if (isScrubbing || event.pointerType === 'mouse') {
      hoverAt(x);
    }
  });

  const release = (event: PointerEvent) => {
    held.delete(event.pointerId);
    if (held.size < 2) pinch = null;
    if (!held.size) isScrubbing = false;
  };
  canvas.addEventListener('pointerup', release);
  canvas.addEventListener('pointercancel', (event) => {
    // The finger is scrolling the page, so it neither reads values nor taps.
    lastTap = Number.NEGATIVE_INFINITY;
    chart.setHover(-1);
    release(event);
  });
  canvas.addEventListener('pointerleave', (event) => {
    if (event.pointerType === 'mouse') chart.setHover(-1);
  });

  canvas.addEventListener(
    'wheel',
    (event) => {
      event.preventDefault();
      turnWheel(chart, event);
    },
    { passive: false },
  );
}

function scaleAround(chart: Chart, [from, to]: [number, number], centre: number, factor: number): void {
  chart.zoomTo(centre - (centre - from) * factor, centre + (to - centre) * factor);
}

function turnWheel(chart: Chart, event: WheelEvent): void {
  if (!chart.plot()) return;
  const { deltaX, deltaY } = event;
  const [from, to] = chart.shown();
  if (Math.abs(deltaX) > Math.abs(deltaY) || event.shiftKey) {
    if (!chart.isZoomed()) return;
    const shift = ((deltaX || deltaY) / 100) * (to - from) * 0.15;
    chart.zoomTo(from + shift, to + shift);
    return;
  }
  const centre = idxAt(chart.plot(), chart.xv(), pointOn(event).x);
  scaleAround(chart, [from, to], centre, Math.exp(clamp(deltaY / 100, -3, 3) * 0.25));
}

/** Dragging the frame in the overview moves the visible range. */
export function handleStripPointers(canvas: HTMLCanvasElement, chart: Chart): void {
  const moveWindow = (event: PointerEvent) => {
    if (!chart.isZoomed()) return;
    const [from, to] = chart.shown();
    const centre = stripIdxAt(chart.pageWidth(), chart.xv(), pointOn(event).x);
    chart.zoomTo(centre - (to - from) / 2, centre + (to - from) / 2);
  };
  canvas.addEventListener('pointerdown', (event) => {
    if (event.pointerType === 'mouse') canvas.setPointerCapture(event.pointerId);
    moveWindow(event);
  });
  canvas.addEventListener('pointermove', (event) => {
    if (event.buttons || event.pointerType !== 'mouse') moveWindow(event);
  });
}

/** Touching a bar in the swim chart marks its length. */
export function handleSwimPointers(canvas: HTMLCanvasElement, chart: Chart): void {
  const markBar = (event: PointerEvent) => {
    const swim = chart.swim();
    if (!swim) return;
    const bar = Math.floor((pointOn(event).x - swim.L) / swim.bw);
    chart.setHover(bar >= 0 && bar < swim.n ? bar : -1);
  };
  canvas.addEventListener('pointerdown', markBar);
  canvas.addEventListener('pointermove', markBar);
}
