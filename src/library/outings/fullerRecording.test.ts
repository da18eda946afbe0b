import { expect, test } from 'vitest';
import { generateActivity } from '../../virtual/generator/activities.ts';
import { toPlainGpx } from '../../virtual/generator/encodeGpx.ts';
import { fullerFirst } from './fullerRecording.ts';
import { fullerTrack } from './sameTrack.ts';

/** "1.5h track file": what is known of it, where its files aren't at hand. */
const content = (text: string) => ({
  startMs: 0,
  endMs: Number.parseFloat(text) * 3_600_000,
  distanceM: 1000,
  hasTrack: text.includes('track'),
  hasDeviceFile: text.includes('file'),
});

test.each([
  ['2h track', '1h track', 'first'],
  ['2h', '1h track', 'second'],
  ['1h track file', '1.1h track', 'first'],
  ['1h track file', '4h track', 'second'],
  ['1h track file', '1.001h track file', 'neither'],
])('%s or %s: %s', (one, other, fuller) => {
  const [a, b] = [content(one), content(other)];
  const signs = { first: -1, second: 1, neither: 0 };
  const sign = signs[fuller as keyof typeof signs];
  expect([Math.sign(fullerFirst(a, b)), Math.sign(fullerFirst(b, a))]).toEqual([sign, -sign || 0]);
});

const ride = generateActivity('ride', 3, { startMs: Date.UTC(2026, 4, 1, 7), minutes: 60 });
type Sample = (typeof ride.samples)[number];
const gpxOf = (
  from: number,
  to: number,
  change: (sample: Sample, at: number) => Sample = (sample) => sample,
) => toPlainGpx({ ...ride, samples: ride.samples.map(change).slice(from, to) });
/** About seven metres to one side and the other, as between two receivers. */
const elsewhere = (sample: Sample, at: number): Sample => ({
  ...sample,
  latitude: sample.latitude! + Math.sin(at / 40) / 10_000,
});

test.each([
  ['one that broke off', 'second', gpxOf(0, 1500)],
  ['one from which the way there was cut', 'other', gpxOf(1500, 9999)],
  ['itself', 'same', gpxOf(0, 9999)],
  ['half of the next day’s', 'other', gpxOf(0, 1500, (s) => ({ ...s, timeMs: s.timeMs + 86_400_000 }))],
  ['half of it by another device', 'other', gpxOf(0, 1500, elsewhere)],
])('of %s and the whole track, the fuller one is: %s', (_, expected, cut) => {
  expect(fullerTrack(cut, gpxOf(0, 9999))).toBe(expected);
});
