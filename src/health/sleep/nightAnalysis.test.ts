/*
 * Checks the path from light samples to heartbeats, and from heartbeats to the figures of a night.
 * Some tests build pulses or beats by hand, so the expected numbers can be worked out exactly.
 * Others use a simulated night and accept a range. Fixed seeds and a start time of 0 keep the
 * simulated input the same.
 */
import { describe, expect, test } from 'vitest';
import type { PackedSamples } from '../../phone/modules/polarSleep.ts';
import { makeNight } from '../../virtual/body/makeNight.ts';
import { analyseNight, processRecording, sleepsIn } from './nightAnalysis.ts';
import { type PpgBeats, ppgToRr } from './ppgBeats.ts';

const HZ = 55;

/** Beats with this many samples between them, seen by a dim and a bright light. */
const pulses = (everySamples: number, count: number) =>
  Array.from({ length: everySamples * count }, (_, i) => {
    // A bell-shaped bump that peaks at sample 12 of each beat. The second channel gets it 100
    // times as strong.
    const pulse = Math.exp(-((((i % everySamples) - 12) / 5) ** 2));
    return [400 + pulse, 4000 + 100 * pulse];
  });

describe('beats in the light from the skin', () => {
  test('come from the channel that shows them best, for both sample formats', () => {
    const rows = pulses(44, 30);
    const packed = { values: new Float64Array(rows.flat()), width: 2 };
    const beats = ppgToRr(rows, HZ);
    // Thirty beats have 29 intervals between them, and 44 samples at 55 Hz last 800 ms.
    expect(beats.rrMs).toHaveLength(29);
    expect(beats.rrMs.every((rr) => Math.abs(rr - 800) < 4)).toBe(true);
    expect(ppgToRr(packed, HZ)).toEqual(beats);
  });

  test('that end during a movement are left out, and the next interval starts there', () => {
    const still = [0, 0, 1000];
    const shaking = (i: number) => [0, 0, i % 2 ? 1100 : 900];
    // Thirty seconds at 52 samples a second, with shaking only during second 5.
    const acc = Array.from({ length: 52 * 30 }, (_, i) => (Math.floor(i / 52) === 5 ? shaking(i) : still));
    const beats = ppgToRr(pulses(HZ, 30), HZ, acc);
    // Of 29 intervals, the one that ends in second 5 is dropped. The next one is still about 1000
    // ms, not 2000, because it starts at the dropped beat.
    expect(beats.droppedMotion).toBe(1);
    expect(beats.rrMs).toHaveLength(28);
    expect(beats.rrMs.every((rr) => Math.abs(rr - 1000) < 4)).toBe(true);
    expect(beats.beatTimesS.map(Math.floor)).not.toContain(5);
  });
});

test('the variation of a steady heart is measured, although it is smaller than a sample', () => {
  // A sample lasts about 18 ms at 55 Hz, twice the variation asked for here.
  const night = makeNight({ seed: 'steady', startMs: 0, minutes: 15, heartRate: 50, variationMs: 9 });
  const { overnightRmssdMs } = processRecording(night).overnight;
  expect(overnightRmssdMs).toBeGreaterThan(8);
  expect(overnightRmssdMs).toBeLessThan(13);
});

test('a lamp that is on for a while isn’t mistaken for the pulse', () => {
  const night = makeNight({ seed: 'lamp', startMs: 0, minutes: 20, heartRate: 50, variationMs: 45 });
  // `values` is the night's own array, so the loop below changes what `processRecording` reads.
  const { values, width } = night.ppg as PackedSamples;
  // The last channel is the light of the room.
  for (let i = 5 * 60 * HZ; i < 10 * 60 * HZ; i++) values[i * width + width - 1]! += 500_000;
  expect(processRecording(night).overnight.restingHrBpm).toBeLessThan(54);
});

