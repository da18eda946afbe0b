/*
 * Checks the figures, zones, track colours, chart lines, comparisons and workout texts against
 * fixed expected values. Many cases run on the real view settings in cfg, so a changed limit or
 * window there can break them without a change to the functions. Activities are built from EMPTY
 * with just the fields that a case needs, through activity, zoneGroup and a few helpers inside the
 * groups. The expected texts are the English ones.
 */
import { describe, expect, test, vi } from 'vitest';
import { fmtClock } from '../../base/figures.ts';
import { zoneSummaries } from '../panel/panelChoices.ts';
import type { ActivityStreams, StreamTable } from '../streams/activityStreams.ts';
import { streamsFromFit } from '../streams/fitStreams.ts';
import type { ZoneGroup } from '../streams/streamsSource.ts';
import { channelScale, defaultChannelsOn, longestRun, sectionSummary } from './channels.ts';
import { bandShares, colourBands } from './colourBands.ts';
import { compareUsual, swimBenchmark } from './comparison.ts';
import { workoutBlocks, workoutLines } from './guidedWorkouts.ts';
import { type ActivityFacts, metricRaw, overview, refineSport, sportKey } from './metrics.ts';
import type { MetricKey } from './metricTable.ts';
import { type FigureFormat, formatValue } from './numberTexts.ts';
import { ActivityViewConfig as cfg } from './viewConfig.ts';
import type { ChannelId } from './viewTypes.ts';
import { zoneBoundsText, zonesFor, zoneTimes } from './zones.ts';

/**
 * Comes from the real parser, so it has every field of ActivityStreams; the cases spread it and
 * replace what they need.
 */
const EMPTY = streamsFromFit(Uint8Array.of(14, 32, 0, 0, 0, 0, 0, 0, 0x2e, 0x46, 0x49, 0x54, 0, 0));

const activity = (streams: StreamTable, more: Partial<ActivityStreams> = {}): ActivityStreams => ({
  ...EMPTY,
  ...more,
  streams,
});

const zoneGroup = (types: string[], more: Partial<ZoneGroup>): ZoneGroup =>
  ({ types, ftp: null, power_zones: null, hr_zones: null, ...more }) as ZoneGroup;

// At 3 m/s, 1000 m take 333 s, hence 5:33; at 1.25 m/s, 100 m take 80 s, hence 1:20. 0.2 m/s would
// be 83 minutes per km, which has no pace text, and the null value shows as a word in the joined
// string. A temperature range whose ends round to the same number becomes one number.
test.each<[FigureFormat, number | [number, number], string]>([
  ['distance', 999, '999 m'],
  ['distance', 1005, '1.00 km'],
  ['distance', 0, '0.00 km'],
  ['distance', 1_234_567, '1,234.6 km'],
  ['duration', 3909, '1:05:09'],
  ['pace_km', 3, '5:33 /km'],
  ['pace_km', 0.2, 'null /km'],
  ['pace_100m', 1.25, '1:20 /100 m'],
  ['hours_min', 7200, '2h'],
  ['hours_min', 2700, '45\u00a0min'],
  ['elev_down', 1200, '\u22121,200 m'],
  ['temp_range', [26.4, 27.6], '26–28 °C'],
  ['temp_range', [27.2, 27.4], '27 °C'],
])('%s of %s is %s', (fmt, raw, text) => {
  const { value, unit } = formatValue(fmt, raw)!;
  expect(`${value} ${unit}`.trim()).toBe(text);
});

test('each figure is on the page of some sport', () => {
  const shown = JSON.stringify(cfg.sports);
  expect(Object.keys(cfg.metrics).filter((key) => !shown.includes(`"${key}"`))).toEqual([]);
});

