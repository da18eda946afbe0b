import { describe, expect, test } from 'vitest';
import { cpuMs } from '../../phone/test/cpuMs.ts';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toGpx } from '../../virtual/generator/encodeGpx.ts';
import { extractGpxMetadata, parseTrackPoints } from './activityGpx.ts';
import { computeElevationStats } from './elevationStats.ts';

const time = (text: string) => `<time>2026-05-01T${text}</time>`;
const point = (lat: number, inner = '', lon = 5) => `<trkpt lat="${lat}" lon="${lon}">${inner}</trkpt>`;
const gpx = (points: string, head = '') => `<gpx><trk>${head}<trkseg>${points}</trkseg></trk></gpx>`;
/** Only devices write this element. They give the sport as the track's name. */
const OWN = '<duration>360</duration>';
const kilometre = gpx(point(45, time('10:00:00Z')) + point(45.009, time('10:06:00Z')));

test("reads a watch's log", () => {
  const activity = generateActivity('trailRun', 2, { minutes: 45 });
  const text = toGpx(activity);
  const numberIn = (tag: string) => Number(new RegExp(`<${tag}>(.*?)<`).exec(text)?.[1]);
  expect(extractGpxMetadata(text)).toMatchObject({
    date: new Date(activity.startMs).toISOString(),
    durationS: Math.round(numberIn('duration')),
    distanceM: numberIn('distance'),
    activityType: 'Trail running',
    energyKcal: numberIn('energy'),
    avgHr: numberIn('avg_hr'),
    maxAltM: numberIn('max_altitude'),
    peakTe: numberIn('peak_training_effect'),
    paceSecPerKm: (numberIn('duration') / numberIn('distance')) * 1000,
  });
});

describe('points', () => {
  const places = (text: string) => parseTrackPoints(text).map(({ lat }) => lat);

  test.each([
    ['any namespace prefix', `<g:gpx><g:trkpt lat="1" lon="2"><g:ele>7</g:ele></g:trkpt></g:gpx>`, [1]],
    ['single quotes and line breaks', `<trkpt\n lon = '2'\n lat='1'\n><ele>7</ele></trkpt>`, [1]],
    ['comments', `<!-- <trkpt lat="9" lon="9"/> -->${point(1)}<!--x-->${point(2)}`, [1, 2]],
    ['several tracks', gpx(point(1)) + gpx(point(2)), [1, 2]],
    [
      'joined tracks with the newest first, and a planned one',
      gpx(point(3, time('12:00:00Z'))) + gpx(point(9)) + gpx(point(1, time('10:00:00Z')) + point(2)),
      [1, 2, 3],
    ],
    ['points without an end tag', '<trkpt lat="1" lon="2"/><trkpt lat="2" lon="2" />', [1, 2]],
    ['a truncated text', `${point(1)}${point(2)}<trkpt lat="3" lon="2"><ele>5`, [1, 2]],
    ['points without a position', `<trkpt lat="1"></trkpt><trkpt lat="" lon="2"></trkpt>${point(3)}`, [3]],
    ['no points', '<gpx><wpt lat="1" lon="2"/></gpx>', []],
  ])('%s', (_, text, latitudes) => expect(places(text)).toEqual(latitudes));

  test('a point is left out if its time stands still or goes back', () => {
    const points = parseTrackPoints(
      point(45, time('10:00:00Z')) +
        point(46, time('10:00:00Z')) +
        point(47, time('09:00:00.500Z')) +
        point(45.009, time('12:00:10+02:00')) +
        point(45.018),
    );
    expect(points.map(({ cumTime, cumDist }) => [cumTime, Math.round(cumDist)])).toEqual([
      [0, 0],
      [10, 1001],
      [10, 2002],
    ]);
    expect(points[2]).toMatchObject({ elevation: 0, noElevation: true, timestamp: 0 });
  });

  test('points that were added by hand may lack a time, even at either end', () => {
    const text = gpx(
      point(45) + point(45.001, time('10:00:00Z')) + point(45.002, time('10:05:00Z')) + point(45.003),
    );
    expect(parseTrackPoints(text).map(({ cumTime }) => cumTime)).toEqual([0, 0, 300, 300]);
    expect(extractGpxMetadata(text)).toMatchObject({ date: '2026-05-01T10:00:00.000Z', durationS: 300 });
  });

  test.each([0, 1, 3])('a time that is years off at point %d costs hardly more than that point', (wrong) => {
    for (const year of ['1990', '2056']) {
      const times = ['10:00:00Z', '10:01:00Z', '10:02:00Z', '10:03:00Z'].map(time);
      times[wrong] = times[wrong]!.replace('2026', year);
      const points = parseTrackPoints(gpx(times.map((text, at) => point(45 + at / 1000, text)).join('')));
      expect(points.length).toBeGreaterThan(1);
      expect(points.at(-1)!.cumTime).toBeLessThan(200);
    }
  });

  test.each([0, 1, 3])('a position a continent away at point %d costs only that point', (wrong) => {
    const places = [45, 45.001, 45.002, 45.003].map((latitude, at) => (at === wrong ? -latitude : latitude));
    const text = places.map((latitude, at) => point(latitude, time(`10:0${at}:00Z`))).join('');
    const points = parseTrackPoints(gpx(text));
    expect(points).toHaveLength(3);
    expect(points[0]).toMatchObject({ cumDist: 0, cumTime: 0 });
    expect(points.at(-1)!.cumDist).toBeLessThan(400);
  });

  test('elevations count only where the file has them', () => {
    const heights = ['<ele>1800</ele>', '', '<ele>1790.4</ele>', '<ele>1800</ele>'];
    const points = parseTrackPoints(gpx(heights.map((height) => point(45, height)).join('')));
    expect(computeElevationStats(points)).toEqual({
      dPlus: 10,
      dMinus: 10,
      everyRise: 10,
      altMin: 1790,
      altMax: 1800,
      totalDistance: 0,
    });
    expect(computeElevationStats([]).altMin).toBe(0);
  });

  test('wavering elevations and the gap between two stretches don’t count as ascent', () => {
    const hill = (from: number) =>
      Array.from({ length: 600 }, (_, s) => {
        const height = from + Math.min(s, 600 - s) / 3 + [0, 0.8, -0.6, 0.4, -1][s % 5]!;
        const at = new Date(Date.UTC(2026, 4, 1, 10) + (s + from * 10) * 1000).toISOString();
        return point(45 + s / 30_000, `<ele>${height.toFixed(1)}</ele><time>${at}</time>`);
      }).join('');
    const { dPlus, dMinus } = computeElevationStats(
      parseTrackPoints(gpx(`${hill(100)}</trkseg><trkseg>${hill(500)}`)),
    );
    for (const metres of [dPlus, dMinus]) expect(Math.abs(metres - 200)).toBeLessThan(20);
  });
});

