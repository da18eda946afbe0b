/*
 * Gathers sentences that the ride engine writes, once in English and once in French, and compares
 * the two lists line by line. `allLines` sends made-up rides through the real functions, and
 * passes the results of one on to the next where the engine needs them: the timeline and the
 * places feed the refills, the alerts and the days. The language is a shared setting that is
 * switched between the two runs, so the English run has to come first.
 */
import { afterEach, expect, test } from 'vitest';
import { speakFrench } from '../../base/language.ts';
import { generateBrevet } from '../../virtual/generator/brevet.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { daylightVerdict } from './daylightVerdict.ts';
import { daysFromBody } from './days.ts';
import { minuteClock } from './minuteClock.ts';
import { sleepFromBody } from './nightSleep.ts';
import { openRefillAnalysis } from './openRefills.ts';
import { passingsOf } from './passings.ts';
import { analyzeWaypoints, resupplyFromBody } from './resupply.ts';
import { rideClock } from './rideClock.ts';
import { alertsFromBody } from './routeAlerts.ts';
import { skyDay } from './skyDay.ts';
import { suggestSleepAsync } from './sleepOptions.ts';
import { timelineFromBody } from './timeline.ts';

/**
 * Narrows an answer to its successful form. A refusal throws with its whole content, so an input
 * that no longer fits fails the test instead of quietly leaving lines out.
 */
const resultOf = <Answer extends { ok: boolean }>(answer: Answer) => {
  if (!answer.ok) throw new Error(JSON.stringify(answer));
  return answer as Extract<Answer, { ok: true }>;
};

/**
 * In minutes since midnight: the ride lasts from 15:40 to 17:10, and its last 14 minutes, from
 * 16:56, are dark.
 */
const evening = { startMin: 940, finishMin: 1030, kmAt: () => 25, dark: [[1016, 1030]] } as const;

const clock = minuteClock({ y: 2024, mo: 12, d: 21 }, rideClock());

// This runs after a failed test too, so French doesn't carry over into a test that follows.
afterEach(() => speakFrench(false));

async function allLines(): Promise<string[]> {
  const { gpx } = generateBrevet(600);
  // Each control sets a different condition. Km 200 closes four hours after the start, which would
  // take 50 km/h. Km 250 opens only after 28 hours, and km 300 closes after 22 hours and 50
  // minutes.
  const cutoffs = [
    { label: 'Missed', distance_km: 200, cutoff_dt: '2024-12-01T10:00:00' },
    { label: 'Closed', distance_km: 250, open_dt: '2024-12-02T10:00:00' },
    { label: 'Tight', distance_km: 300, cutoff_dt: '2024-12-02T04:50:00' },
  ];
  const event = { name: '', event_type: '', start_dt: '2024-12-01T06:00:00', gpx, cutoffs };
  // The hours without riding run across midnight, from 23:00 to 01:30.
  const { timeline } = resultOf(timelineFromBody({ event, no_ride: { start_h: 23, end_h: 1.5 } }));
  // This replaces the suggested sleep with 8 hours and 20 minutes, whatever the timeline came to.
  const tired = { ...timeline, sleep_suggested_s: 30_000 };
  const places = resultOf(resupplyFromBody({ gpx, poi_gpx: gpx }));
  const refills = resultOf(openRefillAnalysis(places, passingsOf(timeline)));
  const { controls } = timeline;
  const weather = controls.map(({ label, distance_km: km }) => ({ label, km, temp_c: 2, is_dark: true }));
  const sleep = resultOf(sleepFromBody({ gpx, controls, start_dt: event.start_dt, weather }));

  // A hilly route where there is nothing.
  const points = straightRoute(200, { elevation: (km) => 1500 * Math.abs(((km / 20) % 2) - 1) ** 3 });
  // The same hills with three supplies: nothing at all, a single tap halfway, and a shelter only
  // at the start.
  const nowhere = resultOf(analyzeWaypoints(points, []));
  const oneTap = resultOf(analyzeWaypoints(points, [{ cat: 'water', kms: [100] } as never]));
  const farBed = resultOf(analyzeWaypoints(points, [{ cat: 'shelter', kms: [0] } as never]));
  const alerts = [
    { gpx, timeline, weather: { controls: weather as never }, pois: places },
    { points, pois: nowhere },
    { points, pois: oneTap },
  ].flatMap((body) => resultOf(alertsFromBody(body)).alerts);

  return [
    ...places.summary,
    ...nowhere.summary,
    ...refills.lines,
    refills.note,
    ...alerts.map(({ text }) => text),
    ...[places, farBed].flatMap((pois) => resultOf(daysFromBody({ timeline: tired, pois })).lines),
    ...sleep.windows.map(({ reason }) => reason),
    resultOf(await suggestSleepAsync({ event }, undefined, { now: () => 0 })).note,
    daylightVerdict(skyDay(2024, 12, 21, 48.86, 2.35, 1), evening, clock).detail,
  ];
}

test('every line of the engine has a French version', async () => {
  const english = await allLines();
  speakFrench(true);
  const french = await allLines();
  // This check comes first because the next one pairs lines by position: one line more or less
  // would shift every pair after it.
  expect(french).toHaveLength(english.length);
  // A line that is equal in both languages counts as untranslated, so a line of figures alone
  // would fail too.
  expect(french.filter((line, at) => line === english[at])).toEqual([]);
  // Finds lines that are translated only in part. It matches whole words and minds the case, so
  // "OpenStreetMap" passes.
  expect(french.join('\n')).not.toMatch(/\b(with|after|open|night|Mon|Sat|Sun|Finish)\b/);
});
