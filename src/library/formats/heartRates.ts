export interface HeartRateSummary {
  avg: number;
  max: number;
}

/** The average and maximum of the plausible heart rates; null if there are none. */
export function heartRateSummary(rates: Iterable<number>): HeartRateSummary | null {
  let [sum, count, max] = [0, 0, 0];
  for (const rate of rates) {
    if (!(rate > 30 && rate < 250)) continue;
    sum += rate;
    count++;
    max = Math.max(max, rate);
  }
  return count ? { avg: Math.round(sum / count), max } : null;
}

/** From the points of a GPX text. */
export function gpxHeartRate(gpxText: string): HeartRateSummary | null {
  const rates = gpxText.matchAll(/<(?:[\w.-]+:)?hr>\s*(\d+)\s*<\/(?:[\w.-]+:)?hr>/g);
  return heartRateSummary(Array.from(rates, ([, rate]) => Number(rate)));
}
