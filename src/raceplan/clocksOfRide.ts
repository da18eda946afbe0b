import { hoursAndMinutes } from '../base/figures.ts';
import { either } from '../base/language.ts';
import { compute } from './compute.ts';
import { type Clocks, rideClock } from './engine/rideClock.ts';
import type { GivenRoute } from './engine/routePoints.ts';
import { utcOffsetH } from './localTime.ts';

/** The clocks of a ride on that route. `startIso` is local time there. A route without points has the phone's clock. */
export async function clocksFrom({ gpx, points }: GivenRoute, startIso: string): Promise<Clocks> {
  const first = points?.slice(0, 1);
  const phones = { tz: utcOffsetH(Date.parse(startIso)) };
  // A first point with impossible coordinates has no clock.
  return (await compute('clocksFrom', { gpx, points: first }, startIso).catch(() => null)) ?? phones;
}

/** Says which clock the times follow. Null when the phone's clock shows the same. */
export function otherClockText(clocks: Clocks, startIso: string): string | null {
  const clock = rideClock(clocks);
  const start = clock.time(startIso);
  const aheadH = clock.aheadH(start) - utcOffsetH(clock.utcMs(start));
  if (!clocks.zone || !aheadH) return null;
  const city = clocks.zone.split('/').at(-1)!.replaceAll('_', ' ');
  const apart = hoursAndMinutes(Math.abs(aheadH) * 3600);
  const side = aheadH > 0 ? either('ahead of', 'd’avance sur') : either('behind', 'de retard sur');
  return either(
    `🕒 All times are local to the start (${city}), ${apart} ${side} this phone.`,
    `🕒 Toutes les heures sont celles du départ (${city}) : ${apart} ${side} ce téléphone.`,
  );
}

/** Null when the clocks don't change during the ride. */
export function clockChangeText({ clock_change: change }: Clocks): string | null {
  if (!change) return null;
  const move = change.forwardS > 0 ? either('forward', 'avancent') : either('back', 'reculent');
  return either(
    `⏰ The clocks go ${move} an hour during the ride. All times and limits here take it into account.`,
    `⏰ Les horloges ${move} d’une heure en route : toutes les heures et les délais en tiennent compte.`,
  );
}
