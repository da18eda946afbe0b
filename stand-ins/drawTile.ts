/*
 * Draws a map tile of an invented country on real coastlines and returns it as a PNG. Random
 * fields for hills, woods, towns and roads are calculated on a coarse grid, then read for each
 * pixel with their slope, which turns a difference in value into a distance in pixels. The layers
 * are painted over each other from water up to paths, so the order of the paint calls decides what
 * covers what. Everything depends only on the tile's position and the look, so neighbouring tiles
 * fit together.
 */
import { landOfTile } from './coast.ts';
import { hash, mix, noise } from './noise.ts';
import { encodePng } from './png.ts';
import { waysOfTile } from './ways.ts';

type Color = readonly [red: number, green: number, blue: number];

interface Look {
  water: Color;
  land: Color;
  wood: Color;
  town: Color;
  /**
   * With null, no contour lines are drawn.
   */
  contour: Color | null;
  /** From the largest roads to the smallest. */
  roads: Color[];
  /**
   * The darker rim of roads and paths, also used faintly for houses.
   */
  casing: Color;
}

/** The same country in each provider's colours. */
const LOOKS = {
  ign: {
    water: [176, 214, 236],
    land: [250, 247, 238],
    wood: [203, 226, 184],
    town: [236, 224, 214],
    contour: [214, 180, 142],
    roads: [
      [240, 132, 76],
      [252, 214, 110],
      [255, 255, 255],
      [255, 255, 255],
    ],
    casing: [150, 140, 130],
  },
  osm: {
    water: [170, 211, 223],
    land: [242, 239, 233],
    wood: [173, 209, 158],
    town: [224, 223, 223],
    contour: null,
    roads: [
      [249, 178, 156],
      [247, 250, 191],
      [255, 255, 255],
      [250, 250, 250],
    ],
    casing: [176, 160, 150],
  },
  cyclosm: {
    water: [154, 205, 230],
    land: [249, 248, 240],
    wood: [200, 226, 190],
    town: [232, 226, 222],
    contour: [206, 194, 176],
    roads: [
      [196, 196, 196],
      [236, 236, 236],
      [96, 140, 220],
      [255, 255, 255],
    ],
    casing: [130, 130, 140],
  },
} satisfies Record<string, Look>;
export type LookName = keyof typeof LOOKS;

const SIZE = 256;
/** Hills, woods and roads are calculated for every fourth pixel. */
const STEP = 4;
/**
 * 64 cells need 65 samples, because readField also reads the sample to the right and below. One
 * more is spare.
 */
const SIDE = SIZE / STEP + 2;
/**
 * The length of the equator. Away from it the map is stretched, so distances in km here are larger
 * than on the ground.
 */
const WORLD_KM = 40_075;
/** There is a town where the field of towns is higher than this. */
const TOWN = 0.74;
const HOUSE_KM = 0.03;
const SHORE_KM = 0.25;
/** The distance between the roads of each class, in km, and their drawn width, in pixels. */
const ROADS = [
  { apartKm: 24, width: 3.4 },
  { apartKm: 7, width: 2.8 },
  { apartKm: 2, width: 2.2 },
  { apartKm: 0.5, width: 1.6 },
];

/** A random field of the country for one tile, with values from 0 to 1. */
function fieldOf(zoom: number, column: number, row: number, apartKm: number, octaves: number, seed: number) {
  // Positions count from the corner of the world map, not of the tile, so the fields continue
  // across tile borders and keep their place at other zooms.
  const values = new Float32Array(SIDE * SIDE);
  const perPixel = WORLD_KM / (2 ** zoom * SIZE) / apartKm;
  for (let at = 0; at < values.length; at++) {
    const x = (column * SIZE + (at % SIDE) * STEP) * perPixel;
    const y = (row * SIZE + Math.floor(at / SIDE) * STEP) * perPixel;
    let [value, weight, total] = [0, 1, 0];
    for (let octave = 0; octave < octaves; octave++) {
      // Each octave is twice as fine as the one before and counts less. Dividing by the sum of the
      // weights, 1 + 0.45 for two octaves, keeps the range.
      value += noise(x * 2 ** octave, y * 2 ** octave, seed + octave) * weight;
      total += weight;
      weight /= 2.2;
    }
    values[at] = value / total;
  }
  return values;
}

/** The field's value at a pixel, and how much it changes from one pixel to the next. */
function readField(field: Float32Array, x: number, y: number, into: { value: number; slope: number }) {
  // Pixel 10 lies in cell 2, halfway to the next sample.
  const at = Math.floor(y / STEP) * SIDE + Math.floor(x / STEP);
  const right = (x % STEP) / STEP;
  const down = (y % STEP) / STEP;
  const a = field[at]!;
  const b = field[at + 1]!;
  const c = field[at + SIDE]!;
  const d = field[at + SIDE + 1]!;
  // The result goes into an object of the caller, which saves creating one for each of the many
  // reads in a tile.
  into.value = mix(mix(a, b, right), mix(c, d, right), down);
  const across = mix(b - a, d - c, down);
  const downward = mix(c - a, d - b, right);
  // The samples are STEP pixels apart, hence the division. The tiny addend keeps callers from
  // dividing by zero where the field is flat.
  into.slope = Math.sqrt(across * across + downward * downward) / STEP + 1e-9;
}

