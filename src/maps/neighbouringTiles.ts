import { tileColumn } from './projection.ts';

/** How many zooms to go from a tile to those that show the same: first where the map loses least. */
const STEPS = [1, -1, -2, 2, -3, -4];

/**
 * The tiles that show the same as one that isn't there, for each zoom beside its own. `left`, `top` and `size` tell where
 * they lie in it, whose edge is 1.
 */
export const neighbouringTiles = ({ x, y, z }: { x: number; y: number; z: number }) =>
  STEPS.filter((step) => z + step >= 0).map((step) => {
    // So many edges of the other zoom make one of this.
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
