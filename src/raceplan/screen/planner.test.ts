import { beforeEach, expect, test } from 'vitest';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { generateBrevet } from '../../virtual/generator/brevet.ts';
import { roadbookText } from '../../virtual/generator/roadbook.ts';
import { raceApi } from '../raceApi.ts';
import { forecastService } from '../test/forecastService.ts';
import { straightRoute } from '../test/straightRoute.ts';
import { otherStart } from './controlDoubts.ts';
import { createPlanner, type Planner, STEPS } from './planner.ts';
import { pickRoute } from './routeFile.ts';
import { restsAt, timetable } from './timetable.ts';
import { verdictText } from './verdict.ts';

const brevet = generateBrevet(600);
const FORECAST = `${serviceAddress('openMeteo')}/v1/forecast`;
let phone: TestPhone;

beforeEach(() => {
  phone = installTestPhone();
  phone.http.answer(FORECAST, async ({ url }) => ({
    bytes: (await forecastService(url.split('?')[1]!)) ?? undefined,
  }));
});

async function openPlanner(): Promise<{ planner: Planner; close: () => void }> {
  const planner = createPlanner();
  const close = planner.open();
  await expect.poll(() => phone.clock.advance(1).then(() => planner.get().isBusy)).toBe(false);
  return { planner, close };
}

async function plannedBrevet() {
  const { planner, close } = await openPlanner();
  phone.fileDialogs.give('Brevet%20600.gpx', brevet.gpx);
  await planner.loadRoute(pickRoute);
  await planner.importRoadbookText(roadbookText(brevet));
  planner.typeDate('2026-06-20');
  planner.answer({ sleep: '2', baseSpeed: '26' });
  planner.set({ step: STEPS - 1 });
  await planner.next();
  return { planner, close, plan: () => planner.get().plan! };
}

test('plans a brevet with sleep at a control in the night, and with the weather at the shown times', async () => {
  const { planner, plan } = await plannedBrevet();
  expect(planner.get()).toMatchObject({
    status: null,
    answers: { gpxName: 'Brevet 600.gpx', stopTotal: '7', stopTotalSuggested: true },
  });
  const { timeline, weather, alerts } = plan();
  expect(timeline.sleep_time_s).toBe(7200);
  const bed = timeline.controls.find(({ sleep_s }) => sleep_s)!;
  expect([21, 22, 23, 0, 1, 2, 3, 4]).toContain(Number(bed.arrival_dt.slice(11, 13)));
  // The stand-in's temperature is the hour in UTC, two hours behind the clocks in France.
  timeline.controls.forEach(({ arrival_dt }, i) => {
    const hour = (Date.parse(`${arrival_dt.slice(0, 19)}+02:00`) / 3_600_000) % 24;
    const apart = Math.abs(weather!.controls[i]!.temp_c! - hour);
    expect(Math.min(apart, 24 - apart)).toBeLessThan(1);
  });
  expect(alerts!.alerts.filter(({ kind }) => kind === 'dark')).toHaveLength(
    weather!.summary.dark_controls.length,
  );

  await planner.shareRoadbook();
  const [{ title, text } = { title: '', text: '' }] = phone.fileDialogs.sharedTexts;
  expect(title).toBe('Brevet 600 roadbook');
  expect(text.split('\n')[1]).toBe('Start: Saturday 20 June, 06:00');
  expect(text).toContain('C2 ALENÇON             150.3  10:25  ');
  const rest = timetable(timeline).flatMap(({ control }) => (control ? restsAt(control) : []))[0]!;
  expect(text).toMatch(new RegExp(`  Sleep +${rest.km} +${rest.start.slice(11, 16)} +2h$`, 'm'));
});

test('a rider who starts with another group is told that the roadbook’s limits aren’t for them', async () => {
  const { planner } = await plannedBrevet();
  const notice = (startTime: string) => {
    planner.answer({ startTime });
    return otherStart(planner.get().answers);
  };
  expect(notice('06:15')).toBe('');
  expect(notice('07:00')).toBe('The roadbook’s limits are for a start at 06:00, but yours is at 07:00.');
});

test('a ride today starts at the next full hour, one on another day in the morning, unless the rider says otherwise', () => {
  phone.clock.set(new Date(2026, 5, 20, 13, 45).getTime());
  const planner = createPlanner();
  const startOn = (day: string) => {
    planner.typeDate(day);
    return planner.get().answers.startTime;
  };
  expect(planner.get().answers).toMatchObject({ startDate: '2026-06-20', startTime: '14:00' });
  expect(['2026-06-27', '20/06/2026'].map(startOn)).toEqual(['06:00', '14:00']);
  planner.answer({ startTime: '20:00' });
  expect(startOn('2026-06-27')).toBe('20:00');

  phone.clock.set(new Date(2026, 5, 20, 21, 10).getTime());
  planner.answer({ startTime: '06:00' });
  expect(startOn('20/06/2026')).toBe('22:00');
});

