/*
 * Checks that segmentsOnRoad puts back the road's corners which the forecast's samples skip. It
 * uses a real engine plan on a short road with two turns.
 */
import { expect, test } from 'vitest';
import { planWeatherRoute } from './engine/routeWeather.ts';
import { segmentsOnRoad } from './roadBetweenSamples.ts';
import { askForecast } from './test/forecastService.ts';

test('the line on the map turns where the road turns, and ends at the finish', async () => {
  // 1.5 km north, 1.5 km east, 0.3 km south: the samples of the forecast cut the corner.
  const road = [
    [45, 5],
    [45.0135, 5],
    [45.0135, 5.0191],
    [45.0108, 5.0191],
  ].map(([lat = 0, lon = 0]) => ({ lat, lon, ele: null }));
  const options = { date: { y: 2026, mo: 6, d: 15 }, pace_kmh: 20 };
  const weather = await planWeatherRoute(road, options, askForecast);
  if (!weather.ok) throw new Error(weather.error);
  // The corner must be missing before the redrawing, or finding it afterwards would prove nothing.
  expect(weather.segments.flatMap(({ coords }) => coords)).not.toContainEqual([45.0135, 5]);
  const line = segmentsOnRoad(road, weather).flatMap(({ coords }) => coords);
  // The third place is a sample about 2 km along, 0.5 km past the first corner. Start and finish
  // appear once, since road points within a metre of a sample aren't added.
  expect(line).toEqual([
    [45, 5],
    [45.0135, 5],
    [45.0135, expect.closeTo(5.006, 2)],
    [45.0135, 5.0191],
    [45.0108, 5.0191],
  ]);
});
