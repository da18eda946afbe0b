import { beforeEach, expect, test } from 'vitest';
import { mergeWatchActivity, mergeWatchSteps } from '../../devices/sync/dailySteps.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { latestText } from './healthDays.ts';
import { createHealthOverview } from './healthOverview.ts';

let phone: TestPhone;
beforeEach(async () => {
  // A Monday.
  phone = installTestPhone();
  await saveIntervalsIcuCredentials('i7', 'key');
});

const watchDays = async () => {
  await mergeWatchSteps([
    { date: '2026-06-15', steps: 0, today: true },
    { date: '2026-06-14', steps: 9000, today: false },
  ]);
  await mergeWatchActivity({
    activity: [{ date: '2026-06-15', kcal: 310.5, today: true }],
    recovery: { time: '2026-06-15T06:45', hours: 2.5, peak: 20, spanHours: 24 },
  });
};

test('the larger of two step counts wins, and the watch’s count shows until intervals.icu answers', async () => {
  await watchDays();
  let answer = (_: object) => {};
  phone.http.answer(/wellness/, () => new Promise((resolve) => (answer = resolve)));
  const overview = createHealthOverview();
  const loaded = overview.load();
  await phone.clock.advance(0);
  const shown = () => overview.get().metrics.map((metric) => `${metric.label} ${latestText(metric)}`);
  expect(shown()).toEqual(['Steps 0', 'Calories (watch) 311 kcal']);

  answer({
    json: [
      // On this day, the watch was worn only for sport.
      { id: '2026-06-15', steps: 11_000 },
      { id: '2026-06-14', steps: 4000, sleepSecs: 22_860 },
      { id: '2026-06-13', steps: 5000, restingHR: 48 },
    ],
  });
  await loaded;
  expect(shown()).toEqual([
    'Resting heart rate 48 bpm',
    'Sleep 6h\u00a021m',
    'Sleep score 83',
    'Steps 11,000',
    'Calories (watch) 311 kcal',
  ]);
  const { metrics, steps, activity, recovery } = overview.get();
  expect(metrics.find(({ key }) => key === 'steps')?.series.map(({ value }) => value)).toEqual([
    5000, 9000, 11_000,
  ]);
  expect(steps).toMatchObject({ total: 11_000, max: 11_000 });
  expect([activity?.kcal, recovery?.hours]).toEqual([310.5, 2.5]);
});

test('a refusal by intervals.icu is reported, and removes nothing from the screen', async () => {
  await watchDays();
  phone.http.answer(/wellness/, { status: 401 });
  const overview = createHealthOverview();
  await overview.load();
  expect(overview.get()).toMatchObject({ loading: false, error: expect.stringMatching(/doesn’t accept/) });
  expect(overview.get().metrics).toHaveLength(2);
  phone.http.answer(/wellness/, { json: [{ id: '2026-06-13', restingHR: 48 }] });
  await overview.load();
  phone.http.fail = true;
  // The same holds for a screen that is opened afterwards.
  const later = createHealthOverview();
  await later.load();
  expect(later.get()).toMatchObject({
    isFromIntervals: true,
    error: expect.stringMatching(/are from 15\/06\/2026/),
  });
  expect(later.get().metrics).toHaveLength(3);
});
