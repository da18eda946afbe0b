import { fixed, roundTo, wholeNumber } from '../../base/figures.ts';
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
  const moonlight = ` A ${percent}% ${moon_phase} rises ${moon.moonrise ?? '--'}.`;
  const finish = clockOfMinutes(finishMin);
  // What comes before the sunrise belongs to the night before: the next one is about a day later.
  const tonight = (minute: number | null) =>
    minute !== null && sun_min.sunrise !== null && minute < sun_min.sunrise ? minute + 1440 : minute;
  const sunset = tonight(sun_min.sunset);
  const dusk = tonight(sun_min.civil_dusk);

  if (sunset === null) {
    const headline = `Finish ${finish}.`;
    return isDark(day, finishMin)
      ? { state: 'warn', headline, detail: `The sun stays down today.${moonlight}`, dark_km: null }
      : { state: 'ok', headline, detail: 'No sunset today at this latitude.', dark_km: null };
  }
  if (finishMin <= sunset) {
    const spare = wholeNumber(sunset - finishMin);
    return {
      state: 'ok',
      headline: `You'll finish ${finish} — about ${spare} min of daylight to spare.`,
      detail: `Sunset ${sun.sunset}.${moonlight}`,
      dark_km: null,
    };
  }
  const sunsetKm = ((sunset - startMin) / 60) * paceKmh;
  const isOnTheWay = sunsetKm > 0 && sunsetKm < distanceKm;
  const first = isOnTheWay
    ? `Daylight runs out around km ${fixed(sunsetKm, 1)}.`
    : `Civil dusk ${sun.civil_dusk ?? '--'}.`;
  return {
    state: dusk !== null && finishMin > dusk ? 'critical' : 'warn',
    headline: `You'll finish ~${wholeNumber(finishMin - sunset)} min after dark (${finish}) — bring a headlamp.`,
    detail: first + moonlight,
    dark_km: isOnTheWay ? roundTo(sunsetKm, 1) : null,
  };
}
