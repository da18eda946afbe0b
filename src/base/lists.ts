/** Adds an item to the list under the key, or starts a list there. */
export function addTo<Key, Item>(lists: Map<Key, Item[]>, key: Key, item: Item): void {
  const list = lists.get(key);
  if (list) list.push(item);
  else lists.set(key, [item]);
}

/** Picks at most this many items, evenly spaced, with the first and the last one. */
export function evenly<Item>(items: readonly Item[], most: number): Item[] {
  if (items.length <= most) return [...items];
  const step = (items.length - 1) / (most - 1);
  return Array.from({ length: most }, (_, at) => items[Math.round(at * step)]!);
}

/** Moves one item by one position: up if `by` is -1, down if it is 1. At the end of the list it stays. */
export function movedBy<Item>(items: readonly Item[], at: number, by: -1 | 1): Item[] {
  const rest = items.toSpliced(at, 1);
  return items[at] === undefined ? rest : rest.toSpliced(Math.max(0, at + by), 0, items[at]);
}

/** The smallest item, or the first of several; undefined for an empty list. */
export const leastBy = <Item>(items: readonly Item[], sizeOf: (item: Item) => number): Item | undefined =>
  items.toSorted((a, b) => sizeOf(a) - sizeOf(b))[0];

export const sumOf = (values: readonly number[]): number => values.reduce((sum, value) => sum + value, 0);

/** The standard deviation. */
export function deviationOf(values: readonly number[] | Float64Array): number {
  let sum = 0;
  for (let i = 0; i < values.length; i++) sum += values[i]!;
  const mean = sum / values.length;
  let squares = 0;
  for (let i = 0; i < values.length; i++) squares += (values[i]! - mean) ** 2;
  return Math.sqrt(squares / values.length);
}

/** The median of the known values. */
export function median(values: readonly (number | null | undefined)[]): number | null {
  // A typed array sorts several times as fast.
  return middleOf(Float64Array.from(values.filter((value) => value !== null && value !== undefined)).sort());
}

/** The median of values that are sorted already. */
export function middleOf(sorted: ArrayLike<number>): number | null {
  const middle = sorted.length >> 1;
  const upper = sorted[middle];
  if (upper === undefined) return null;
  return sorted.length % 2 ? upper : (sorted[middle - 1]! + upper) / 2;
}

/** The mean of the known values. */
export function mean(values: readonly (number | null)[]): number | null {
  const known = values.filter((value) => value !== null);
  return known.length ? sumOf(known) / known.length : null;
}

/** The most frequent item. Of several, the one that reached this number first. */
export function mostFrequent<Item>(items: readonly (Item | null)[]): Item | null {
  const counts = new Map<Item, number>();
  let leader: Item | null = null;
  for (const item of items) {
    if (item === null) continue;
    const count = (counts.get(item) ?? 0) + 1;
    counts.set(item, count);
    if (leader === null || count > counts.get(leader)!) leader = item;
  }
  return leader;
}

/** The lowest and highest known value. NaN is ignored. */
export function extremes(values: ArrayLike<number | null>): [low: number, high: number] | null {
  let [low, high] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let i = 0; i < values.length; i++) {
    const value = values[i]!;
    if (value === null) continue;
    if (value < low) low = value;
    if (value > high) high = value;
  }
  return low <= high ? [low, high] : null;
}
