import { expect, test } from 'vitest';
import { daylightVerdict } from '../engine/daylightVerdict.ts';
import { skyDay } from '../engine/skyDay.ts';
import { inFrench } from './forecastTexts.ts';

test.each<[string, number, Parameters<typeof skyDay>, RegExp]>([
  [
    'daylight',
    900,
    [2024, 12, 21, 48.86, 2.35, 1],
    /^Arrivée à 16:30, .* Coucher du soleil à 16:56\. Lune à 64 %/,
  ],
  ['dusk', 940, [2024, 12, 21, 48.86, 2.35, 1], /^Arrivée à 17:10, .* La nuit tombe vers le km 25/],
  ['night', 1100, [2024, 12, 21, 48.86, 2.35, 1], /Crépuscule civil à 17:34\. Lune .*\(dernier quartier\)/],
  ['the polar day', 540, [2024, 6, 20, 69.65, 18.96, 2], /^Arrivée à 10:30\. Pas de coucher/],
  ['the polar night', 540, [2024, 12, 21, 69.65, 18.96, 1], /^Arrivée à 10:30\. Le soleil ne se lève pas/],
])('the planner speaks French about %s', (_, startMin, day, expected) => {
  const ridden = { startMin, finishMin: startMin + 90, distanceKm: 30, paceKmh: 20 };
  const { headline, detail } = daylightVerdict(skyDay(...day), ridden);
  expect(`${inFrench(headline)} ${inFrench(detail)}`).toMatch(expected);
});
