import { addDays, utcDay } from '../base/calendarDays.ts';
import { dayText } from '../base/dates.ts';
import { either } from '../base/language.ts';
import { phone } from '../phone/phone.ts';

/** The forecast reaches so many days beyond today. */
export const DAYS_AHEAD = 15;

/** The day from which on there is a forecast until the given one; none when there is one already. */
export function forecastFrom(lastDay: string): string | null {
  const from = addDays(lastDay, -DAYS_AHEAD);
  return from > utcDay(phone().clock.now()) ? from : null;
}

/** Why there is no forecast for a ride that ends on that day; `trouble` tells how the service refused one. */
export function forecastGapText(lastDay: string, trouble: string): string {
  const from = forecastFrom(lastDay);
  if (from) {
    return either(
      `No forecast yet: it reaches ${DAYS_AHEAD} days ahead. For this ride there is one from ${dayText(from)} on.`,
      `Pas encore de prévision : elle porte sur ${DAYS_AHEAD} jours. Pour cet itinéraire, il y en aura une à partir du ${dayText(from)}.`,
    );
  }
  return lastDay < utcDay(phone().clock.now())
    ? either(
        'No forecast: the date of the start has passed.',
        'Pas de prévision : la date de départ est passée.',
      )
    : trouble;
}
