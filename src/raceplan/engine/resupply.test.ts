import { expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import { openRefillAnalysis } from './openRefills.ts';
import { passingsOf } from './passings.ts';
import type { PlaceCategory } from './placeKinds.ts';
import { analyzeWaypoints, resupplyFromBody } from './resupply.ts';
import type { RoutePlace } from './routePlaces.ts';
import type { RoutePoint } from './routePoints.ts';
import { timelineFromBody } from './timeline.ts';
import type { TimelineOptions } from './timelineOptions.ts';

const points = straightRoute(300);
const place = (cat: PlaceCategory, kms: number[], changes: Partial<RoutePlace> = {}): RoutePlace => ({
  lat: 45,
  lon: 5,
  name: cat,
  cat,
  kms,
  sub: '',
  kind: '',
  group: cat,
  cyclist: true,
  hours: '',
  ...changes,
});
const analyse = (places: RoutePlace[], options?: Parameters<typeof analyzeWaypoints>[2]) => {
  const analysis = analyzeWaypoints(points, places, options);
  if (!analysis.ok) throw new Error(analysis.error);
  return analysis;
};

test('places are listed in route order, with the longest stretches between them', () => {
  const { categories, summary, groups } = analyse([
    place('food', [100, 20]),
    place('cemetery', [130]),
    place('food', [20]),
    // Off the road, 50 km north of the start. The file gives no distance for it.
    place('water', [], { lat: points[500]!.lat + 0.001, lon: 5.002 }),
    ...['Bench', 'Bench', 'View', 'Bus', 'Park', 'Dam'].map((kind, i) => place('other', [i], { kind })),
    place('shelter', [290, 303, 420]),
    place('bike', [420]),
  ]);
  expect(Object.keys(categories)).toEqual(['water', 'food', 'cemetery', 'shelter', 'other']);
  expect(categories.water).toMatchObject({
    pois: [{ km: 50.1, subtype: '' }],
    count: 4,
    first_km: 20,
    longest_gap_km: 170,
    longest_gap_after_km: 130,
    longest_gap_litres: 3.4,
    longest_gap_over_carry: true,
  });
  expect(categories.food.pois.map(({ km }) => km)).toEqual([20, 100]);
  expect(groups).toMatchObject({ food: 2, other: 6 });
  expect(summary).toEqual([
    'Longest stretch with no refill: 170 km (after km 130)',
    'Longest stretch with no food: 200 km (after km 100)',
    'Cemeteries (likely water): 1',
    'Beds: 1',
    'Also on the route: Bench 2 · View 1 · Bus 1 · Park 1 · +1 more type',
  ]);
});

test('a route without places is one long stretch, and a reversed route has its places at the other end', () => {
  expect(analyse([])).toMatchObject({
    categories: { water: { count: 0, first_km: null, longest_gap_km: 300, longest_gap_after_km: 0 } },
    summary: ['No refill (water/café/shop) found on this route.', 'No food found on this route.'],
  });
  expect(analyse([place('food', [20])], { reverse: true }).categories.food.first_km).toBe(280);
  expect(resupplyFromBody({ points })).toMatchObject({
    error: 'poi_gpx (a PitStopper GPX export) is required',
  });
  expect(resupplyFromBody({ poi_gpx: '<' })).toMatchObject({ error: 'route needs >= 2 points' });
});

const eastBy = (metres: number) => 5 + metres / 78_600;
const beside = (km: number, eastM = 0, kms: number[] = []) =>
  place('food', kms, { lat: points[km * 10]!.lat, lon: eastBy(eastM) });
const part = (from: number, to: number) =>
  from < to ? points.slice(from * 10, to * 10 + 1) : points.slice(to * 10, from * 10 + 1).reverse();
const outAndBack = [...part(0, 300), ...part(300, 0)];
const otherRoad = part(20, 0).map((point) => ({ ...point, lon: eastBy(400) }));
/** The road turns back at km 20, and leads there again from km 10 on, along a bend to the east. */
const crossing = [...part(0, 20), { ...points[150]!, lon: eastBy(5000) }, ...part(10, 30)];

test.each<[string, RoutePoint[], RoutePlace, number[]]>([
  ['out and back', outAndBack, beside(15), [15, 585]],
  ['out and back, off the road', outAndBack, beside(15, 400), [15, 585]],
  ['a turn just after the place', [...part(0, 15), ...part(15, 0)], beside(14.9), [14.9]],
  ['three laps', [part(0, 3), part(3, 0), part(0, 3), part(3, 0)].flat(), beside(0), [0, 6, 12]],
  ['a straight road with few points', [points[0]!, points[3000]!, points[100]!], beside(15), [15, 585]],
  ['a road that crosses itself', crossing, beside(12), [12, 36.1]],
  ['back on another road', [...part(0, 20), ...otherRoad], beside(12), [12]],
  ['a place whose distance the file gives', outAndBack, beside(15, 0, [15.2]), [15.2]],
])('each time that the route passes a place counts: %s', (_, route, shop, kms) => {
  const analysis = analyzeWaypoints(route, [shop]);
  expect(analysis.ok && analysis.categories.food.pois.map(({ km }) => km)).toEqual(kms);
});

test('only what is open when the rider passes counts as a refill', () => {
  const analysis = analyse([
    place('water', [50]),
    place('cemetery', [80]),
    place('food', [150], { hours: 'Sa 08:00-11:59' }),
    place('food', [250], { hours: 'Sa 08:00-20:00' }),
    place('water', [260], { hours: 'sunrise-sunset' }),
  ]);
  const eta = [{ km: 300, dt: '2024-06-01T18:00:00.5' }, { km: '0', dt: '2024-06-01T06:00:00' }, { km: 10 }];
  const report = openRefillAnalysis(analysis, eta);
  expect(report).toMatchObject({
    counts: { open: 2, closed: 1, unknown: 2 },
    refill: { longest_gap_km: 200, longest_gap_after_km: 50 },
    refill_if_unknown_open: { longest_gap_km: 170 },
    lines: [
      'When you pass: up to 200 km without a refill that is surely open (after km 50, ~Sat 08:00), ' +
        'or 170 km if places with unknown hours are open. Of 5 refills: 2 open, 1 closed, 2 with unknown hours.',
      'Food: up to 250 km with nothing surely open (after km 0, ~Sat 06:00).',
    ],
  });
  expect(openRefillAnalysis(analysis, eta.slice(0, 1))).toMatchObject({
    error: 'need at least two ETA points (start + a control)',
  });
});

test.each<[string, TimelineOptions]>([
  ['at a control', { sleep_windows: [{ km: 200, duration_s: 9 * 3600 }] }],
  ['on the way', { no_ride: { start_h: 22, end_h: 7 } }],
])('a bakery after a night %s is passed in the morning', (_, options) => {
  // At 15 km/h from half past eight, the first 200 km take until shortly before ten in the evening.
  const cutoffs = [{ distance_km: 200 }];
  const event = { name: 'Race', event_type: 'BRM', start_dt: '2024-06-01T08:30:00', points, cutoffs };
  const ride = timelineFromBody({ event, ...options });
  if (!ride.ok) throw new Error(ride.error);
  const bakery = place('food', [210], { hours: '07:00-13:00' });
  expect(openRefillAnalysis(analyse([bakery]), passingsOf(ride.timeline))).toMatchObject({
    counts: { open: 1, closed: 0 },
  });
});
