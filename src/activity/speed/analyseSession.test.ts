/*
 * Tests the session analysis from raw fixes to figures, along with the cleaning, the distances and
 * the SML reader. Most tracks come from `session`, which sails straight runs at known speeds with
 * a turn after each, so the expected figures follow from its arguments. Others are small GPX or
 * SML texts, or a generated activity that is encoded as FIT and read back. `expectSpeeds` compares
 * just the figures it is given, within a tolerance in knots.
 */
import { describe, expect, test } from 'vitest';
import { KNOTS } from '../../base/figures.ts';
import { distGeo } from '../../base/geodesy.ts';
import { fitToPoints } from '../../library/formats/fitActivity.ts';
import { gpxToPoints, type SpeedPoint } from '../../library/formats/speedPoints.ts';
import { cpuMs } from '../../phone/test/cpuMs.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toFit } from '../../virtual/generator/encodeFit.ts';
import { analyseSession, type SpeedSessionStats } from './analyseSession.ts';
import { nettoyerPoints } from './cleaning.ts';
import { captureTrack } from './resultCard.ts';
import { lireDate, readSmlPoints } from './smlPoints.ts';

/**
 * Months count from 0, so this is 1 May at noon UTC. The header of the SML logs below has the same
 * time, which lets those tests subtract it.
 */
const START = Date.UTC(2024, 4, 1, 12);
/**
 * Metres per degree of latitude, taken as the same everywhere. `distGeo` measures on the
 * ellipsoid, where a degree from 45° north is about 111,141.5 m, so simulated speeds come back
 * slightly different and need a tolerance.
 */
const M_PER_DEGREE = 111_194;

/** A session with wind from the west: north at the given speeds, a gybe to the east, and back south. */
function session(
  runs: number[],
  options: { hz?: number; doppler?: boolean; runS?: number } = {},
): SpeedPoint[] {
  const { hz = 1, doppler = false, runS = 60 } = options;
  const points: SpeedPoint[] = [];
  let x = 0;
  let y = 0;
  let time = START;
  // Records the position first and moves afterwards, so the speed of a call shows in the distance
  // to the next fix. `x` and `y` are metres east and north, and degrees run clockwise from north.
  const sail = (knots: number, degrees: number) => {
    const speed = knots / KNOTS;
    points.push({
      lat: 43 + y / M_PER_DEGREE,
      lon: 3 + x / (M_PER_DEGREE * Math.cos((43 * Math.PI) / 180)),
      time,
      dopplerSpeed: doppler ? speed : null,
      sat: null,
      hdop: null,
    });
    x += (Math.sin((degrees * Math.PI) / 180) * speed) / hz;
    y += (Math.cos((degrees * Math.PI) / 180) * speed) / hz;
    time += 1000 / hz;
  };
  runs.forEach((knots, run) => {
    for (let step = 0; step < runS * hz; step++) sail(knots, run % 2 ? 180 : 0);
    // A turn lasts eight seconds at 12 knots. At one fix a second the heading changes by 180 / 9 =
    // 20° each time, from 20° to 160°, so neither straight heading is repeated. Turns in both
    // directions pass through east, which is downwind in a west wind and makes them gybes.
    for (let step = 0; step < 8 * hz; step++) {
      const turned = ((step + 1) * 180) / (8 * hz + 1);
      sail(12, run % 2 ? 180 - turned : turned);
    }
  });
  return points;
}

const expectSpeeds = (stats: SpeedSessionStats | null, speeds: Partial<SpeedSessionStats>, within = 0.15) => {
  for (const [name, knots] of Object.entries(speeds)) {
    // A missing result or figure becomes NaN, which is not less than anything, so the test fails
    // instead of passing unnoticed.
    expect(Math.abs((stats?.[name as 'v10s'] ?? Number.NaN) - Number(knots)), name).toBeLessThan(within);
  }
};

test('the card’s track continues across the date line, and has gaps where nothing was recorded', () => {
  // The jump from second 2 to second 60 is the gap. The last two longitudes lie beyond 180° and
  // are written as negative ones, so 180.0001 becomes -179.9999.
  const points = [0, 1, 2, 60, 61].map((second, at) => {
    const lon = 179.9999 + at * 0.0001;
    const time = new Date(START + second * 1000).toISOString();
    return `<trkpt lat="-17" lon="${lon > 180 ? lon - 360 : lon}"><time>${time}</time></trkpt>`;
  });
  const track = captureTrack(gpxToPoints(points.join('')));
  // The track must go on past 180°, since a return to -179.9999 would draw a line around the
  // globe.
  expect(track.map(([, lon]) => lon)).toEqual([179.9999, 180, 180.0001, 180.0002, 180.0003]);
  // The first point has nothing before it, and the fourth follows 58 seconds after the third.
  expect(track.map(([, , , goesOn]) => goesOn)).toEqual([false, true, true, false, true]);
  // 0.0001° of longitude at 17° south is about 10.6 m, and in one second that is about 21 knots.
  expect(new Set(track.map(([, , knots]) => Math.round(knots)))).toEqual(new Set([21]));
});

