import { expect, test } from 'vitest';
import { generateBrevet } from '../../virtual/generator/brevet.ts';
import { daysFromBody } from '../engine/days.ts';
import { sleepFromBody } from '../engine/nightSleep.ts';
import { openRefillAnalysis } from '../engine/openRefills.ts';
import { passingsOf } from '../engine/passings.ts';
import { analyzeWaypoints, resupplyFromBody } from '../engine/resupply.ts';
import { alertsFromBody } from '../engine/routeAlerts.ts';
import { suggestSleepAsync } from '../engine/sleepOptions.ts';
import { timelineFromBody } from '../engine/timeline.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { frenchOf } from './engineTexts.ts';

const resultOf = <Answer extends { ok: boolean }>(answer: Answer) => {
  if (!answer.ok) throw new Error(JSON.stringify(answer));
  return answer as Extract<Answer, { ok: true }>;
};

test('every line of the engine is there in French', async () => {
  const { gpx } = generateBrevet(600);
  const cutoffs = [
    { label: 'Missed', distance_km: 200, cutoff_dt: '2024-12-01T10:00:00' },
    { label: 'Closed', distance_km: 250, open_dt: '2024-12-02T10:00:00' },
    { label: 'Tight', distance_km: 300, cutoff_dt: '2024-12-02T04:50:00' },
  ];
  const event = { name: '', event_type: '', start_dt: '2024-12-01T06:00:00', gpx, cutoffs };
  const { timeline } = resultOf(timelineFromBody({ event, no_ride: { start_h: 23, end_h: 1.5 } }));
  const tired = { ...timeline, sleep_suggested_s: 30_000 };
  const places = resultOf(resupplyFromBody({ gpx, poi_gpx: gpx }));
  const refills = resultOf(openRefillAnalysis(places, passingsOf(timeline)));
  const { controls } = timeline;
  const weather = controls.map(({ label, distance_km: km }) => ({ label, km, temp_c: 2, is_dark: true }));
  const sleep = resultOf(sleepFromBody({ gpx, controls, start_dt: event.start_dt, weather }));

  // Up and down between bare rocks.
  const points = straightRoute(200, { elevation: (km) => 1500 * Math.abs(((km / 20) % 2) - 1) ** 3 });
  const nowhere = resultOf(analyzeWaypoints(points, []));
  const oneTap = resultOf(analyzeWaypoints(points, [{ cat: 'water', kms: [100] } as never]));
  const farBed = resultOf(analyzeWaypoints(points, [{ cat: 'shelter', kms: [0] } as never]));
  const alerts = [
    { gpx, timeline, weather: { controls: weather as never }, pois: places },
    { points, pois: nowhere },
    { points, pois: oneTap },
  ].flatMap((body) => resultOf(alertsFromBody(body)).alerts);

  const lines = [
    ...places.summary,
    ...nowhere.summary,
    ...refills.lines,
    refills.note,
    ...alerts.map(({ text }) => text),
    ...[places, farBed].flatMap((pois) => resultOf(daysFromBody({ timeline: tired, pois })).lines),
    ...sleep.windows.flatMap(({ reason }) => reason.split(', ')),
    resultOf(await suggestSleepAsync({ event }, undefined, { now: () => 0 })).note,
  ].map((line) => line.trim());
  expect(lines.filter((line) => frenchOf(line) === line)).toEqual([]);
});

test('what varies is French, too, unless it is a name', () => {
  expect(frenchOf('Finish: reached after dark')).toBe('Arrivée : atteint de nuit');
  expect(frenchOf('Sun: tight cutoff — only 0h20 margin')).toBe('Sun : délai serré, seulement 0h20 de marge');
  expect(
    frenchOf(
      'Food: 9 km with none confirmed open (after km 2, ~Sun 06:00); 4 km if unknown-hours places are open.',
    ),
  ).toContain('(après le km 2, ~dim. 06:00) ; 4 km');
});