test('a band that is read late gives the nights, not the day between them', () => {
  const beats: PpgBeats = { rrMs: [], beatTimesS: [], droppedMotion: 0 };
  // Appends a stretch of steady beats after the last one. At 50 bpm they are 1.2 seconds apart,
  // with intervals of 1200 ms.
  const live = (hours: number, rate: number) => {
    const end = (beats.beatTimesS.at(-1) ?? 0) + hours * 3600;
    for (let at = end - hours * 3600; at < end; at += 60 / rate) {
      beats.rrMs.push(60_000 / rate);
      beats.beatTimesS.push(at);
    }
  };
  live(1, 65);
  live(3, 52);
  // Out of bed for a moment.
  live(0.5, 80);
  live(4, 48);
  live(1, 75);
  // At a desk, and calm for a while every hour.
  for (let hour = 0; hour < 12; hour++) {
    live(0.75, 64);
    live(0.25, 57);
  }
  // On the sofa.
  live(1.5, 56);
  live(2, 70);
  live(8, 50);
  // Rounds to half hours: 30,500 seconds are 16.9 half hours, which becomes 17, or 8.5 hours.
  const hours = sleepsIn(beats).map((sleep) => sleep.map((seconds) => Math.round(seconds / 1800) / 2));
  // The half hour out of bed doesn't split the first night. The calm time around the sofa lasts
  // about two hours, less than half of the longest sleep, so it is left out.
  expect(hours).toEqual([
    [1, 8.5],
    [25, 33],
  ]);
});

test('a simulated night gives back its heart rate and variation', () => {
  const night = makeNight({ seed: 'test', startMs: 0, minutes: 20, heartRate: 50, variationMs: 45 });
  const { ok, startTime, overnight, beatsDroppedMotion } = processRecording(night);
  // Twenty minutes fill four windows of five minutes.
  expect([ok, startTime, overnight.nWindows]).toEqual([true, '1970-01-01T00:00:00.000Z', 4]);
  expect(overnight.restingHrBpm).toBeGreaterThan(49);
  expect(overnight.restingHrBpm).toBeLessThan(54);
  expect(overnight.overnightRmssdMs).toBeGreaterThan(35);
  expect(overnight.overnightRmssdMs).toBeLessThan(55);
  expect(beatsDroppedMotion).toBeGreaterThan(0);
});

test.each([
  ['nothing', [], 0, 'The recording contains no pulse.'],
  ['20 beats', pulses(55, 20), 19, 'The band detected too few heartbeats. Wear it snugly on your arm.'],
  ['21 beats', pulses(55, 21), 20, undefined],
])('analyses a recording with %s', (_, ppg, beatsUsed, error) => {
  // A rate of 0 falls back to the default of 55 Hz, so these pulses are one second apart. The
  // limit is 20 intervals, which takes 21 beats.
  const result = processRecording({ ppg, ppg_hz: 0 });
  expect(result).toMatchObject({ ok: !error, beatsUsed });
  expect(result.error).toBe(error);
});

describe('the windows of a night', () => {
  /** One window for each heart rate, with this number of beats. */
  const night = (rates: readonly number[], beats = 20) => {
    // The times only place beats in a window, one second apart from its start. The heart rate
    // comes from the intervals alone.
    const times = rates.flatMap((_, window) => Array.from({ length: beats }, (_, i) => window * 300 + i));
    const intervals = rates.flatMap((rate) => Array.from({ length: beats }, () => 60_000 / rate));
    return analyseNight(intervals, times);
  };

  // Sorted, the five rates are 40, 48, 50, 50, 60. A tenth of the way along is place 0.4, so the
  // result is 40 + 0.4 × 8 = 43.2. With eleven rates it is place 1 exactly, which holds 50.
  test.each([
    ['one', [50], 50, 50],
    ['five', [60, 50, 40, 48, 50], 43.2, 40],
    ['eleven', [50, 60, 60, 60, 60, 60, 60, 40, 60, 60, 60], 50, 40],
  ])('resting and lowest heart rate of %s', (_, rates, restingHrBpm, minHrBpm) => {
    expect(night(rates).overnight).toMatchObject({ nWindows: rates.length, restingHrBpm, minHrBpm });
  });

  test('with too few beats don’t count, and without variation there is no logarithm', () => {
    expect(night([50, 60]).overnight).toMatchObject({ overnightRmssdMs: 0, overnightLnRmssdX20: null });
    const sparse = night([50, 60], 19);
    expect(sparse.windows).toEqual([]);
    // The span doesn't depend on the windows: the last beat is at 300 + 18 = 318 seconds, or 5.3
    // minutes. The mean rate also comes from all beats, so it survives.
    expect(sparse.overnight).toMatchObject({ restingHrBpm: null, minHrBpm: null, recordingSpanMin: 5.3 });
    expect(sparse.overnight.meanHrBpm).toBeGreaterThan(50);
  });
});