test('a drive from one lake to the next doesn’t count as speed', () => {
  const slow = session([3, 3, 3, 3]).filter((_, second) => second % 20 === 0);
  // The second lake is half a degree, some 55 km, further north and an hour later. Counted as
  // sailing, the drive would give over 30 knots and far more than 1000 m.
  const later = slow.map((point) => ({ ...point, lat: point.lat + 0.5, time: point.time + 3_600_000 }));
  const { vmax, distanceM } = analyseSession([...slow, ...later])!;
  expect(vmax).toBeCloseTo(analyseSession(slow)!.vmax, 1);
  expect(distanceM).toBeLessThan(1000);
});

describe('the figures of a session', () => {
  test.each([
    ['positions', { doppler: false }],
    ['device speeds', { doppler: true }],
  ])('from %s: the fastest run gives the short figures, gybes and wind are found', (_, kind) => {
    const stats = analyseSession(session([20, 24, 22, 24, 20, 22, 21, 23], kind), 270);
    // A run at 24 knots covers about 740 m in its 60 seconds, so 500 m fit into it. The five
    // fastest runs are 24, 24, 23, 22 and 22, whose mean is 23.
    expectSpeeds(stats, { vmax: 24, v10s: 24, v100m: 24, v500m: 24, top5x10s: 23 });
    expect(stats).toMatchObject({ useDoppler: kind.doppler, windSource: 'track + forecast' });
    expect(stats?.windDir).toBeCloseTo(270, 0);
    // Eight runs have seven turns between them. The one after the last run leads into no further
    // run.
    expect(stats?.jibes).toBe(7);
    expect(stats?.tacks).toBe(0);
    // The turn alone is about 50 m long, so an alpha of at least 250 m has to include parts of the
    // faster runs.
    expect(stats?.a500).toBeGreaterThan(12);
  });

  test.each([false, true])('match the speeds that were sailed (device speeds: %s)', (useDoppler) => {
    const surf = generateActivity('windsurf', 3);
    const path = surf.samples.map(({ distanceM }) => distanceM);
    // An independent search to compare with. `to` never moves back, which works because the path
    // only grows. Differences of indices serve as seconds, so the samples have to be one second
    // apart.
    const fastest = (isLongEnough: (from: number, to: number) => boolean) => {
      let best = 0;
      let to = 0;
      for (let from = 0; from < path.length; from++) {
        while (to < path.length && !isLongEnough(from, to)) to++;
        if (to < path.length) best = Math.max(best, (path[to]! - path[from]!) / (to - from));
      }
      return best * KNOTS;
    };
    const over = (metres: number) => fastest((from, to) => path[to]! - path[from]! >= metres);
    expectSpeeds(
      analyseSession(fitToPoints(toFit(surf)), null, true, useDoppler),
      {
        vmax: Math.max(...surf.samples.map(({ speedMs }) => speedMs)) * KNOTS,
        v10s: fastest((from, to) => to - from >= 10),
        v100m: over(100),
        v500m: over(500),
        v1852m: over(1852),
        v10000m: over(10_000),
      },
      0.03,
    );
  });

  test('a single jump of the position doesn’t count as a best speed', () => {
    const calm = session([20, 20, 20, 20]);
    // 0.0006° of latitude is about 67 m, which in one second would be some 130 knots.
    const leaping = calm.map((point, i) => (i === 100 ? { ...point, lat: point.lat + 0.0006 } : point));
    expectSpeeds(analyseSession(leaping, 270), { vmax: 20, v10s: 20, v100m: 20 });
  });

  test('a longer distance is never faster than a shorter one', () => {
    const stats = analyseSession(session([28, 15, 30, 18, 26], { doppler: true, runS: 90 }), 270)!;
    const chain = [stats.v100m, stats.v500m, stats.v1000m, stats.v1852m, stats.v5000m, stats.v10000m];
    chain.slice(1).forEach((speed, i) => {
      // The 0.01 is the same allowance by which a speed may exceed its ceiling in the analysis.
      expect(speed).toBeLessThanOrEqual(chain[i]! + 0.01);
    });
  });

  test('the input isn’t changed, and too little of it gives no result', () => {
    const points = session([20, 20]);
    // A deep copy, because a copied array would share its points with the original and hide a
    // change to them.
    const before = structuredClone(points);
    analyseSession(points);
    expect(points).toEqual(before);
    expect(analyseSession(points.slice(0, 1))).toBeNull();
  });

  test('the analysis takes time in proportion to the session, even if most of it is standing still', () => {
    const took = (points: SpeedPoint[]) => cpuMs(() => analyseSession(points, 270, false));
    const still = (seconds: number) =>
      Array.from({ length: seconds }, (_, s): SpeedPoint => {
        // The boat drifts by about 10 cm, so the distances are tiny but not zero.
        const drift = Math.sin(s * 1.7) * 1e-6;
        return {
          lat: 43 + drift,
          lon: 3 - drift,
          time: START - (seconds - s) * 1000,
          dopplerSpeed: null,
          sat: null,
          hdop: null,
        };
      });
    const sailed = session([20, 22, 21, 23]);
    // A first run whose time is ignored, so that compiling the code isn't counted in the short
    // one.
    took(sailed);
    const short = took([...still(5000), ...sailed]);
    const long = took([...still(20_000), ...sailed]);
    // The long session has about four times the points. Linear time grows fourfold and quadratic
    // time about fifteenfold, so a factor of 10 tells them apart. The minimum of 20 ms keeps a
    // very short measurement from setting too strict a limit.
    expect(long).toBeLessThan(Math.max(short, 20) * 10);
  });
});

