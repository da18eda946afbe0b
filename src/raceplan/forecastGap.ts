import { addDays, utcDay } from '../base/calendarDays.ts';
import { dayText } from '../base/dates.ts';
import { either } from '../base/language.ts';
import { phone } from '../phone/phone.ts';

/** The forecast reaches this many days beyond today. */
export const DAYS_AHEAD = 15;

/** The first day on which the forecast will reach `lastDay`. Null when it already does. */
export function forecastFrom(lastDay: string): string | null {
  const from = addDays(lastDay, -DAYS_AHEAD);
  return from > utcDay(phone().clock.now()) ? from : null;
}

/** Why there is no forecast for a ride that ends on that day. `trouble` is the service's own reason. */
export function forecastGapText(lastDay: string, trouble: string): string {
  const from = forecastFrom(lastDay);
  if (from) {
    return either(
      `No forecast yet: forecasts only reach ${DAYS_AHEAD} days ahead. Try again from ${dayText(from)}.`,
      `Pas encore de prévision : la météo n’est connue que ${DAYS_AHEAD} jours à l’avance. Réessayez à partir du ${dayText(from)}.`,
    );
  }
  return lastDay < utcDay(phone().clock.now())
    ? either(
        'No forecast: the date of the start has passed.',
        'Pas de prévision : la date de départ est passée.',
      )
    : trouble;
}