describe('summary', () => {
  const raw = (key: MetricKey, facts: ActivityFacts, summary: Partial<ActivityStreams['summary']> = {}) =>
    metricRaw(cfg, key, 'ride', facts, { ...EMPTY, summary: { ...EMPTY.summary, ...summary } }, [
      zoneGroup(['Ride'], { ftp: 250 }),
    ]);
  // 255 stands for a missing heart rate, so the list's 142 is used, but power and climb can really
  // be 255. A pause of 60 s is left out, one of 100 s is shown. One hour at 200 W with an FTP of
  // 250 is an intensity of 0.8, and 0.8 squared times 100 gives the load of 64.
  test.each<[string, MetricKey, ActivityFacts, Partial<ActivityStreams['summary']>, number | null]>([
    ['a heart rate of 255 means “not recorded”', 'avg_hr', { avg_hr: 142 }, { avg_hr: 255 }, 142],
    ['a power of 255 W is a real value', 'avg_power', {}, { avg_pw: 255 }, 255],
    ['a climb of 255 m is a real value', 'elevation_gain', { ascent_m: 0 }, { ascent_m: 255 }, 255],
    ['the same distance as in the list', 'distance', { dist_m: 10_000 }, { dist_m: 10_020 }, 10_000],
    ['a pause of up to a minute isn’t shown', 'elapsed_time', {}, { elapsed_s: 3660, timer_s: 3600 }, null],
    ['a longer pause is shown', 'elapsed_time', {}, { elapsed_s: 3700, timer_s: 3600 }, 3700],
    ['training load', 'tss', { duration_s: 3600 }, { np_w: 200 }, 64],
  ])('%s', (_, key, facts, summary, expected) => expect(raw(key, facts, summary)).toBe(expected));

  test('advanced power figures are in the second row, and nowhere while they are off', () => {
    const streams = { ...EMPTY, summary: { ...EMPTY.summary, avg_pw: 180, np_w: 200, timer_s: 3600 } };
    const keys = (advanced: boolean) => {
      const lists = overview(cfg, 'ride', { avg_hr: 140 }, streams, { advanced });
      return [lists.secondary, lists.more].map((tiles) => tiles.map((tile) => tile.key));
    };
    expect(keys(false)).toEqual([['avg_power', 'avg_hr'], []]);
    expect(keys(true)).toEqual([['avg_power', 'np', 'avg_hr'], ['work']]);
  });

  test.each(['run', 'gym'] as const)('the duration of a %s is the same as in the list', (sport) => {
    const facts = { duration_s: 3600, moving_s: 3500, elapsed_s: 5400 };
    const tiles = Object.values(overview(cfg, sport, facts, null)).flat();
    expect(tiles.find(({ label }) => label === 'Duration')?.value).toBe('1:00:00');
  });

  test('a trail run has its climb among the first figures, and sailing has its speed in knots', () => {
    // There is no average speed here, so it has to come from 10 km in an hour: 6:00 per km, or 5.4
    // knots.
    const facts = { dist_m: 10_000, duration_s: 3600, ascent_m: 400, avg_hr: 150 };
    const texts = (sport: 'run' | 'sail', sport_id: number) => {
      const { headline, secondary } = overview(cfg, sport, { ...facts, sport_id }, null);
      return [...headline, ...secondary].map(({ value, unit }) => `${value} ${unit}`.trim()).join(', ');
    };
    expect(texts('run', 3)).toBe('10.00 km, 1:00:00, 6:00 /km, 150 bpm');
    expect(texts('run', 82)).toBe('10.00 km, 1:00:00, +400 m, 6:00 /km, 150 bpm');
    expect(texts('sail', 86)).toBe('10.00 km, 1:00:00, 5.4 kts, 150 bpm');
  });

  test('a sport without a view of its own gets it from the file', () => {
    expect(sportKey(cfg, 14)).toBe('other');
    const swim = { ...EMPTY, sport: { sport: 5, sub_sport: 17 } };
    expect([refineSport('other', swim), refineSport('gym', swim)]).toEqual(['pool_swim', 'gym']);
  });
});

