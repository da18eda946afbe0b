import type { MinuteClock } from './minuteClock.ts';
import type { RouteSample } from './resample.ts';
import { firstFrom } from './routePoints.ts';
import { AstroCache } from './skyDay.ts';

/** From and to, in minutes. */
export type Span = readonly [from: number, to: number];

/** When it is dark on the way past those places, to the minute. */
export function darkOnTheWay(
  places: readonly RouteSample[],
  etas: Float64Array,
  tz: number,
  { timeAt }: MinuteClock,
): Span[] {
  const sky = new AstroCache(tz);
  return darkSpans(etas[0]!, etas.at(-1)!, (minute) =>
    sky.isDark(timeAt(minute), places[firstFrom(etas, minute)]!),
  );
}

export function darkSpans(fromMin: number, toMin: number, isDarkAt: (minute: number) => boolean): Span[] {
  const spans: [number, number][] = [];
  let wasDark = false;
  for (let minute = fromMin; minute < toMin; minute++) {
    const isDark = isDarkAt(minute);
    if (isDark && !wasDark) spans.push([minute, minute]);
    if (isDark) spans.at(-1)![1] = Math.min(toMin, minute + 1);
    wasDark = isDark;
  }
  return spans;
}
