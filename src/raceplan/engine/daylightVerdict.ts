import { hoursAndMinutes, roundTo, wholeNumber } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import { sumOf } from '../../base/lists.ts';
import type { MinuteClock } from './minuteClock.ts';
import type { SkyDay } from './skyDay.ts';
import type { Stretch } from './stretches.ts';
import { DAY_MIN } from './wallClock.ts';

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
  /** Where the rider is at a minute of the ride. */
  kmAt(minute: number): number;
  /** When it is dark on the way. */
  dark: readonly Stretch[];
}

/** A shorter time in the dark counts as twilight. */
const DARK_MIN = 30;

/** Says how much of the ride is in the dark, or how much daylight is left at the finish. */
export function daylightVerdict(
  day: SkyDay,
  { startMin, finishMin, kmAt, dark }: Ridden,
  { clockAt, dayAndClockAt }: MinuteClock,
): DaylightVerdict {
  const finish = dayAndClockAt(finishMin);
  if (!dark.length) return { state: 'ok', dark_km: null, ...daylightLeft(day, finishMin, finish) };

  const darkMin = sumOf(dark.map(([from, to]) => to - from));
  const length = spell(darkMin);
  const times = dark.map((span) => span.map(clockAt).join('–')).join(', ');
  const sunset = dark.find(([from]) => from > startMin)?.[0];
  return {
    state: darkMin > DARK_MIN ? 'critical' : 'warn',
    headline: either(
      `You'll finish ${finish}, after ${length} in the dark — bring lights.`,
      `Arrivée ${finish}, dont ${length} de nuit : prévoyez un éclairage.`,
    ),
    detail: either(`Dark: ${times}.`, `De nuit : ${times}.`) + moonlight(day),
    dark_km: sunset === undefined ? null : roundTo(kmAt(sunset), 1),
  };
}

function daylightLeft(day: SkyDay, finishMin: number, finish: string) {
  const { sun, sun_min } = day.events;
  if (sun_min.sunset === null) {
    return {
      headline: either(`Finish ${finish}.`, `Arrivée ${finish}.`),
      detail: either(
        'No sunset today at this latitude.',
        'Pas de coucher de soleil aujourd’hui à cette latitude.',
      ),
    };
  }
  // A sunset before the sunrise belongs to the night before. The next one is about a day later.
  const isLastNight = sun_min.sunrise !== null && sun_min.sunset < sun_min.sunrise;
  const spare = spell(sun_min.sunset + (isLastNight ? DAY_MIN : 0) - finishMin);
  return {
    headline: either(
      `You'll finish ${finish} — about ${spare} of daylight to spare.`,
      `Arrivée ${finish}, avec environ ${spare} de jour en réserve.`,
    ),
    detail: either(`Sunset ${sun.sunset}.`, `Coucher du soleil à ${sun.sunset}.`) + moonlight(day),
  };
}

const spell = (minutes: number): string => hoursAndMinutes(wholeNumber(minutes) * 60);

function moonlight({ events: { moon, moon_phase, moon_illumination } }: SkyDay): string {
  const percent = wholeNumber(moon_illumination * 100);
  const rise = moon.moonrise ? either(`, rises ${moon.moonrise}`, `, lever à ${moon.moonrise}`) : '';
  return either(` Moon: ${percent}% (${moon_phase})${rise}.`, ` Lune à ${percent} % (${moon_phase})${rise}.`);
}
