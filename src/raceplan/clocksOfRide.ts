import { hoursAndMinutes } from '../base/figures.ts';
import { either } from '../base/language.ts';
import { compute } from './compute.ts';
import { type Clocks, rideClock } from './engine/rideClock.ts';
import type { GivenRoute } from './engine/routePoints.ts';
import { utcOffsetH } from './localTime.ts';

/** The clocks of a ride on that route, from a time on that they show themselves; the phone's for a route without a point. */
export async function clocksFrom({ gpx, points }: GivenRoute, startIso: string): Promise<Clocks> {
  const first = points?.slice(0, 1);
  const phones = { tz: utcOffsetH(Date.parse(startIso)) };
  // A first point that lies nowhere on earth has no clock.
  return (await compute('clocksFrom', { gpx, points: first }, startIso).catch(() => null)) ?? phones;
}

/** Says whose clock the times are, where it isn't the phone's; none otherwise. */
export function otherClockText(clocks: Clocks, startIso: string): string | null {
  const clock = rideClock(clocks);
  const start = clock.time(startIso);
  const aheadH = clock.aheadH(start) - utcOffsetH(clock.utcMs(start));
  if (!clocks.zone || !aheadH) return null;
  const city = clocks.zone.split('/').at(-1)!.replaceAll('_', ' ');
  const apart = hoursAndMinutes(Math.abs(aheadH) * 3600);
  const side = aheadH > 0 ? either('ahead of', 'd’avance sur') : either('behind', 'de retard sur');
  return either(
    `🕒 All times are those of the start (${city}): ${apart} ${side} this phone.`,
    `🕒 Toutes les heures sont celles du départ (${city}) : ${apart} ${side} ce téléphone.`,
  );
}

/** None when summer time neither begins nor ends on the way. */
export function clockChangeText({ clock_change: change }: Clocks): string | null {
  if (!change) return null;
  const move = change.forwardS > 0 ? either('forward', 'avancent') : either('back', 'reculent');
  return either(
    `⏰ The clocks go ${move} an hour on the way: all times and limits here go by the clock on the wall.`,
    `⏰ Les horloges ${move} d’une heure en route : toutes les heures et les délais en tiennent compte.`,
  );
}
