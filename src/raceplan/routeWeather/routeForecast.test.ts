import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { listLibrary } from '../../navigation/routeLibrary.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { forecastService } from '../test/forecastService.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { splitDays } from './daySplit.ts';
import { createRouteForecast } from './routeForecast.ts';

const service = `${serviceAddress('openMeteo')}/v1/forecast`;
const answerTo = async (url: string) => ({ bytes: (await forecastService(url.split('?')[1]!)) ?? undefined });
const answerAtOnce = (phone: TestPhone) => phone.http.answer(service, ({ url }) => answerTo(url));

/** The first forecast loads the planner's engine, which takes long on a busy machine. */
const PATIENCE = { timeout: 20_000 };

let phone: TestPhone;
beforeEach(() => {
  phone = installTestPhone({ now: Date.UTC(2026, 5, 15, 12) });
});
afterEach(() => vi.unstubAllEnvs());

test('of three days tapped in a row, only the last one shows, in whatever order the answers come', async () => {
  const answers: (() => void)[] = [];
  phone.http.answer(
    service,
    ({ url }) => new Promise((resolve) => answers.push(() => resolve(answerTo(url)))),
  );
  const ride = createRouteForecast({ route: straightRoute(90) });
  ride.setDayCount(3);
  const days = splitDays(ride.get().route.points, 3, 'distance', 20);
  const runs = days.map(ride.forecastDay);
  await vi.waitFor(() => expect(answers).toHaveLength(3), PATIENCE);
  for (const at of [2, 1, 0]) {
    answers[at]!();
    await runs[at];
    expect(ride.get()).toMatchObject({
      selectedDay: 2,
      isForecasting: false,
      forecast: { day: 2, date: '2026-06-17', plan: { summary: { distance_m: expect.closeTo(30_000, -1) } } },
    });
  }

  // A forecast that is still being fetched when the ride moves to another day is dropped.
  const late = ride.forecastWhole();
  await vi.waitFor(() => expect(answers).toHaveLength(4), PATIENCE);
  ride.startIn(1);
  answers[3]!();
  await late;
  expect(ride.get()).toMatchObject({ forecast: null, isForecasting: false, selectedDay: null });
});

test('the forecast for a ride after the change to summer time follows the clock of that day', async () => {
  vi.stubEnv('TZ', 'Europe/Paris');
  phone = installTestPhone({ now: Date.UTC(2026, 2, 28, 12) });
  answerAtOnce(phone);
  const ride = createRouteForecast({ route: straightRoute(40) });
  ride.typeStart('09:00');
  ride.setDayCount(2);
  const temperatures = [];
  // The stand-in's temperature is the hour in UTC.
  for (const day of splitDays(ride.get().route.points, 2, 'distance', 20)) {
    await ride.forecastDay(day);
    temperatures.push(Math.round(ride.get().forecast!.plan.profile[0]!.temp_c!));
  }
  expect(temperatures).toEqual([8, 7]);
});

test.each([
  [5, 'Europe/Paris', '09:00', 0],
  [13, 'Europe/Paris', '16:00', 0],
  [21, 'Europe/Paris', '09:00', 1],
])('at %d h UTC in %s, the suggested start is at %s, %d days later', (hour, zone, start, startsIn) => {
  vi.stubEnv('TZ', zone);
  installTestPhone({ now: Date.UTC(2026, 5, 15, hour, 45) });
  const ride = createRouteForecast({ route: straightRoute(10), paceKmh: 5.2 });
  expect(ride.get()).toMatchObject({ start, startsIn, pace: '5.2' });
});

test('a ride on another continent follows the clock there', async () => {
  vi.stubEnv('TZ', 'UTC');
  phone = installTestPhone({ now: Date.UTC(2026, 5, 15, 20) });
  answerAtOnce(phone);
  const ride = createRouteForecast({ route: straightRoute(40, { from: { lat: -42.5, lon: 147 } }) });
  ride.startIn(0);
  ride.typeStart('09:00');
  await ride.forecastWhole();
  const { plan, otherClock, date } = ride.get().forecast!;
  expect(date).toBe('2026-06-16');
  expect(otherClock).toContain('(Hobart), 10h ahead');
  // The evening before in UTC, in the middle of the southern winter.
  expect(plan.profile[0]!.temp_c).toBeCloseTo(23 - 8.75, 0);
  expect(plan.verdict.headline).toContain('finish 11:00 — about 5h');
});

test('without a speed, the whole route is walked, but a day of it is ridden', async () => {
  answerAtOnce(phone);
  const ride = createRouteForecast({ route: [{ lat: 1, lon: 1, ele: null }], name: 'One point' });
  const { route } = ride.get();
  expect(route).toMatchObject({ name: 'One point', isDemo: true });
  expect(route.points).toHaveLength(41);
  expect([0, 20, 40].map((at) => route.points[at]?.ele)).toEqual([1100, 1520, 1160]);
  ride.typePace('');
  await ride.forecastWhole();
  expect(ride.get().forecast?.plan.summary.pace_kmh).toBe(4.5);
  await ride.forecastDay(splitDays(route.points, 2, 'effort', 20)[0]!);
  // The first day includes the route's climb.
  expect(ride.get().forecast?.plan.summary.pace_kmh).toBeCloseTo(12.6, 1);
});

test('a failure says why', async () => {
  const ride = createRouteForecast({ route: straightRoute(10) });
  const messageAfter = async (run: Promise<void>) => {
    await run;
    return ride.get().message;
  };
  phone.http.answer(service, new Error(''));
  expect(await messageAfter(ride.forecastWhole())).toBe('Forecast failed (no network?)');
  phone.http.answer(service, { status: 503 });
  expect(await messageAfter(ride.forecastWhole())).toMatch('gave no forecast');
  ride.typeStart('soon');
  expect(await messageAfter(ride.forecastWhole())).toMatch('the start needs a time');
});

test('a picked file becomes the route, and is kept in the library', async () => {
  phone = phoneWithWatch().phone;
  const points = ['45', '45.1', '45.2'].map((lat) => `<trkpt lat="${lat}" lon="5"></trkpt>`).join('');
  phone.fileDialogs.give('Over the hill.GPX', `<gpx><trk><trkseg>${points}</trkseg></trk></gpx>`);
  const ride = createRouteForecast();
  await ride.loadGpx();
  expect(ride.get().route).toMatchObject({
    name: 'Over the hill',
    isDemo: false,
    points: [{ lat: 45, lon: 5, ele: null }, {}, {}],
  });
  await vi.waitFor(
    async () => expect(await listLibrary()).toMatchObject([{ name: 'Over the hill' }]),
    PATIENCE,
  );

  await ride.loadGpx();
  expect(phone.dialogs.alerts).toEqual([]);
  phone.fileDialogs.give('notes.gpx', 'no route');
  await ride.loadGpx();
  expect(phone.dialogs.open).toMatchObject({ title: 'GPX import failed', message: 'Invalid GPX file' });
  expect(ride.get()).toMatchObject({ isImporting: false, route: { name: 'Over the hill' } });
});