test('if no control is near at night, the rider sleeps on the way', async () => {
  const { planner, plan } = await plannedBrevet();
  planner.answer({ controls: planner.get().answers.controls.slice(0, 1) });
  await planner.compute();
  const [first, finish] = plan().timeline.controls;
  expect(first).toMatchObject({ sleep_s: 0, rests: [] });
  expect(finish!.rests).toEqual([
    { km: expect.any(Number), start: expect.stringMatching(/T(2[1-3]|0[0-4]):/), end: expect.any(String) },
  ]);
  expect(plan().timeline.sleep_time_s).toBe(7200);
  await planner.tryOut({ speedKmh: 0, stopsMin: 0, sleepH: 1 });
  expect(planner.get().whatIf!.sleep_time_s).toBe(10_800);
});

test('what-if starts from the shown plan, and more sleep costs time at the controls', async () => {
  const { planner, plan } = await plannedBrevet();
  await planner.tryOut({ speedKmh: 0, stopsMin: 0, sleepH: 5 });
  const { timeline } = plan();
  const { whatIf } = planner.get();
  expect(whatIf!.elapsed_time_s - timeline.elapsed_time_s).toBeCloseTo(5 * 3600, -2);
  expect(whatIf!.controls.at(-1)!.margin_s).toBeLessThan(timeline.controls.at(-1)!.margin_s!);
  await planner.tryOut({ speedKmh: 0, stopsMin: -60, sleepH: 0 });
  expect(planner.get().whatIf!.stop_time_s - timeline.stop_time_s).toBeCloseTo(-3600, -1);
});

/** A route of 300 km due south from there. */
const south = (lat: number, lon: number) =>
  `<gpx>${straightRoute(300, { stepKm: 1, from: { lat, lon } })
    .map((point) => `<trkpt lat="${2 * lat - point.lat}" lon="${lon}"/>`)
    .join('')}</gpx>`;

test('a north wind helps a rider who heads south, if the plan takes the wind into account', async () => {
  const { planner } = await openPlanner();
  await planner.loadRoute(async () => ({ gpx: south(49, 2.35), gpxName: 'South' }));
  planner.set({ step: STEPS - 1 });
  await planner.next();
  const hours = () => planner.get().plan!.timeline.elapsed_time_s / 3600;
  const calm = hours();
  await planner.setWind(true);
  const helped = hours();
  expect(calm - helped).toBeGreaterThan(2);
  await planner.saveScenario('With the wind');
  await planner.setWind(false);
  expect(hours()).toBe(calm);
  await planner.openScenario('With the wind');
  expect(hours()).toBe(helped);
});

test('the plan follows the clock at the start, including changes to summer time', async () => {
  const { planner } = await openPlanner();
  const finish = async (lat: number, lon: number, startDate: string) => {
    await planner.loadRoute(async () => ({ gpx: south(lat, lon), gpxName: 'South' }));
    const controls = [{ label: '', km: '200', hours: '11:00', opens: '' }];
    planner.answer({ startDate, startTime: '20:00', stopTotal: '0', baseSpeed: '20', controls });
    planner.set({ step: STEPS - 1 });
    await planner.next();
    const { timeline, request } = planner.get().plan!;
    return [request.zone, timeline.finish_eta_dt.slice(11, 16), timeline.controls[0]?.margin_s];
  };
  expect(await finish(-40, 146.5, '2026-06-16')).toEqual(['Australia/Hobart', '11:00', 18_000]);
  expect(planner.get().plan!.weather!.summary.dark_controls).toEqual(['Control 1']);
  expect(await finish(49, 2.35, '2026-03-28')).toEqual(['Europe/Paris', '12:00', 14_400]);
  // This ride crosses a border, beyond which clocks show another hour.
  expect(await finish(42.5, -8.6, '2026-06-16')).toEqual(['Europe/Madrid', '11:00', 18_000]);
});

