/*
 * Checks where the tiles of other zooms land on a missing tile, whose edge counts as 1.
 */
import { expect, test } from 'vitest';
import { neighbouringTiles } from './neighbouringTiles.ts';

test('a tile is drawn from the four tiles one zoom closer, or from a part of the tile one zoom wider', () => {
  const [closer, wider] = neighbouringTiles({ x: 5, y: 3, z: 4 });
  expect(closer).toHaveLength(4);
  expect(closer!.at(-1)).toEqual({ x: 11, y: 7, z: 5, left: 0.5, top: 0.5, size: 0.5 });
  // Column 5 halves to 2.5, so tile 2 begins at 2 / 0.5 - 5 = -1.
  expect(wider).toEqual([{ x: 2, y: 1, z: 3, left: -1, top: -1, size: 2 }]);
  expect(neighbouringTiles({ x: -1, y: 0, z: 1 }).flat()).toContainEqual(
    expect.objectContaining({ x: 3, y: 1, z: 2, left: 0.5 }),
  );
});
