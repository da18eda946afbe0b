/** A number from 0 to 1 that is always the same for a point with whole coordinates. */
export function hash(x: number, y: number, seed: number) {
  let value = Math.imul(x, 374_761_393) ^ Math.imul(y, 668_265_263) ^ Math.imul(seed, 1_274_126_177);
  value = Math.imul(value ^ (value >>> 13), 1_103_515_245);
  value = Math.imul(value ^ (value >>> 16), 2_246_822_519);
  return ((value ^ (value >>> 15)) >>> 0) / 4_294_967_295;
}

/** Smooth hills with heights from 0 to 1, about one unit apart. */
export function noise(x: number, y: number, seed: number) {
  const [column, row] = [Math.floor(x), Math.floor(y)];
  const across = smooth(x - column);
  const down = smooth(y - row);
  const top = mix(hash(column, row, seed), hash(column + 1, row, seed), across);
  const bottom = mix(hash(column, row + 1, seed), hash(column + 1, row + 1, seed), across);
  return mix(top, bottom, down);
}

const smooth = (part: number) => part * part * part * (part * (part * 6 - 15) + 10);

export const mix = (a: number, b: number, part: number) => a + (b - a) * part;
