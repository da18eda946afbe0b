import { tileColumn } from './projection.ts';

/** The zoom steps from a tile to others that show the same area, starting with those that lose the least detail. */
const STEPS = [1, -1, -2, 2, -3, -4];

/**
 * For a missing tile, returns the tiles at other zooms that show the same area. `left`, `top` and `size` are their
 * position in the missing tile, whose edge is 1.
 */
export const neighbouringTiles = ({ x, y, z }: { x: number; y: number; z: number }) =>
  STEPS.filter((step) => z + step >= 0).map((step) => {
    // The number of tiles of the other zoom along one edge of this tile.
    const scale = 2 ** step;
    const [column, row] = [Math.floor(x * scale), Math.floor(y * scale)];
    const count = Math.max(1, scale);
    return Array.from({ length: count * count }, (_, at) => {
      const [across, down] = [column + (at % count), row + Math.floor(at / count)];
      return {
        x: tileColumn(across, z + step),
        y: down,
        z: z + step,
        left: across / scale - x,
        top: down / scale - y,
        size: 1 / scale,
      };
    });
  });
