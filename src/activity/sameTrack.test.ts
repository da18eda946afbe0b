/*
 * Checks that a flawed recording yields the same number of track points whichever reader handles
 * it. Each case changes some samples of one generated run, encodes the result as FIT and as GPX,
 * and counts the points that five readers return. A reader that drops or keeps other points than
 * the rest fails the case.
 */
import { expect, test } from 'vitest';
import { decodeFit } from '../devices/bike/rideFile.ts';
import { parseTrackPoints } from '../library/formats/activityGpx.ts';
import { fitToGpx, fitToPoints } from '../library/formats/fitActivity.ts';
import { gpxToPoints } from '../library/formats/speedPoints.ts';
import { generateActivity } from '../virtual/generator/activities.ts';
import { toFit } from '../virtual/generator/encodeFit.ts';
import { toPlainGpx } from '../virtual/generator/encodeGpx.ts';
import { streamsFromFit } from './streams/fitStreams.ts';

const run = generateActivity('run', 3, { minutes: 10 });
type Sample = (typeof run.samples)[number];
/**
 * Returns only the changed field, to be spread over a sample. With 1e6 hours, the time moves by
 * about 114 years.
 */
const later = (sample: Sample, hours: number) => ({ timeMs: sample.timeMs + hours * 3_600_000 });

test.each<[string, number, (sample: Sample, i: number) => Partial<Sample>]>([
  ['nothing is wrong', 600, () => ({})],
  ['one time is an hour off', 599, (sample, i) => (i === 300 ? later(sample, 1) : {})],
  ['the clock is set back by an hour in between', 600, (sample, i) => (i < 300 ? later(sample, 1) : {})],
  ['the last time is in another century', 599, (sample, i) => (i === 599 ? later(sample, 1e6) : {})],
  [
    'two positions are near 0/0',
    598,
    (_, i) => (i === 50 || i === 51 ? { latitude: 0.3, longitude: 0.2 } : {}),
  ],
  [
    'the first positions are those of the previous one',
    570,
    (_, i) => (i < 30 ? { latitude: 50, longitude: 9 } : {}),
  ],
])('a recording in which %s has the same track of %i points in each form', (_, count, change) => {
  // `run` itself stays as generated, so each case starts from the same samples and `wholeM` below
  // is the undamaged distance.
  const recorded = {
    ...run,
    samples: run.samples.map((sample, i) => ({ ...sample, ...change(sample, i) })),
  };
  const [fit, gpx] = [toFit(recorded), toPlainGpx(recorded, { everyS: 1 })];
  const tracks = {
    gpx: parseTrackPoints(gpx).length,
    speedsOfGpx: gpxToPoints(gpx).length,
    gpxOfFit: parseTrackPoints(fitToGpx(fit)).length,
    speedsOfFit: fitToPoints(fit).length,
    bikeComputer: decodeFit(fit).records.length,
  };
  // Expects the same count under each key, so a failure names the reader that differs.
  expect(tracks).toEqual(Object.fromEntries(Object.keys(tracks).map((form) => [form, count])));
  const wholeM = run.samples.at(-1)!.distanceM;
  // One digit of precision allows a difference below 0.05. With 570 of 600 points, about 0.95 of
  // the distance must remain, so a jump to a false position can't add to it.
  expect(parseTrackPoints(gpx).at(-1)!.cumDist / wholeM).toBeCloseTo(count / 600, 1);
  const { lat, t } = streamsFromFit(fit).streams;
  expect(lat!.filter((latitude) => latitude !== null).length).toBeGreaterThanOrEqual(count);
  // The run lasts 600 s. A clock error of an hour left in the times would add 3600 s and exceed
  // this limit.
  expect(t.at(-1)! - t[0]!).toBeLessThan(800);
});
