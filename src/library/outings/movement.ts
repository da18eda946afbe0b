import { HOUR_MS } from '../../base/calendarDays.ts';
import { haversineM } from '../../base/geodesy.ts';
import { kindOfSport } from '../sports/sportNames.ts';
import { lengthOf, type Recording } from './recording.ts';
import type { TrackByMinute } from './trackComparison.ts';

/** How fast a recording went: on foot, by bike or by car. */

/** Anything faster was by car. Metres an hour, on foot and for other sports. */
const DRIVEN = { foot: 20_000, other: 50_000 };

interface Step {
  /** When it ended. */
  ms: number;
  metres: number;
  /** Metres an hour. */
  speed: number;
}

/** The steps from minute to minute. */
export function* stepsOf({ times, latitudes, longitudes }: TrackByMinute): Generator<Step> {
  for (let at = 1; at < times.length; at++) {
    const ms = times[at]!;
    const metres = haversineM(latitudes[at - 1]!, longitudes[at - 1]!, latitudes[at]!, longitudes[at]!);
    const hours = (ms - times[at - 1]!) / HOUR_MS;
    if (metres > 0 && hours > 0) yield { ms, metres, speed: metres / hours };
  }
}

const isOnFoot = ({ sport }: Recording): boolean => kindOfSport(sport) === 'foot';

/** Metres an hour. The limit is this low because a ride up a mountain is hardly faster. */
const FASTEST_HIKE = 7000;

/** Whether a hike or run was really a ride: handhelds call everything a hike. */
export function wasRidden(one: Recording): boolean {
  if (!isOnFoot(one)) return false;
  const steps = one.track ? [...stepsOf(one.track)] : [{ speed: (one.distanceM / lengthOf(one)) * HOUR_MS }];
  const limit = one.sport === 'Hiking' ? FASTEST_HIKE : DRIVEN.foot;
  return steps.filter(({ speed }) => speed > limit).length * 2 > steps.length;
}

/** Metres an hour. Any faster part of this recording was by car. */
export const drivenFrom = (one: Recording): number =>
  isOnFoot(one) && !wasRidden(one) ? DRIVEN.foot : DRIVEN.other;
