import { textScale } from '../../phone/browser/textScale.ts';
import { postToApp } from '../../phone/pageMessages.ts';
import { bandColour, colourBands } from '../figures/colourBands.ts';
import type { ColourModeId, SportKey } from '../figures/viewTypes.ts';
import { handleKeys } from './chartKeys.ts';
import type { ChartColours, ChartLabels, ChartOptions, ChartRibbon, PlotGeometry } from './chartOptions.ts';
import type { ChartPageCalls, ChartPageData } from './chartPageData.ts';
import { handlePlotPointers, handleStripPointers, handleSwimPointers } from './chartPointers.ts';
import { cursorText, drawCursor } from './drawCursor.ts';
import { drawPlot } from './drawPlot.ts';
import { drawStrip } from './drawStrip.ts';
import { drawSwim, lengthText, type SwimGeometry } from './drawSwim.ts';
import { zoomRange } from './pointing.ts';

declare global {
  interface Window {
    ChartPage?: ChartPageCalls;
  }
}

const SWIM_H = 250;
const STRIP_H = 60;

const state: ChartPageData = {
  mode: 'overlay',
  st: null,
  channels: [],
  focusId: '',
  isDist: true,
  zoom: null,
  hover: -1,
  colourMode: '',
  cfg: null,
  zones: null,
  sport: '',
  target: null,
  colors: {} as ChartColours,
  zone: {},
  labels: {} as ChartLabels,
  swim: { yMode: 'len', colourMode: 'stroke', showHr: false },
  plotH: 300,
  words: '',
};

const box = document.getElementById('plots')!;
const canvasOf = (id: string) => document.getElementById(id) as HTMLCanvasElement;
const plotCanvas = canvasOf('plot');
const cursorCanvas = canvasOf('cursor');
const stripCanvas = canvasOf('strip');

let xv: number[] = [];
let ribbon: ChartRibbon | null = null;
let plot: PlotGeometry | null = null;
let swim: SwimGeometry | null = null;

let scale = 1;

/** The whole page grows with the reader's text, as long as a name in its legend fits into a line. */
function growWithText(): void {
  scale = Math.max(1, Math.min(textScale(), window.innerWidth / 270));
  document.body.style.transform = `scale(${scale})`;
  document.body.style.width = `${100 / scale}%`;
}

const pageWidth = () => document.body.clientWidth || window.innerWidth;

/** Clears the canvas and prepares it for drawing in layout pixels. */
function cleared(canvas: HTMLCanvasElement, width: number, height: number): CanvasRenderingContext2D {
  const context = canvas.getContext('2d')!;
  const ratio = (window.devicePixelRatio || 1) * scale;
  const [w, h] = [Math.round(width * ratio), Math.round(height * ratio)];
  if (canvas.width !== w || canvas.height !== h) {
    canvas.width = w;
    canvas.height = h;
    canvas.style.width = `${width}px`;
    canvas.style.height = `${height}px`;
  }
  context.setTransform(ratio, 0, 0, ratio, 0, 0);
  context.clearRect(0, 0, width, height);
  return context;
}

function updateXValues(): void {
  const streams = state.st?.streams;
  const first = streams?.t[0] ?? 0;
  if (state.isDist && streams?.dist) xv = streams.dist.map((km) => km ?? Number.NaN);
  else xv = streams?.t.map((seconds) => seconds - first) ?? [];
}

function updateRibbon(): void {
  const { colourMode, st, cfg, zones, sport } = state;
  const mode = cfg?.colour_modes[colourMode as ColourModeId];
  const bands = cfg && mode ? colourBands(cfg, colourMode, st, zones ?? {}, sport as SportKey) : null;
  if (!bands || !mode) {
    ribbon = null;
    return;
  }
  const colourOf = (band: number) => bandColour(bands, band);
  ribbon = { key: mode.key, bands: bands.bands, label: bands.label, colourOf };
}

function options(): ChartOptions {
  const { st, channels, focusId, zoom, target, isDist, colors, zone, labels } = state;
  const last = Math.max(0, xv.length - 1);
  const [i0, i1] = zoom ? [Math.max(0, zoom[0]), Math.min(last, zoom[1])] : [0, last];
  const focus = channels.find((channel) => channel.id === focusId) ?? channels[0] ?? null;
  return { st, xv, i0, i1, channels, focus, ribbon, target, isDist, colors, zone, labels };
}