describe('zones', () => {
  const groups = [
    zoneGroup(['Run'], { hr_zones: [130, 150, 165, 180, 195] }),
    zoneGroup(['Ride'], { ftp: 200, power_zones: [55, 75, 999] }),
  ];
  test('bounds', () => {
    const run = zonesFor(groups, 'run');
    // Each bound belongs to the zone below it. The fifth number, 195, isn't shown because the last
    // zone is open.
    expect(zoneBoundsText(run.hr!, 'bpm')).toBe(
      'Z1 ≤130 · Z2 131–150 · Z3 151–165 · Z4 166–180 · Z5 181+ bpm',
    );
    // The run group has no power zones, so they come from the ride group: 55% of 200 W is 110 W,
    // 75% is 150 W. Heart rate zones aren't borrowed in this way for the swim.
    expect(run.power?.bounds).toEqual([110, 150, 1998]);
    expect(zonesFor(groups, 'pool_swim').hr).toBeNull();
  });

  test('a long step between two points belongs to no zone', () => {
    const streams = activity({ t: [0, 1, 2, 27, 28], hr: [140, 141, null, 150, 150] });
    // The counts add up to 3 s: the 25 s between 2 and 27 are in neither. 140 lies on the bound
    // and counts for the lower zone.
    expect(zoneTimes(streams, 'hr', [140])).toEqual([1, 2]);
  });
});

describe('colours of the track', () => {
  test('slopes: a limit belongs to the flatter side', () => {
    // Points 50 m apart on an even slope, so each window gives the same result and one band gets
    // 100%.
    const climb = (slope: number) => {
      const dist = Array.from({ length: 40 }, (_, i) => i * 0.05);
      const alt = dist.map((km) => 1000 + km * 1000 * slope);
      const bands = colourBands(cfg, 'slope', activity({ t: dist, dist, alt }), {})!;
      return bandShares(bands).map(({ name, pct }) => `${name} ${pct}`);
    };
    expect([-0.031, -0.02, 0.029, 0.14, 0.3].map(climb)).toEqual([
      ['Downhill 100'],
      ['Flat, under 3% 100'],
      ['Flat, under 3% 100'],
      ['8–15% 100'],
      ['Over 25% 100'],
    ]);
  });

  test('the shares of the zones follow the time in them, not the number of points', () => {
    // Pairs of a heart rate and its seconds, 300 s in all. Counting the three points would give
    // each zone a third; by time it is 297, 1 and 2 s.
    const hist: ActivityStreams['hist'] = {
      hr: [
        [120, 297],
        [150, 1],
        [160, 2],
      ],
    };
    const streams = activity({ t: [0, 100, 200], hr: [120, 150, 160] }, { hist });
    const zones = { hr: { bounds: [130, 155], names: ['Easy', 'Brisk', 'Hard'] }, power: null };
    const [summary] = zoneSummaries('run', streams, zones);
    expect(summary?.zones.map(({ text }) => text)).toEqual([
      'Z1 4:57 · 99%',
      'Z2 0:01 · <1%',
      'Z3 0:02 · <1%',
    ]);
    const shares = bandShares(colourBands(cfg, 'hrz', streams, zones)!);
    expect(shares.map(({ name, pct }) => `${name} ${pct}`)).toEqual([
      'Z1 Easy 99',
      'Z2 Brisk <1',
      'Z3 Hard <1',
    ]);
  });

  test('fifths leave out standstills and need five moving points', () => {
    const paces = (v: number[]) => colourBands(cfg, 'pace', activity({ t: v, v }), {});
    // 0.5 m/s is still a standstill, which leaves four moving points.
    expect(paces([1, 2, 3, 4, 0.5])).toBeNull();
    expect(paces([1, 2, 3, 4, 5, 6, 0.4])?.bands).toEqual([0, 0, 1, 2, 3, 4, null]);
  });
});