test('times have an offset on a ride during which clocks change, and only there', async () => {
  const { planner, plan } = await plannedBrevet();
  const timesOn = async (startDate: string, sleep: string) => {
    planner.answer({ startDate, sleep });
    await planner.compute();
    await planner.searchSleep();
    await planner.tryOut({ speedKmh: 1, stopsMin: 0, sleepH: 0 });
    const { timeline, days, suggestedSleep, weather } = plan();
    const { sleepOptions, whatIf } = planner.get();
    const allTexts = JSON.stringify({ timeline, days, suggestedSleep, weather, sleepOptions, whatIf });
    return allTexts.match(/\d{4}-\d\d-\d\dT[^"]*/g)!;
  };
  const inFrance = (text: string) =>
    new Date(text).toLocaleString('sv', { timeZone: 'Europe/Paris' }).replace(' ', 'T');
  for (const startDate of ['2026-03-28', '2026-10-24']) {
    const times = [...(await timesOn(startDate, '2')), ...(await timesOn(startDate, ''))];
    expect(new Set(times.map((text) => text.slice(-6)))).toEqual(new Set(['+01:00', '+02:00']));
    expect(times.filter((text) => inFrance(text) !== text.slice(0, 19))).toEqual([]);
  }
  expect((await timesOn('2026-10-17', '2')).filter((text) => /[+-]\d\d:\d\d$/.test(text))).toEqual([]);
});

test('answers and scenarios come back with their route, and a suggested stop total isn’t taken for a choice', async () => {
  const { planner, close, plan } = await plannedBrevet();
  await planner.saveScenario('two hours of sleep');
  const finish = plan().timeline.finish_eta_dt;
  planner.answer({ sleep: '4' });
  close();
  await phone.clock.advance(500);
  await expect.poll(() => phone.preferences.getItem('race:session')).toContain('"sleep":"4"');

  const { planner: next } = await openPlanner();
  await expect.poll(() => next.get().plan?.timeline.distance_km).toBeCloseTo(603.5, 1);
  expect(next.get().answers.sleep).toBe('4');
  expect(await raceApi.stopSuggest({ distance_km: 600 })).toMatchObject({ source: 'default' });
  await next.openScenario('two hours of sleep');
  expect(next.get().plan!.timeline.finish_eta_dt).toBe(finish);
  await next.openScenario('gone');
  expect(next.get()).toMatchObject({ plan: {}, status: { isFailure: true } });

  const replaced = next.saveScenario('two hours of sleep');
  await phone.dialogs.press('Cancel');
  await replaced;
  expect((await raceApi.scenarioGet({ name: 'two hours of sleep' })).ok).toBe(true);
  expect(next.get().status).toMatchObject({ isFailure: true });

  phone.preferences.fail = true;
  await next.saveScenario('lost');
  expect(next.get().status).toEqual({ text: 'Save failed.', isFailure: true });
});

test('without a forecast, the plan is shown and says why, and an invalid start is reported', async () => {
  phone.http.answer(FORECAST, { status: 429 });
  const { planner, plan } = await plannedBrevet();
  expect(plan()).toMatchObject({
    weather: null,
    forecastGap: expect.stringContaining('has had too many requests'),
    timeline: { sleep_time_s: 7200 },
  });
  planner.typeDate('2026-07-11');
  await planner.compute();
  expect(plan().forecastGap).toContain('from Saturday 27 June');
  planner.answer({ startTime: '730' });
  await planner.compute();
  expect(planner.get()).toMatchObject({
    plan: null,
    status: { text: 'Check the start date/time', isFailure: true },
  });
  planner.set({ step: 1 });
  await planner.next();
  expect(planner.get()).toMatchObject({ step: 1, status: { text: expect.stringContaining('like 7:30') } });
});

test('what is tried out while a new plan is computed disappears with the old plan', async () => {
  const { planner } = await plannedBrevet();
  const compute = planner.compute();
  await Promise.all([compute, planner.tryOut({ speedKmh: 5, stopsMin: 0, sleepH: 0 })]);
  expect(planner.get()).toMatchObject({ whatIf: null, offsets: { speedKmh: 0 } });
});

test('the roadbook waits for the plan that is being computed', async () => {
  const { planner, plan } = await plannedBrevet();
  const before = plan().timeline.finish_eta_dt;
  planner.answer({ baseSpeed: '30' });
  const compute = planner.compute();
  await planner.shareRoadbook();
  await compute;
  expect(plan().timeline.finish_eta_dt).not.toBe(before);
  expect(phone.fileDialogs.sharedTexts[0]?.text).toContain(verdictText(plan().timeline));
});

test('a plan that arrives late isn’t shown with the next route', async () => {
  const { planner } = await plannedBrevet();
  const late = planner.compute();
  const read = phone.preferences.getItem;
  // Reading the places of the next route takes longer than the old plan.
  phone.preferences.getItem = (key) => (key === 'race:customTag' ? late.then(() => read(key)) : read(key));
  await planner.loadRoute(async () => ({ gpx: '<wpt lat="1" lon="1"/>', gpxName: 'A place' }));
  const { plan, isBusy, answers, status } = planner.get();
  expect(plan).toBeNull();
  expect([isBusy, answers.gpxName, answers.stopTotal, status?.isFailure]).toEqual([
    false,
    'A place',
    '',
    true,
  ]);
});

test('a picked file without a route doesn’t replace the previous route', async () => {
  const { planner, plan } = await plannedBrevet();
  await planner.loadRoute(async () => ({ gpx: 'JFIF', gpxName: 'photo.jpg' }));
  expect(planner.get()).toMatchObject({
    plan: plan(),
    answers: { gpxName: 'Brevet 600.gpx' },
    status: { text: "Couldn't read that file", isFailure: true },
  });
});

test('the next suggestion learns from the stops in the plan, not from what was typed later', async () => {
  const { planner } = await plannedBrevet();
  planner.typeStopTotal('9');
  const compute = planner.compute();
  planner.typeStopTotal('90');
  await compute;
  await expect.poll(() => raceApi.stopSuggest({ distance_km: 603.5 })).toMatchObject({ hours: 9 });
});
