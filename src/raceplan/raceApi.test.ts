/*
 * Tests the planner's saved plans, learned stops, ride calibration and route weather through the
 * functions that the app calls. A new test phone is installed before each test and stands in for
 * preferences, files, clock and network, so tests can make the store fail, move time forward or
 * choose a service's answer. Within a test the steps build on each other, so their order matters.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { startServices } from '../connections/test/standInServices.ts';
import { applyServedSettings, serviceAddress } from '../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../phone/test/testPhone.ts';
import { generateActivity } from '../virtual/generator/activities.ts';
import { toFit } from '../virtual/generator/encodeFit.ts';
import { planWeatherRoute } from './planWeatherRoute.ts';
import { raceApi } from './raceApi.ts';
import { getCustomTag } from './savedPlans.ts';
import { forecastService } from './test/forecastService.ts';
import { straightRoute } from './test/straightRoute.ts';

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone();
});

/**
 * Gives false when the list can't be read, so a failure shows up in the comparison with the
 * expected names.
 */
const names = async () => {
  const list = await raceApi.scenarioList();
  return list.ok && list.scenarios.map(({ name }) => name);
};

describe('saved plans', () => {
  test('are listed newest first, one for each name', async () => {
    expect(await raceApi.scenarioSave({ name: ' early ', ui: { gpx: '<gpx/>' } })).toEqual({
      ok: true,
      n: 1,
    });
    await raceApi.scenarioSave({ name: 'same second' });
    await phone.clock.advance(1000);
    await raceApi.scenarioSave({ name: 'later' });
    // "early" and "same second" were saved without moving the clock. The expected order has the
    // one saved first ahead of the other.
    expect(await names()).toEqual(['later', 'early', 'same second']);
    await phone.clock.advance(1000);
    // Saving under an existing name replaces that plan and moves it to the front, so there are
    // still three.
    await raceApi.scenarioSave({ name: 'early', summary: { finish: 'Sat 14:30' } });
    expect(await names()).toEqual(['early', 'later', 'same second']);

    // Blanks around a name are removed when saving but not when looking it up.
    expect(await raceApi.scenarioGet({ name: ' early ' })).toEqual({ ok: false, error: 'not found' });
    // The second save of "early" had no `ui`, yet the stored plan has an object there.
    expect(await raceApi.scenarioGet({ name: 'early' })).toMatchObject({ scenario: { ui: {} } });
    // Deleting an unknown name succeeds too. `n` is the number of plans left.
    expect(await raceApi.scenarioDelete({ name: 'none' })).toEqual({ ok: true, n: 3 });
    expect(await raceApi.scenarioDelete({ name: 'later' })).toEqual({ ok: true, n: 2 });
    expect(await raceApi.scenarioSave({ name: '  ' })).toEqual({ ok: false, error: 'a name is required' });
  });

  test('a failing store is reported, and no plan is lost', async () => {
    await raceApi.scenarioSave({ name: 'kept' });
    await raceApi.stopRecord({ distance_km: 600, hours: 10 });
    // Each change is tried with a store that can't be read, then with one that can't be written.
    // All three operations must report the failure and not reject.
    for (const broken of ['getItem', 'setItem']) {
      phone.preferences.fail = (operation) => operation === broken;
      expect(await raceApi.scenarioSave({ name: 'lost' })).toMatchObject({ ok: false });
      expect(await raceApi.scenarioDelete({ name: 'kept' })).toMatchObject({ ok: false });
      expect(await raceApi.stopRecord({ distance_km: 100, hours: 1 })).toMatchObject({ ok: false });
    }
    phone.preferences.fail = false;
    expect(await names()).toEqual(['kept']);
    // The answer rests on the 600 km ride recorded before the failures. The two failed records of
    // 100 km must leave no trace.
    expect(await raceApi.stopSuggest({ distance_km: 400 })).toMatchObject({ hours: 4.29, source: 'learned' });
  });

  test('simultaneous changes all count', async () => {
    // All three records start before any has finished. If each read the stored list and wrote it
    // back without waiting for the others, some would be lost and `n_points` would be below 3.
    await Promise.all([100, 200, 300].map((km) => raceApi.stopRecord({ distance_km: km, hours: km / 100 })));
    expect(await raceApi.stopSuggest({ distance_km: 250 })).toMatchObject({ hours: 2.54, n_points: 3 });
  });
});

