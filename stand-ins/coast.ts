import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { hash } from './noise.ts';
import { waters } from './waters.ts';

/** The world's coastlines in map coordinates, which run from 0 to 1 to the east and to the south. */
interface Coast {
  /** Two points for each edge. */
  edges: Float64Array;
  /** For each strip of the map, from north to south, the edges that may reach into it. */
  rows: number[][];
  /** The distances from the top of the map at which a coast crosses the left and right border of the map. */
  seams: number[];
}

const STRIPS = 4096;
/** How far the drawn coast may swing away from a straight edge, as a share of the edge's length. */
const SWING = 0.3;
const FINE_ROWS = 3;

let coast: Coast | undefined;

function loadCoast(): Coast {
  const path = createRequire(import.meta.url).resolve('world-atlas/land-10m.json');
  const { arcs, transform } = JSON.parse(readFileSync(path, 'utf8'));
  const [[scaleX, scaleY], [startX, startY]] = [transform.scale, transform.translate];
  const edges: number[] = [];
  const seams: number[] = [];
  const rows: number[][] = Array.from({ length: STRIPS }, () => []);
  const addEdge = (from: [number, number], to: [number, number]) => {
    const swing = SWING * Math.hypot(to[0] - from[0], to[1] - from[1]);
    const first = Math.floor((Math.min(from[1], to[1]) - swing) * STRIPS);
    const end = Math.floor((Math.max(from[1], to[1]) + swing) * STRIPS);
    for (let row = Math.max(0, first); row <= Math.min(STRIPS - 1, end); row++)
      rows[row]?.push(edges.length / 4);
    edges.push(...from, ...to);
  };
  for (const arc of arcs) {
    let [x, y] = [0, 0];
    let last: [number, number] | null = null;
    for (const [dx, dy] of arc) {
      x += dx;
      y += dy;
      const point = toMap(y * scaleY + startY, x * scaleX + startX);
      if (last && Math.abs(point[0] - last[0]) > 0.5) {
        const seam = (last[1] + point[1]) / 2;
        addEdge(last, [Math.round(last[0]), seam]);
        addEdge([Math.round(point[0]), seam], point);
        seams.push(seam);
      } else if (last) addEdge(last, point);
      last = point;
    }
  }
  return { edges: Float64Array.from(edges), rows, seams };
}

export function toMap(latitude: number, longitude: number): [number, number] {
  const sine = Math.sin((Math.max(-85.06, Math.min(85.06, latitude)) * Math.PI) / 180);
  return [longitude / 360 + 0.5, 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)];
}

/** The share of land in each pixel of a tile, from 0 to 1. The tile has `size` pixels along each side. */
export function landOfTile(zoom: number, column: number, row: number, size: number) {
  coast ??= loadCoast();
  const { edges, rows, seams } = coast;
  const scale = 2 ** zoom * size;
  const [left, top] = [column * size, row * size];
  const outline = createOutline(size, (part) => {
    const y = (row + part) / 2 ** zoom;
    return seams.filter((seam) => seam < y).length % 2 === 1;
  });
  const firstStrip = Math.floor((row / 2 ** zoom) * STRIPS);
  const lastStrip = Math.min(STRIPS - 1, Math.floor(((row + 1) / 2 ** zoom) * STRIPS));
  const seen = new Set<number>();
  for (let strip = firstStrip; strip <= lastStrip; strip++) {
    for (const edge of rows[strip] ?? []) {
      if (seen.has(edge)) continue;
      seen.add(edge);
      const [x0 = 0, y0 = 0, x1 = 0, y1 = 0] = edges.subarray(edge * 4, edge * 4 + 4);
      outline.addCoast(x0 * scale - left, y0 * scale - top, x1 * scale - left, y1 * scale - top, edge);
    }
  }
  const land = outline.coverage();

  for (const ring of waters) {
    const points = ring.map(([latitude, longitude]) => {
      const [u, v] = toMap(latitude, longitude);
      return [u * scale - left, v * scale - top] as const;
    });
    const isNear = [0, 1].every(
      (axis) =>
        Math.min(...points.map((point) => point[axis]!)) < size &&
        Math.max(...points.map((point) => point[axis]!)) > 0,
    );
    if (!isNear) continue;
    const shore = createOutline(size);
    for (const [at, [x, y]] of points.entries()) {
      const [x1, y1] = points[(at + 1) % points.length]!;
      shore.addCoast(x, y, x1, y1, at);
    }
    const water = shore.coverage();
    for (let pixel = 0; pixel < land.length; pixel++) land[pixel]! *= 1 - water[pixel]!;
  }
  return land;
}

/**
 * Collects the points where an outline crosses the rows of a tile, and works out what is inside. `beginsWithin` says
 * whether a row starts inside, given its position from the top of the tile (0) to its bottom (1).
 */
function createOutline(size: number, beginsWithin: (part: number) => boolean = () => false) {
  const lines = size * FINE_ROWS;
  const crossings = Array.from({ length: lines }, (_, line): number[] =>
    beginsWithin((line + 0.5) / lines) ? [Number.NEGATIVE_INFINITY] : [],
  );

  const addLine = (x0: number, y0: number, x1: number, y1: number) => {
    if (y0 > y1) [x0, y0, x1, y1] = [x1, y1, x0, y0];
    const first = Math.max(0, Math.ceil(y0 * FINE_ROWS - 0.5));
    for (let line = first; line < lines; line++) {
      const y = (line + 0.5) / FINE_ROWS;
      if (y >= y1) break;
      crossings[line]!.push(x0 + ((x1 - x0) * (y - y0)) / (y1 - y0));
    }
  };

  /** Gives a long edge bays and headlands, the same ones at every zoom. */
  const addCoast = (x0: number, y0: number, x1: number, y1: number, seed: number) => {
    const length = Math.hypot(x1 - x0, y1 - y0);
    const reach = length * SWING;
    if (Math.min(y0, y1) - reach > size || Math.max(y0, y1) + reach < 0) return;
    const isBeside = Math.min(x0, x1) - reach > size || Math.max(x0, x1) + reach < 0;
    if (length < 4 || isBeside) return addLine(x0, y0, x1, y1);
    const swing = (hash(seed, 7, 1) - 0.5) * 0.4;
    const middleX = (x0 + x1) / 2 - (y1 - y0) * swing;
    const middleY = (y0 + y1) / 2 + (x1 - x0) * swing;
    addCoast(x0, y0, middleX, middleY, seed * 2 + 1);
    addCoast(middleX, middleY, x1, y1, seed * 2 + 2);
  };

  /** The share of each pixel that is inside, from 0 to 1. */
  const coverage = () => {
    const within = new Float32Array(size * size);
    for (const [at, line] of crossings.entries()) {
      const start = Math.floor(at / FINE_ROWS) * size;
      line.sort((a, b) => a - b);
      for (let pair = 0; pair < line.length; pair += 2) {
        const from = Math.max(0, line[pair]!);
        const to = Math.min(size, line[pair + 1] ?? size);
        for (let x = Math.floor(from); x < to; x++) {
          within[start + x]! += (Math.min(x + 1, to) - Math.max(x, from)) / FINE_ROWS;
        }
      }
    }
    return within;
  };
  return { addCoast, coverage };
}
