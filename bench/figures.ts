import { median as medianOf } from '../src/base/lists.ts';

/** One line of `npm run bench`. Each `*.bench.ts` file here exports a function that returns a list of them. */
export interface Figure {
  name: string;
  value: number;
  unit: string;
  /** Something measured in the same run. The figure is also shown as a multiple of it. */
  comparedWith?: { name: string; value: number };
  /** A limit for figures that are the same on every machine. Above it, the benchmark and `npm test` fail. */
  most?: number;
}

export type Bench = () => Promise<Figure[]>;

/** The tests run each benchmark once on little data. Its figures mean nothing then, but it is known to work. */
const isTrial = process.env.BENCH_TRIAL === '1';
export const amount = <N extends number>(full: N, inTrial: N): N => (isTrial ? inTrial : full);
export const runs = (full: number): number => amount(full, 1);

/** The median of several measurements, in ms. The first runs only warm up and don't count. */
export async function medianMs(work: () => unknown, { times: count = 9, warmUps = 2 } = {}): Promise<number> {
  const times: number[] = [];
  for (let run = -amount(warmUps, 0); run < runs(count); run++) {
    const start = performance.now();
    await work();
    if (run >= 0) times.push(performance.now() - start);
  }
  return median(times);
}

export const median = (values: readonly number[]): number => medianOf(values) ?? Number.NaN;
