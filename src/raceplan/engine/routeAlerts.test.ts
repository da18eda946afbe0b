import { expect, test } from 'vitest';
import { straightRoute } from '../test/straightRoute.ts';
import { findClimbs } from './climbs.ts';
import { analyzeWaypoints } from './resupply.ts';
import { alertsFromBody } from './routeAlerts.ts';
import type { RideTimeline } from './timeline.ts';

/** Straight lines between [km, elevation] corners. */
const profile = (...corners: [km: number, elevation: number][]) =>
  straightRoute(corners.at(-1)![0], {
    elevation(km) {
      const next = Math.max(
        1,
        corners.findIndex(([end]) => end >= km),
      );
      const [[fromKm, from], [toKm, to]] = [corners[next - 1]!, corners[next]!];
      return from + ((to - from) * (km - fromKm)) / (toKm - fromKm);
    },
  });

test.each<[string, [number, number][], string[]]>([
  [
    'a dip of 15 m is part of the climb',
    [
      [0, 0],
      [1, 75],
      [1.5, 60],
      [3, 150],
      [4, 150],
    ],
    ['0 +150'],
  ],
  [
    'a deeper dip makes two climbs, each too low',
    [
      [0, 0],
      [1, 75],
      [1.5, 50],
      [3, 150],
      [4, 150],
    ],
    [],
  ],
  [
    'a climb starts at the lowest point before it',
    [
      [0, 50],
      [5, 0],
      [8, 130],
      [12, 0],
    ],
    ['5 +130'],
  ],
  [
    'a flat route has no climbs',
    [
      [0, 10],
      [30, 10],
    ],
    [],
  ],
])('%s', (_, corners, climbs) =>
  expect(findClimbs(profile(...corners)).map(({ start_km, gain_m }) => `${start_km} +${gain_m}`)).toEqual(
    climbs,
  ),
);

test('missing elevations on high ground aren’t a climb', () => {
  const points = profile([0, 100], [10, 600], [40, 600]).map((point, i) =>
    i % 50 === 49 ? { ...point, ele: null } : point,
  );
  expect(findClimbs(points)).toHaveLength(1);
});

test('the most severe alerts come first, then they are in route order', () => {
  const points = profile([0, 0], [42, 0], [44.2, 132], [60, 100], [200, 100]);
  const control = (distance_km: number, margin_s: number | null, early_s: number | null = null) =>
    ({ label: `km ${distance_km}`, distance_km, margin_s, early_s }) as RideTimeline['controls'][number];
  const controls = [
    control(60, 3600, 600),
    control(100, 1800, 601),
    control(150, -3725),
    control(200, null, 3600),
  ];
  const pois = analyzeWaypoints(points, []);
  const report = alertsFromBody({
    points,
    timeline: { controls } as RideTimeline,
    weather: { controls: [{ label: null, km: 150, is_dark: true } as never] },
    pois: pois.ok ? pois : null,
  });
  if (!report.ok) throw new Error(report.error);
  expect(report.counts).toEqual({ critical: 2, warn: 4, info: 2 });
  expect(report.alerts.map(({ km, text }) => `${km} ${text}`)).toEqual([
    '0 No refill (water, café, shop) known on this route: carry enough, or look for some',
    '150 km 150: 1h\u00a02m TOO LATE',
    '0 No food for 200 km after km 0',
    '42 Steep climb: 132 m up at 6.0%',
    '100 km 100: tight, only 30\u00a0min to spare',
    '200 km 200: you arrive 1h before it opens',
    '100 km 100: you arrive 10\u00a0min before it opens',
    '150 km 150: reached in the dark',
  ]);
});

test('a long stretch without water is critical when it takes more than the rider carries', () => {
  const points = straightRoute(100);
  const alert = (carry_l: number) => {
    const places = [20, 90].map((km) => ({ cat: 'water', kms: [km], lat: 1, lon: km }) as never);
    const pois = analyzeWaypoints(points, places, { carry_l });
    const report = alertsFromBody({ points, pois: pois.ok ? pois : null });
    return report.ok && report.alerts.find(({ kind }) => kind === 'water');
  };
  expect(alert(1)).toEqual({
    km: 20,
    kind: 'water',
    severity: 'critical',
    text: '70 km without a refill after km 20: you need ~1.4 L, and carry 1.0',
  });
  expect(alert(1.5)).toMatchObject({ severity: 'warn', text: '70 km without a refill after km 20' });
});
