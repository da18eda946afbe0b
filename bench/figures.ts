import { median as medianOf } from '../src/base/lists.ts';

/** One line of `npm run bench`. Each `*.bench.ts` file here exports a function that answers a list of them. */
export interface Figure {
  name: string;
  value: number;
  unit: string;
  /** Something measured in the same run: the figure is told as a multiple of it, too. */
  comparedWith?: { name: string; value: number };
  /** For what every machine measures alike: beyond it, the benchmark fails, and with it `npm test`. */
  most?: number;
}

export type Bench = () => Promise<Figure[]>;

/** The tests run each benchmark once on little data: its figures mean nothing then, but it can't rot. */
const isTrial = process.env.BENCH_TRIAL === '1';
export const amount = <N extends number>(full: N, inTrial: N): N => (isTrial ? inTrial : full);
export const runs = (full: number): number => amount(full, 1);

/** The middle one of several measurements, in ms; the first runs warm up and don't count. */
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
