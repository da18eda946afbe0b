/** Finds the points near a place without looking at all of them. */
export interface PointGrid {
  add(id: number, x: number, y: number): void;
  /**
   * Calls `isFound` with the ids in all cells that the circle touches, until it returns true. Some of them are outside
   * the circle.
   */
  some(x: number, y: number, radiusM: number, isFound: (id: number) => boolean): boolean;
  /** Visits all of these ids. */
  around(x: number, y: number, radiusM: number, visit: (id: number) => void): void;
}

/** Columns are this far apart in the keys, which is more than the number of rows on the earth. */
const ROW = 2 ** 24;

export function createPointGrid(cellM: number): PointGrid {
  /** The newest id in each cell, and for each id the previous one in its cell. */
  const newest = new Map<number, number>();
  const before: number[] = [];
  const cell = (metres: number) => Math.floor(metres / cellM);
  const grid: PointGrid = {
    add(id, x, y) {
      const key = cell(x) * ROW + cell(y);
      before[id] = newest.get(key) ?? -1;
      newest.set(key, id);
    },
    some(x, y, radiusM, isFound) {
      for (let column = cell(x - radiusM); column <= cell(x + radiusM); column++) {
        for (let row = cell(y - radiusM); row <= cell(y + radiusM); row++) {
          for (let id = newest.get(column * ROW + row) ?? -1; id >= 0; id = before[id]!) {
            if (isFound(id)) return true;
          }
        }
      }
      return false;
    },
    around(x, y, radiusM, visit) {
      grid.some(x, y, radiusM, (id) => {
        visit(id);
        return false;
      });
    },
  };
  return grid;
}
