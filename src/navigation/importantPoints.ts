import { farthestBetween, type PlaneLine } from './planeLine.ts';

interface Stretch {
  distanceM: number;
  from: number;
  to: number;
  /** Its farthest point. */
  index: number;
}

/**
 * Returns both ends of a line, the mandatory points, and as many others as `budget` allows. Each step adds
 * the point that is farthest from the line drawn so far, until none is farther off than the tolerance.
 */
export function dpRank(
  line: PlaneLine,
  mandatory: readonly number[],
  budget: number,
  toleranceM = -1,
): number[] {
  const last = line.x.length - 1;
  const kept = new Set([0, last, ...mandatory.filter((at) => at >= 0 && at <= last)]);
  const stretches = farthestFirst();
  const add = (from: number, to: number) => {
    if (to - from > 1) stretches.push({ from, to, ...farthestBetween(line, from, to) });
  };
  const ends = inOrder(kept);
  for (let i = 1; i < ends.length; i++) add(ends[i - 1]!, ends[i]!);
  for (let left = budget; left > 0; left--) {
    const next = stretches.pop();
    if (!next || next.distanceM <= toleranceM) break;
    kept.add(next.index);
    add(next.from, next.index);
    add(next.index, next.to);
  }
  return inOrder(kept);
}

const inOrder = (indices: Iterable<number>): number[] => [...indices].sort((a, b) => a - b);

/** A heap. Its order also decides which of several equally far stretches comes first. */
function farthestFirst() {
  const heap: Stretch[] = [];
  const isFarther = (a: number, b: number) => heap[a]!.distanceM > heap[b]!.distanceM;
  const swap = (a: number, b: number) => {
    [heap[a], heap[b]] = [heap[b]!, heap[a]!];
  };
  return {
    push(stretch: Stretch): void {
      let at = heap.push(stretch) - 1;
      while (at > 0) {
        const parent = (at - 1) >> 1;
        if (!isFarther(at, parent)) break;
        swap(at, parent);
        at = parent;
      }
    },
    pop(): Stretch | undefined {
      const top = heap[0];
      const last = heap.pop();
      if (!last || !heap.length) return top;
      heap[0] = last;
      for (let at = 0; ; ) {
        let next = at;
        for (const child of [2 * at + 1, 2 * at + 2]) {
          if (child < heap.length && isFarther(child, next)) next = child;
        }
        if (next === at) return top;
        swap(at, next);
        at = next;
      }
    },
  };
}
