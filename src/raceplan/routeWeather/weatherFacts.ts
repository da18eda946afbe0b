/*
 * Puts the summary figures of a ride's weather into short English or French phrases. They come in
 * a fixed order: temperature, wind, rain, then one phrase for each stretch without a forecast.
 */
import { plainNumber, written } from '../../base/figures.ts';
import { either } from '../../base/language.ts';
import type { RaceWeather } from '../engine/controlWeather.ts';
import type { Stretch } from '../engine/stretches.ts';
import { LEAST_RAIN_MM } from './rideHours.ts';

type Extremes = Pick<
  RaceWeather['summary'],
  'temp_min_c' | 'temp_max_c' | 'wind_max_kmh' | 'rain_max_mm' | 'without_forecast'
>;

/** The extremes of a ride: "5 to 8 °C", "wind up to 12 km/h", "no rain". */
export function weatherFacts({
  temp_min_c,
  temp_max_c,
  wind_max_kmh,
  rain_max_mm,
  without_forecast,
}: Extremes): string[] {
  // The check below compares the written texts, not the numbers, so two temperatures that are
  // written alike give one figure instead of a range with equal ends.
  const [coldest, warmest, wind] = [temp_min_c, temp_max_c, wind_max_kmh].map((value) => written(value));
  const rain = plainNumber(rain_max_mm, 1);
  return [
    coldest === warmest
      ? `${warmest} °C`
      : either(`${coldest} to ${warmest} °C`, `de ${coldest} à ${warmest} °C`),
    either(`wind up to ${wind} km/h`, `vent jusqu’à ${wind} km/h`),
    rain_max_mm >= LEAST_RAIN_MM
      ? either(`up to ${rain} mm of rain an hour`, `jusqu’à ${rain} mm de pluie par heure`)
      : either('no rain', 'pas de pluie'),
    ...without_forecast.map(withoutText),
  ];
}

function withoutText(stretch: Stretch): string {
  // Both ends are compared as written, so a stretch whose ends look the same is named as a single
  // km.
  const [from, to] = stretch.map((km) => written(km));
  return from === to
    ? either(`no forecast for km ${from}`, `pas de prévision au km ${from}`)
    : either(`no forecast for km ${from} to ${to}`, `pas de prévision du km ${from} au km ${to}`);
}