test('a recorded ride gives a speed, and any other file fails', async () => {
  await phone.files.writeBytes('/ride.fit', toFit(generateActivity('ride', 1, { minutes: 200 })));
  await phone.files.writeText('/ride.gpx', '<gpx><trk></trk></gpx>');
  expect(await raceApi.calibrateFit('/ride.fit')).toMatchObject({
    ok: true,
    profile: { model_source: 'personal', n_recent_rides: 1 },
  });
  // Unlike the other operations, calibrateFit has no catch in raceApi, so an unreadable file
  // rejects.
  await expect(raceApi.calibrateFit('/ride.gpx')).rejects.toThrow('not a FIT file (no .FIT signature)');
});

test('an empty tag counts as none', async () => {
  await phone.preferences.setItem('race:customTag', '');
  expect(await getCustomTag()).toBe('cemetery');
});

test('a walk that outlasts the forecast gets the weather of its first two weeks', async () => {
  const services = await startServices();
  // planWeatherRoute takes today's date from the phone's clock, so the walk begins on the real
  // current day.
  phone.clock.set(Date.now());
  services.connect(phone);
  const plan = await planWeatherRoute(straightRoute(2000), { pace_kmh: 4.5 });
  await services.close();
  applyServedSettings({});
  // At 4.5 km/h, 2000 km take about 444 hours, or 18.5 days. Two weeks cover 336 hours, about 1512
  // km, so one stretch up to the finish has no forecast.
  expect(plan).toMatchObject({ ok: true, summary: { without_forecast: [[expect.any(Number), 2000]] } });
});

test('the forecast of a route comes through the phone, gives the reason if it fails, and is reused for other start times', async () => {
  const points = straightRoute(10);
  const address = `${serviceAddress('openMeteo')}/v1/forecast?latitude=45.0000&`;
  const options = { pace_kmh: 20, tzOffsetH: 2 };
  // A server error and a page that isn't JSON both become a refusal that planWeatherRoute returns.
  // The request limit and the missing answer further down reject instead.
  for (const refusal of [{ status: 500 }, { text: '<html>Sign in' }]) {
    phone.http.answer(address, refusal);
    expect(await planWeatherRoute(points, options)).toMatchObject({
      ok: false,
      error: expect.stringContaining('gave no forecast'),
    });
  }
  const reason = 'Hourly API request limit exceeded. Please try again in the next hour.';
  phone.http.answer(address, { status: 429, json: { error: true, reason } });
  await expect(planWeatherRoute(points, options)).rejects.toThrow('Try again in an hour');
  // This answer never comes, so the phone's clock has to run while the plan is pending for the
  // time limit to pass.
  phone.http.answer(address, () => new Promise(() => {}));
  await expect(phone.clock.during(planWeatherRoute(points, options))).rejects.toThrow('no answer within');

  phone.http.answer(address, async ({ url }) => ({
    bytes: (await forecastService(url.split('?')[1]!)) ?? undefined,
  }));
  // The same route and options now succeed, so the earlier failures weren't kept for reuse. At 20
  // km/h, 10 km take half an hour, which puts the start at 09:00.
  expect(await planWeatherRoute(points, options)).toMatchObject({ ok: true, summary: { finish: '09:30' } });
  // Emptying the list in place leaves only later requests to be counted.
  phone.http.requests.length = 0;
  expect(await planWeatherRoute(points, { ...options, start: '11:00' })).toMatchObject({ ok: true });
  expect(phone.http.requests).toEqual([]);
  // Two hours later the kept forecast is too old, and exactly one new request is made.
  await phone.clock.advance(2 * 3_600_000);
  await planWeatherRoute(points, options);
  expect(phone.http.requests).toHaveLength(1);
});