describe('chart lines', () => {
  // The heart rates span 60 and get a margin of 8%, or 4.8, on each side. The altitudes span only
  // 20 m; their limits match a span of 60 m around the middle with the same margin. Cadences of 0
  // and 12 don't stretch the scale. The pace ticks stand at 2.78 and 2.38 m/s, between the limits.
  test.each<[ChannelId, (number | null)[], number[], string]>([
    ['alt', [100, 120], [75.2, 144.8], '100 125'],
    ['hr', [120, null, 180], [115.2, 184.8], '125 150 175'],
    ['cad', [0, 12, 80, 90], [79.2, 90.8], '80 85 90'],
    ['pace', [0, 2.5, 3, 3.5], [2.25, 3.15], '6:00 7:00'],
  ])('%s', (id, values, [lo, hi], ticks) => {
    const scale = channelScale(cfg.channels[id], values)!;
    expect(scale.lo).toBeCloseTo(lo!);
    expect(scale.hi).toBeCloseTo(hi!);
    expect(scale.ticks.map(([, label]) => label).join(' ')).toBe(ticks);
  });

  test('a run without pace and heart rate starts with the lines that it has', () => {
    const streams = activity({ t: [0, 1], cad: [80, 82], alt: [5, 5] });
    expect(defaultChannelsOn(cfg, cfg.sports.run, streams)).toEqual({
      pace: false,
      hr: false,
      cad: true,
      alt: false,
    });
  });

  test('a section summed up in one line', () => {
    const { pace, hr, speed } = cfg.channels;
    const stretch = (km: number) =>
      sectionSummary(
        activity({ t: [0, 200, 450], dist: [1, 1.5, 1 + km], hr: [146, 150, 148], alt: [5, 14, 9] }),
        [pace!, hr!],
        0,
        2,
      );
    // 450 s over 1.25 km is 360 s per km. The climb counts the rise from 5 to 14 m and not the
    // fall after it.
    expect(stretch(1.25)).toBe('1.25 km · 7:30 · pace 6:00 /km · heart rate 148 bpm · climb +9 m');
    expect(stretch(0.05)).toBe('0.05 km · 7:30 · heart rate 148 bpm · climb +9 m');
    // The altitude flips by 1 m each second. Adding up each rise would give 300 m of climb that
    // isn't there.
    const wavering = {
      t: Array.from({ length: 600 }, (_, at) => at),
      alt: Array.from({ length: 600 }, (_, at) => at % 2),
    };
    expect(sectionSummary(activity(wavering), [], 0, 599)).toBe('9:59 · climb +0 m');
    // A gap that the device doesn't call a pause isn't one.
    const withGap = activity({ t: [0, 5, 10, 70, 75], dist: [0, 0.02, 0.04, 0.04, 0.06] });
    // 75 s over 0.06 km is 1250 s per km, with the 60 s gap counted.
    expect(sectionSummary(withGap, [pace!], 0, 4)).toBe('0.06 km · 1:15 · pace 20:50 /km');
    const recordedPauses = activity(
      { t: [0, 5, 10, 18, 30], dist: [0, 0.01, 0.02, 0.02, 0.14], v: [2, 2, 2, 0, 10] },
      {
        pauses: [
          [11, 17],
          [25, 40],
        ],
      },
    );
    // The pauses take 6 s and, cut off at the end of the section, 5 s, so 19 of the 30 s are left.
    // 140 m in 19 s is 26.5 km/h; the mean of v would give 11.5.
    expect(sectionSummary(recordedPauses, [speed!], 0, 4)).toBe('0.14 km · 0:19 · speed 26.5 km/h');
  });

  // Both ends are included. Two false flags are bridged with a gap of 2 but not of 1, and a single
  // true flag is no run.
  test.each([
    ['1100111', 2, [0, 6]],
    ['1100111', 1, [4, 6]],
    ['0100', 2, null],
  ])('longest run of %s with gaps of %i', (flags, gap, run) => {
    // Through Number, because Boolean('0') is true.
    expect(longestRun([...flags].map(Number).map(Boolean), gap)).toEqual(run);
  });
});

