import { HOUR_MS } from '../base/calendarDays.ts';
import { hoursAndMinutes } from '../base/figures.ts';
import { either } from '../base/language.ts';
import { compute } from './compute.ts';
import type { PlaceClock } from './engine/placeClock.ts';
import type { GivenRoute } from './engine/routePoints.ts';
import { utcOffsetH } from './localTime.ts';

/** The clock of the place where the route starts, at a time that it shows itself; the phone's for a route without a point. */
export async function clockAtStart({ gpx, points }: GivenRoute, startIso: string): Promise<PlaceClock> {
  const first = points?.slice(0, 1);
  const phones = { zone: '', tz: utcOffsetH(Date.parse(startIso)), change: null };
  // A first point that lies nowhere on earth has no clock.
  return (await compute('clockAtStart', { gpx, points: first }, startIso).catch(() => null)) ?? phones;
}

/** Says whose clock the times are, where it isn't the phone's; none otherwise. */
export function otherClockText({ zone, tz }: PlaceClock, startIso: string): string | null {
  const startMs = Date.parse(`${startIso.slice(0, 19)}Z`) - tz * HOUR_MS;
  const aheadH = tz - utcOffsetH(startMs);
  if (!aheadH) return null;
  const city = zone.split('/').at(-1)!.replaceAll('_', ' ');
  const apart = hoursAndMinutes(Math.abs(aheadH) * 3600);
  return aheadH > 0
    ? either(
        `🕒 All times are those of the start (${city}): ${apart} ahead of this phone.`,
        `🕒 Toutes les heures sont celles du départ (${city}) : ${apart} d’avance sur ce téléphone.`,
      )
    : either(
        `🕒 All times are those of the start (${city}): ${apart} behind this phone.`,
        `🕒 Toutes les heures sont celles du départ (${city}) : ${apart} de retard sur ce téléphone.`,
      );
}