export function drawTile(look: LookName, zoom: number, column: number, row: number) {
  const colors: Look = LOOKS[look];
  const land = landOfTile(zoom, column, row, SIZE);
  const pixels = new Uint8Array(SIZE * SIZE * 3);
  const kmPerPixel = WORLD_KM / (2 ** zoom * SIZE);
  const detail = Math.max(1, Math.min(7, zoom - 5));
  const field = (apartKm: number, octaves: number, seed: number) =>
    fieldOf(zoom, column, row, apartKm, octaves, seed);
  // Octaves add up to 6 to a seed, so the seeds are spaced widely enough that no two fields share
  // one.
  const hills = field(40, detail, 11);
  const woods = field(9, Math.min(4, detail), 31);
  const towns = field(6, 2, 51);
  // A class of roads is left out while its roads would be 45 pixels apart or less. The largest, 24
  // km apart, are 39 pixels apart at zoom 8 and 78 at zoom 9, where they first appear.
  const roads = ROADS.map(({ apartKm }, kind) =>
    apartKm / kmPerPixel > 45 ? field(apartKm, 2, 71 + kind * 9) : null,
  );
  // There is land next to a path, even where the rough coastline says water.
  const shorePixels = SHORE_KM / kmPerPixel;
  const ways = zoom > 8 ? waysOfTile(zoom, column, row, SIZE, Math.max(shorePixels, 6)) : null;
  // Contour lines are about equally dense at every zoom.
  const contourStep = 0.02 / 2 ** Math.max(0, Math.min(4, zoom - 12));

  // Shared by all reads of a pixel, so a value needed later, such as isTown, must be taken out
  // before the next readField.
  const read = { value: 0, slope: 0 };
  const color: [number, number, number] = [0, 0, 0];
  const paint = (over: Color, part: number) => {
    if (part === 0) return;
    color[0] = mix(color[0], over[0], part);
    color[1] = mix(color[1], over[1], part);
    color[2] = mix(color[2], over[2], part);
  };
  for (let y = 0; y < SIZE; y++) {
    for (let x = 0; x < SIZE; x++) {
      // Without paths the distance is 256 pixels, too far for any path or shore to be painted.
      const wayAway = ways?.[y * SIZE + x] ?? SIZE;
      const dry = Math.max(land[y * SIZE + x]!, edge(shorePixels - 1 - wayAway));
      // Also wipes out the colour left from the pixel before.
      paint(colors.water, 1);
      if (dry > 0) {
        paint(colors.land, 1);
        readField(woods, x, y, read);
        if (zoom > 6) paint(colors.wood, edge((read.value - 0.55) / read.slope));
        readField(towns, x, y, read);
        const isTown = read.value > TOWN;
        if (zoom > 8) paint(colors.town, edge((read.value - TOWN) / read.slope));
        if (isTown && zoom > 13 && isHouse((column * SIZE + x) * kmPerPixel, (row * SIZE + y) * kmPerPixel)) {
          paint(colors.casing, 0.35);
        }
        if (colors.contour && zoom > 10) {
          readField(hills, x, y, read);
          // Lines run halfway between multiples of contourStep. With a step of 0.02, a value of
          // 0.513 is 0.003 away from the line at 0.51.
          const away = Math.abs(((read.value / contourStep) % 1) - 0.5) * contourStep;
          paint(colors.contour, edge(0.9 - away / read.slope) * 0.8);
        }
        // From the smallest class to the largest, so that main roads cover side roads where they
        // cross.
        for (let kind = ROADS.length - 1; kind >= 0; kind--) {
          const road = roads[kind];
          if (!road || (kind === 3 && !isTown && zoom < 15)) continue;
          readField(road, x, y, read);
          // A road runs where its field passes through 0.5. The width is measured from this middle
          // line to each side.
          const away = Math.abs(read.value - 0.5) / read.slope;
          const width = (ROADS[kind]?.width ?? 1) * (zoom > 14 ? 1.6 : zoom < 10 ? 0.6 : 1);
          // Beyond this both edges below are 0, so nothing would be painted.
          if (away > width + 1) continue;
          paint(colors.casing, edge(width + 0.4 - away) * 0.7);
          paint(colors.roads[kind] ?? colors.land, edge(width - 0.6 - away));
        }
        paint(colors.casing, edge(2.9 - wayAway) * 0.7);
        paint(colors.roads[1]!, edge(1.9 - wayAway));
        // Comes last so that woods, roads and paths fade out at the shore together with the land.
        paint(colors.water, 1 - dry);
      }
      const at = (y * SIZE + x) * 3;
      pixels[at] = color[0];
      pixels[at + 1] = color[1];
      pixels[at + 2] = color[2];
    }
  }
  return encodePng(pixels, SIZE, SIZE);
}

/** Houses form a loose grid, with some empty plots. */
function isHouse(eastKm: number, southKm: number) {
  // A hash of 0.5 gives a house 0.4 of a plot wide and 0.65 deep, or 12 by 19.5 m. Plots with 0.35
  // or less stay empty.
  const [x, y] = [eastKm / HOUSE_KM, southKm / HOUSE_KM];
  const [plotX, plotY] = [Math.floor(x), Math.floor(y)];
  const size = hash(plotX, plotY, 91);
  return size > 0.35 && x - plotX < size * 0.8 && y - plotY < 0.75 - size * 0.2;
}

/** A soft edge one pixel wide. */
const edge = (inside: number) => Math.max(0, Math.min(1, inside + 0.5));
