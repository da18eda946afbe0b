import type { MinuteClock } from './minuteClock.ts';
import type { RouteSample } from './resample.ts';
import { firstFrom } from './routePoints.ts';
import { AstroCache } from './skyDay.ts';
import { type Stretch, stretchesWhere } from './stretches.ts';

/** When it is dark on the way, in minutes. `etas` says when the rider passes each sample of the route. */
export function darkOnTheWay(
  places: readonly RouteSample[],
  etas: Float64Array,
  tz: number,
  { timeAt }: MinuteClock,
): Stretch[] {
  const sky = new AstroCache(tz);
  return darkSpans(etas[0]!, etas.at(-1)!, (minute) =>
    sky.isDark(timeAt(minute), places[firstFrom(etas, minute)]!),
  );
}

export function darkSpans(fromMin: number, toMin: number, isDarkAt: (minute: number) => boolean): Stretch[] {
  const minutes = Array.from({ length: Math.ceil(toMin - fromMin) }, (_, i) => fromMin + i);
  return stretchesWhere([...minutes.map(isDarkAt), false], [...minutes, toMin]);
}
