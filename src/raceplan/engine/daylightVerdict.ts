import { fixed, roundTo, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { clockOfMinutes, isDark, type SkyDay } from './skyDay.ts';

export interface DaylightVerdict {
  state: 'ok' | 'warn' | 'critical';
  headline: string;
  detail: string;
  /** Where the sun sets on the way. */
  dark_km: number | null;
}

interface Ridden {
  /** Minutes since midnight of the first day. */
  startMin: number;
  finishMin: number;
  distanceKm: number;
  paceKmh: number;
}

/** Whether the day is long enough. */
export function daylightVerdict(
  day: SkyDay,
  { startMin, finishMin, distanceKm, paceKmh }: Ridden,
): DaylightVerdict {
  const { sun, sun_min, moon, moon_phase, moon_illumination } = day.events;
  const percent = wholeNumber(moon_illumination * 100);
  const moonrise = moon.moonrise ?? '--';
  const moonlight = either(
    ` A ${percent}% ${moon_phase} rises ${moonrise}.`,
    ` Lune à ${percent} % (${moon_phase}), lever à ${moonrise}.`,
  );
  const finish = clockOfMinutes(finishMin);
  // What comes before the sunrise belongs to the night before: the next one is about a day later.
  const tonight = (minute: number | null) =>
    minute !== null && sun_min.sunrise !== null && minute < sun_min.sunrise ? minute + 1440 : minute;
  const sunset = tonight(sun_min.sunset);
  const dusk = tonight(sun_min.civil_dusk);

  if (sunset === null) {
    const headline = either(`Finish ${finish}.`, `Arrivée à ${finish}.`);
    return isDark(day, finishMin)
      ? {
          state: 'warn',
          headline,
          detail: either('The sun stays down today.', 'Le soleil ne se lève pas aujourd’hui.') + moonlight,
          dark_km: null,
        }
      : {
          state: 'ok',
          headline,
          detail: either(
            'No sunset today at this latitude.',
            'Pas de coucher de soleil aujourd’hui à cette latitude.',
          ),
          dark_km: null,
        };
  }
  if (finishMin <= sunset) {
    const spare = wholeNumber(sunset - finishMin);
    return {
      state: 'ok',
      headline: either(
        `You'll finish ${finish} — about ${spare} min of daylight to spare.`,
        `Arrivée à ${finish}, avec environ ${spare} min de jour en réserve.`,
      ),
      detail: either(`Sunset ${sun.sunset}.`, `Coucher du soleil à ${sun.sunset}.`) + moonlight,
      dark_km: null,
    };
  }
  const sunsetKm = ((sunset - startMin) / 60) * paceKmh;
  const isOnTheWay = sunsetKm > 0 && sunsetKm < distanceKm;
  const first = isOnTheWay
    ? either(
        `Daylight runs out around km ${fixed(sunsetKm, 1)}.`,
        `La nuit tombe vers le km ${fixed(sunsetKm, 1)}.`,
      )
    : either(`Civil dusk ${sun.civil_dusk ?? '--'}.`, `Crépuscule civil à ${sun.civil_dusk ?? '--'}.`);
  const late = wholeNumber(finishMin - sunset);
  return {
    state: dusk !== null && finishMin > dusk ? 'critical' : 'warn',
    headline: either(
      `You'll finish ~${late} min after dark (${finish}) — bring a headlamp.`,
      `Arrivée à ${finish}, environ ${late} min après le coucher du soleil : prenez une lampe frontale.`,
    ),
    detail: first + moonlight,
    dark_km: isOnTheWay ? roundTo(sunsetKm, 1) : null,
  };
}