function drawAll(): void {
  if (state.mode === 'swim') drawLengths();
  else drawOverlay();
}

function drawLengths(): void {
  const { st, swim: settings, hover, colors, zone, labels } = state;
  cursorCanvas.style.display = 'none';
  stripCanvas.style.display = 'none';
  const width = pageWidth();
  const canvas = cleared(plotCanvas, width, SWIM_H);
  plot = null;
  swim = st && drawSwim(canvas, width, SWIM_H, { st, ...settings, hover, colors, zone, labels });
  reportHeight(SWIM_H + 6);
}

function drawOverlay(): void {
  const { st, zoom, plotH } = state;
  const width = pageWidth();
  const drawn = st !== null && xv.length > 1;
  const hasStrip = drawn && zoom !== null;
  cursorCanvas.style.display = 'block';
  stripCanvas.style.display = hasStrip ? 'block' : 'none';
  swim = null;
  const canvas = cleared(plotCanvas, width, plotH);
  plot = drawn ? drawPlot(canvas, width, plotH, options()) : null;
  drawCursorLayer();
  if (hasStrip) drawStrip(cleared(stripCanvas, width, STRIP_H), width, STRIP_H, options());
  reportHeight(plotH + (hasStrip ? STRIP_H + 6 : 4));
}

const drawCursorLayer = () =>
  drawCursor(cleared(cursorCanvas, pageWidth(), state.plotH), options(), plot, state.hover);

const reportHeight = (h: number) => postToApp({ type: 'height', h: h * scale });

/** Describes the chart and its cursor for screen readers. */
function describeInWords(): void {
  const { hover, words } = state;
  const [, last] = chart.cursorRange();
  box.ariaLabel = words;
  box.ariaValueMax = String(last);
  box.ariaValueNow = String(Math.max(0, hover));
  const text = swim ? lengthText(swim, hover) : cursorText(options(), plot, hover);
  box.ariaValueText = text || '–';
}

function setHover(idx: number): void {
  if (idx === state.hover) return;
  state.hover = idx;
  describeInWords();
  if (state.mode === 'swim') drawAll();
  else drawCursorLayer();
  postToApp({ type: 'hover', idx });
}

let drawsZoom = false;

/** When two fingers move at the same time, there are two events. Both are drawn together. */
function showZoom(zoom: ChartPageData['zoom']): void {
  state.zoom = zoom;
  if (drawsZoom) return;
  drawsZoom = true;
  requestAnimationFrame(() => {
    drawsZoom = false;
    drawAll();
    postToApp({ type: 'zoom', range: state.zoom });
  });
}

const chart = {
  plot: () => plot,
  swim: () => swim,
  xv: () => xv,
  /** The visible range, even when that is the whole activity. */
  shown: (): [number, number] => state.zoom ?? [0, xv.length - 1],
  isZoomed: () => state.zoom !== null,
  pageWidth,
  setHover,
  hover: () => state.hover,
  /** The first and the last position that the cursor can have. */
  cursorRange: (): [number, number] => (swim ? [0, swim.n - 1] : chart.shown()),
  zoomTo: (from: number, to: number) => showZoom(zoomRange(xv.length, from, to)),
  showAll: () => showZoom(null),
  setFocus(id: string) {
    state.focusId = id;
    drawAll();
    postToApp({ type: 'focus', id });
  },
};

export type Chart = typeof chart;

handleKeys(box, chart);
handlePlotPointers(cursorCanvas, chart);
handleStripPointers(stripCanvas, chart);
handleSwimPointers(plotCanvas, chart);
growWithText();
window.addEventListener('resize', () => {
  growWithText();
  drawAll();
});

window.ChartPage = {
  setData(data) {
    Object.assign(state, data);
    updateXValues();
    updateRibbon();
    drawAll();
    describeInWords();
  },
  setState(changes) {
    const axisChanged = 'isDist' in changes && changes.isDist !== state.isDist;
    const colourChanged = 'colourMode' in changes && changes.colourMode !== state.colourMode;
    Object.assign(state, changes);
    if (axisChanged) updateXValues();
    if (colourChanged) updateRibbon();
    const onlyHover = 'hover' in changes && Object.keys(changes).length === 1;
    if (onlyHover && state.mode !== 'swim') drawCursorLayer();
    else drawAll();
  },
};

postToApp({ type: 'ready' });
