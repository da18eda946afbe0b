/*
 * Checks that a mosaic of map tiles shows every given point inside its box and on top of a tile.
 * The first test fits several points into a width; the second centres one.
 */
import { expect, test } from 'vitest';
import { centeredPointMosaic, fitBoundsMosaic } from './tileMosaic.ts';

const paris = [
  { lat: 48.85, lon: 2.3 },
  { lat: 48.86, lon: 2.35 },
];
const northSouth = [
  { lat: 45, lon: 6 },
  { lat: 47, lon: 6.01 },
];
/**
 * The ends are just 2 degrees apart over the date line, but with the point at 0 the narrowest span
 * is 181 degrees.
 */
const world = [
  { lat: 10, lon: -179 },
  { lat: 15, lon: 0 },
  { lat: 20, lon: 179 },
];

const overDateLine = [
  { lat: -17, lon: 179.98 },
  { lat: -17.01, lon: -179.97 },
];

// Expected values name just what a case is about. Two equal points have no extent to fit, so
// limits decide: zoom 18, with tiles enlarged from 256 to 640.
test.each([
  ['a track over the date line', overDateLine, 360, {}, { z: 13, tiles: 2 }],
  ['a fixed height', paris, 360, { targetHeight: 90 }, { z: 12, tiles: 2, tileSize: 371.8, height: 90 }],
  ['a free height', paris, 360, {}, { z: 13, tiles: 2, tileSize: 281.2, height: 137.3 }],
  [
    'one place twice',
    [paris[0]!, paris[0]!],
    360,
    { targetHeight: 90 },
    { z: 18, tileSize: 640, height: 90 },
  ],
  ['a tall track', northSouth, 360, {}, { height: 420 }],
  ['the whole world in a narrow box', world, 290, { targetHeight: 90 }, { z: 0, tiles: 1 }],
  ['the whole world on a tablet', world, 700, {}, { z: 1 }],
])('%s', (_, points, width, options, expected) => {
  const mosaic = fitBoundsMosaic(points, width, options);
  const [first] = mosaic.tiles;
  const found = {
    z: mosaic.z,
    tiles: mosaic.tiles.length,
    tileSize: Number(first?.size.toFixed(1)),
    height: Number(mosaic.contentHeight.toFixed(1)),
  };
  expect(found).toMatchObject(expected);
  for (const { lat, lon } of points) {
    const { x, y } = mosaic.project(lat, lon);
    expect(x >= 0 && x <= width && y >= 0 && y <= mosaic.contentHeight).toBe(true);
    const isOnTile = mosaic.tiles.some(
      ({ left, top, size }) => x >= left && x <= left + size && y >= top && y <= top + size,
    );
    expect(isOnTile).toBe(true);
  }
});

test('a single point is in the middle, and tiles at their own size fill the whole box', () => {
  const { project, tiles } = centeredPointMosaic(45.9, 6.12, 300, 160);
  const { x, y } = project(45.9, 6.12);
  expect([x, y]).toEqual([expect.closeTo(150), expect.closeTo(80)]);
  // Tiles aren't stretched here, so 256 can stand for their size when finding the right edge
  // below.
  expect(tiles.every(({ size }) => size === 256)).toBe(true);
  expect(Math.min(...tiles.map(({ left }) => left))).toBeLessThanOrEqual(0);
  expect(Math.max(...tiles.map(({ left }) => left + 256))).toBeGreaterThanOrEqual(300);
});
