import { MINUTE_MS } from '../../base/calendarDays.ts';
import { haversineM, type Place } from '../../base/geodesy.ts';
import type { TrackByMinute } from './trackComparison.ts';

/** Where devices were at certain moments. */

/** Devices this far apart were at different places. */
export const APART_M = 500;

/** Where the device was at that moment; null while it was off. */
function placeAt({ times, latitudes, longitudes }: TrackByMinute, ms: number): Place | null {
  if (ms < times[0]! || ms > times.at(-1)!) return null;
  // Between the first position and the last, there is one for each full minute.
  const minutes = Math.max(0, Math.floor((ms - times[1]!) / MINUTE_MS) + 1);
  const at = Math.min(minutes, times.length - 2);
  const share = (ms - times[at]!) / (times[at + 1]! - times[at]!) || 0;
  const between = (values: readonly number[]) => values[at]! + (values[at + 1]! - values[at]!) * share;
  const [lat, lon] = [between(latitudes), between(longitudes)];
  return Number.isNaN(lat + lon) ? null : { lat, lon };
}

/** Where the device was at that moment, or its last position before it was switched off. */
export function lastPlaceAt(track: TrackByMinute, ms: number): Place {
  const { times, latitudes, longitudes } = track;
  for (let at = Math.min(ms, times.at(-1)!); at > times[0]!; at -= MINUTE_MS) {
    const place = placeAt(track, at);
    if (place) return place;
  }
  return { lat: latitudes[0]!, lon: longitudes[0]! };
}

/** Whether the devices were at different places for most of the minutes that both recorded. */
export function wereApart(one: TrackByMinute, other: TrackByMinute): boolean {
  let [both, apart] = [0, 0];
  const [fromMs, toMs] = [
    Math.max(one.times[0]!, other.times[0]!),
    Math.min(one.times.at(-1)!, other.times.at(-1)!),
  ];
  for (let ms = fromMs; ms <= toMs; ms += MINUTE_MS) {
    const [here, there] = [placeAt(one, ms), placeAt(other, ms)];
    if (!here || !there) continue;
    both++;
    if (haversineM(here.lat, here.lon, there.lat, there.lon) > APART_M) apart++;
  }
  return apart * 2 > both;
}