test.each([
  ['a degree along the equator', [0, 0], [0, 1], 111_319.4908, 3],
  ['a degree along a meridian', [45, 3], [46, 3], 111_141.5, 0],
  ['a short leg', [43.5, 3.1], [43.5009, 3.1009], 123.6795, 3],
] as const)('%s is measured on the ellipsoid', (_, from, to, metres, digits) => {
  const place = ([lat, lon]: readonly [number, number]) => ({ lat, lon });
  expect(distGeo(place(from), place(to))).toBeCloseTo(metres, digits);
});

test('at five fixes a second, each is checked over a whole second', () => {
  const points = session([20], { hz: 5 });
  // The jump is about 3.3 m. Over a fifth of a second it adds some 32 knots, but over a whole
  // second only about 6.5, so hardly any points may be lost.
  const jump = points.map((point, i) => (i === 150 ? { ...point, lat: point.lat + 0.00003 } : point));
  const cleaned = nettoyerPoints(jump);
  expect(cleaned.keptCount).toBeGreaterThan(points.length * 0.95);
});

describe('SML logs', () => {
  const sample = (fields: Record<string, string | number>) =>
    `<Sample>${Object.entries(fields)
      .map(([name, value]) => `<${name}>${value}</${name}>`)
      .join('')}</Sample>`;
  const log = (samples: string[]) =>
    `<sml><Header><DateTime>2024-05-01T12:00:00Z</DateTime></Header>${samples.join('')}</sml>`;

  test('positions get the nearest measured speed and a time from either clock, and duplicates are dropped', () => {
    const points = readSmlPoints(
      log([
        sample({ SampleType: 'periodic', Time: 0.4, Speed: 7 }),
        sample({ SampleType: 'gps-base', Time: 1, Latitude: 0.75, Longitude: 0.05, GPSSpeed: 3 }),
        sample({
          SampleType: 'gps-small',
          UTC: '2024-05-01T12:00:05.250Z',
          Latitude: 0.75,
          Longitude: 0.0501,
        }),
        sample({ SampleType: 'gps-small', Time: 5.25, Latitude: 0.75, Longitude: 0.0502 }),
      ]),
    );
    // The first position takes the speed 7 measured 0.6 seconds earlier, not its own GPSSpeed. The
    // second is almost five seconds from that measurement and gets none. The third has the same
    // time as the second and is dropped.
    expect(points.map(({ time, dopplerSpeed }) => [time - START, dopplerSpeed])).toEqual([
      [1000, 7],
      [5250, null],
    ]);
    // The log gives angles in radians, and the points hold degrees.
    expect(points[0]!.lat).toBeCloseTo((0.75 * 180) / Math.PI, 9);
  });

  test.each([
    ['a text that isn’t a log', '<gpx/>', 'not an SML'],
    [
      'a log with one position',
      log([sample({ Time: 1, Latitude: 0.7, Longitude: 0 })]),
      'not enough GPS points',
    ],
  ])('%s is refused', (_, xml, message) => expect(() => readSmlPoints(xml)).toThrow(message));

  // An offset is subtracted to reach UTC, so 9:05 at +02:00 is 7:05 and at -01:30 is 10:35.
  // Without an offset the time counts as local. Unreadable text gives NaN, which `toEqual` treats
  // as equal to NaN.
  test.each([
    ['2024-05-01 9:05:07,5 +02:00', Date.UTC(2024, 4, 1, 7, 5, 7, 500)],
    ['2024-05-01T09:05:07-0130', Date.UTC(2024, 4, 1, 10, 35, 7)],
    ['2024-05-01T09:05:07', new Date(2024, 4, 1, 9, 5, 7).getTime()],
    ['yesterday', Number.NaN],
  ])('the date "%s"', (text, expected) => expect(lireDate(text)).toEqual(expected));
});