describe('compared with earlier activities', () => {
  const ride = (start: string, km: number, more: ActivityFacts = {}): ActivityFacts => ({
    sport_id: 4,
    start,
    dist_m: km * 1000,
    duration_s: km * 120,
    avg_speed: 7.5,
    ...more,
  });
  // For 2026, count can be 7 at most if all rides are to lie before now, which is on 1 August.
  const rides = (year: number, count: number, km = 48) =>
    Array.from({ length: count }, (_, i) => ride(`${year}-0${i + 1}-01T10:00:00Z`, km, { ascent_m: 500 }));
  const now = ride('2026-08-01T10:00:00Z', 50, { avg_speed: 8 });
  // Rides of 48 km leave the 50 km one as the longest; those of 55 km rule out a record, so the
  // speed is compared: 8 m/s is 28.8 km/h and 7.5 is 27.0. At 7.86 the difference is 4.8%, too
  // little for a note.
  test.each<[string, ActivityFacts, ActivityFacts[], string | undefined]>([
    ['the longest of the year', now, rides(2026, 5), 'Your longest ride of 2026 so far (6 rides).'],
    [
      'the longest and highest',
      { ...now, ascent_m: 501 },
      rides(2026, 5),
      'Your longest ride and biggest climb of 2026 so far (6 rides).',
    ],
    [
      'faster than usual',
      now,
      rides(2026, 6, 55),
      'Faster than usual: 28.8 km/h, against 27.0 km/h on your 6 rides of 38–67 km in the last year.',
    ],
    ['too few to compare', now, rides(2026, 4, 55), undefined],
    ['as usual', { ...now, avg_speed: 7.86 }, rides(2026, 6, 55), undefined],
  ])('%s', (_, current, others, text) => {
    expect(compareUsual(cfg, 'ride', current, others)?.text).toBe(text);
  });

  test('a ride on New Year’s morning isn’t a record for the old year, although it is still that year in UTC', () => {
    // 22:00 UTC is 7:00 on 1 January 2027 in Tokyo. The speeds are equal, so no other note can
    // take the record's place.
    vi.stubEnv('TZ', 'Asia/Tokyo');
    expect(compareUsual(cfg, 'ride', ride('2026-12-31T22:00:00Z', 50), rides(2026, 5))).toBeNull();
  });

  test('swims without a rest', () => {
    expect(swimBenchmark(800, 750)).toEqual({
      tone: 'best',
      text: 'New longest non-stop swim: 800 m (before: 750 m).',
    });
    expect(swimBenchmark(700, 750).text).toBe('Longest non-stop swim: 700 m. Your best so far is 750 m.');
    expect(swimBenchmark(700, null).text).toBe('Longest non-stop swim: 700 m.');
  });
});

describe('workouts', () => {
  const doc = {
    steps: [
      { duration: 600, ramp: true, power: { start: 50, end: 75 } },
      {
        reps: 3,
        steps: [
          { duration: 60, power: { value: 120, units: '%ftp' } },
          { duration: 60, power: { value: 120, units: 'w' } },
        ],
      },
    ],
  };
  test('planned power', () => {
    const blocks = workoutBlocks(doc, 200);
    expect(blocks).toHaveLength(7);
    expect([blocks[0], blocks[1], blocks[6]]).toEqual([
      { t0: 0, t1: 600, lo: 100, hi: 150 },
      { t0: 600, t1: 660, lo: 240, hi: 240 },
      { t0: 900, t1: 960, lo: 120, hi: 120 },
    ]);
    expect(workoutBlocks(doc, null)).toHaveLength(3);
    const steady = (target: object) => workoutBlocks({ steps: [{ duration: 60, ...target }] }, 200)[0];
    expect(steady({ power: { start: 90, end: 100 } })).toMatchObject({ lo: 190, hi: 190 });
    // 2 is the number of a zone and not a power, so the watts have to come from _power.
    const zone = { power: { value: 2, units: 'power_zone' }, _power: { value: 130, start: 110, end: 150 } };
    expect(steady(zone)).toMatchObject({ lo: 130, hi: 130 });
  });

  test('steps of a guided workout', () => {
    const step = (ends_on: string, value: number | null, intensity = 'active') => ({
      workout: 1,
      start_s: 750,
      ends_on,
      value,
      intensity,
    });
    const workout_steps = [
      step('time', 600, 'warmup'),
      step('distance', 400),
      step('time', 30, 'rest'),
      step('lap', null),
    ];
    expect(workoutLines({ ...EMPTY, workout_steps }).map(({ text }) => text)).toEqual([
      `Guided workout at ${fmtClock(750)}: warm up 10:00, 400 m, rest 30 s, until Lap`,
    ]);
  });
});
