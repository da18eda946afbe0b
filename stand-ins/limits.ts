/** Counts the requests of the last `windowMs`, and returns false for those beyond `most`. */
export function limit(most: number, windowMs: number): (count?: number) => boolean {
  let taken: { at: number; count: number }[] = [];
  return (count = 1) => {
    const now = Date.now();
    taken = taken.filter(({ at }) => at > now - windowMs);
    if (taken.reduce((sum, one) => sum + one.count, count) > most) return false;
    taken.push({ at: now, count });
    return true;
  };
}