describe('the summary', () => {
  test.each([
    [
      'no values from the device',
      '',
      { distanceM: 1001, durationS: 360, avgSpeedMh: 10_010, date: '2026-05-01T10:00:00.000Z' },
    ],
    [
      'values from the device',
      '<distance>12.5</distance><duration>3600.5</duration>',
      { distanceM: 12.5, durationS: 3601 },
    ],
    ['blanks around a number', '<duration> 9 </duration><duration>8</duration>', { durationS: 8 }],
    ['a first 0', '<duration>0</duration><duration>8</duration>', { durationS: 360 }],
    [
      'a speed that fits neither time nor distance',
      '<distance>1000</distance><duration>400</duration><moving_time>300</moving_time><avg_speed>9000</avg_speed>',
      { avgSpeedMh: 12_000, paceSecPerKm: 300 },
    ],
    ['ascent', '<ascent>0</ascent>', { dPlus: 0 }],
    ['a sport number', '<name>Activité</name><sport_type>3</sport_type>', { activityType: 'Running' }],
    ['an unknown sport', '<name>Activité</name><sport_type> 3</sport_type>', { activityType: '' }],
    ['escaped characters in a name', `<name>A &amp;lt; B</name>${OWN}`, { activityType: 'A &lt; B' }],
    ['a name in CDATA', `<name><![CDATA[A & B]]></name>${OWN}`, { activityType: 'A & B' }],
    ['a title', '<name>Marathon n°1 🥳</name><type>9</type>', { activityType: 'Running' }],
    ['a title alone', '<name>Marathon n°1 🥳</name>', { activityType: '' }],
    [
      'the title of an export',
      `<name>20260501T100000</name><type>Cycling</type>${OWN}`,
      { activityType: 'Cycling' },
    ],
    [
      'a sport mode',
      '<name>Tempo</name><type>Cycling</type><sport_type>3</sport_type>',
      { activityType: 'Tempo' },
    ],
    ['a sport as the name', '<name>Hiking</name><type>running</type>', { activityType: 'Hiking' }],
  ])('%s', (_, head, expected) => {
    expect(extractGpxMetadata(kilometre.replace('<trk>', `<trk>${head}`))).toMatchObject(expected);
  });

  test.each([
    ['segments', '</trkseg><trkseg>'],
    ['tracks', '</trkseg></trk><trk><trkseg>'],
  ])('the drive between two hikes in %s adds no distance, ascent or time', (_, between) => {
    const hike = (latitude: number, hour: number, height: number) =>
      [0, 1, 2, 3]
        .map((at) =>
          point(latitude + at * 0.009, `<ele>${height}</ele>${time(`${hour}:${10 * (at + 1)}:00Z`)}`),
        )
        .join('');
    const text = gpx(hike(45, 10, 300) + between + hike(45.5, 14, 900));
    expect(extractGpxMetadata(text)).toMatchObject({
      distanceM: 6005,
      dPlus: 0,
      durationS: 3600,
      endMs: Date.UTC(2026, 4, 1, 14, 40),
      avgSpeedMh: 6005,
    });
  });

  test('the duration leaves out the device’s pauses, but the end stays the true one', () => {
    const summary = '<duration>1800</duration><moving_time>1200</moving_time>';
    expect(extractGpxMetadata(kilometre.replace('<trk>', `<trk>${summary}`))).toMatchObject({
      durationS: 1200,
      endMs: Date.UTC(2026, 4, 1, 10, 30),
    });
  });

  test('without a track, everything is 0', () => {
    const { date, activityType, ...numbers } = extractGpxMetadata('<gpx></gpx>');
    expect([date, activityType, ...new Set(Object.values(numbers))]).toEqual(['', '', 0]);
  });

  test.each([
    ['before the first point: the start', '2026-05-01T09:59:00Z', '2026-05-01T09:59:00.000Z'],
    ['the evening before: when the route was made', '2026-04-30T20:00:00Z', '2026-05-01T10:00:00.000Z'],
    ['after the first point: when the file was begun', '2026-05-01T10:03:00Z', '2026-05-01T10:00:00.000Z'],
    ['after the last point: when the file was written', '2026-06-01T00:00:00Z', '2026-05-01T10:00:00.000Z'],
  ])('a time %s', (_, time, date) => {
    const text = kilometre.replace('<trk>', `<metadata><time>${time}</time></metadata><trk>`);
    expect(extractGpxMetadata(text).date).toBe(date);
  });

  test('a device may start hours before its first position', () => {
    const text = kilometre.replace(
      '<trk>',
      `<metadata><time>2026-05-01T06:00:00Z</time></metadata><trk>${OWN}`,
    );
    expect(extractGpxMetadata(text).date).toBe('2026-05-01T06:00:00.000Z');
  });

  test('elements with a prefix are read the same way', () => {
    const text = kilometre
      .replace(
        '<trk>',
        '<metadata><time>2026-05-01T09:59:00Z</time></metadata><trk><name>x</name><type>Ride</type>',
      )
      .replace(/<(\/?)/g, '<$1gpx:');
    expect(extractGpxMetadata(text)).toMatchObject({
      date: '2026-05-01T09:59:00.000Z',
      activityType: 'Cycling',
    });
  });

  test('heart rates come from the points if the summary has none', () => {
    const text = kilometre.replaceAll('</trkpt>', '<extensions><hr>150</hr></extensions></trkpt>');
    expect(extractGpxMetadata(text)).toMatchObject({ avgHr: 150, maxHr: 150 });
  });

  test.each([
    ['without points', `${'<trk><name>x</name></trk>'.repeat(20_000)}${'<trk>'.repeat(80_000)}`],
    ['whose tags never end', '<trk '.repeat(80_000)],
    ['with an endless name', `<trk><${'x'.repeat(400_000)}`],
  ])('tracks %s are still read quickly', (_, tracks) => {
    expect(cpuMs(() => extractGpxMetadata(`<gpx>${tracks}`))).toBeLessThan(800);
  });

  test('a start that isn’t a date is an error', () => {
    expect(() => extractGpxMetadata('<metadata><time>yesterday</time></metadata>')).toThrow('isn’t a date');
  });

  test('the distance in a single point isn’t taken for the whole track’s', () => {
    const text = gpx(
      point(45, time('10:00:00Z')) + point(45.009, `${time('10:06:00Z')}<distance>3</distance>`),
    );
    expect(extractGpxMetadata(text).distanceM).toBe(1001);
  });
});
