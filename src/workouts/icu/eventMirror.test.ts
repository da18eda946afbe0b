import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { intervalsApi, saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { connectTrainingLog } from '../test/trainingLog.ts';
import { deleteEvent, eventBody, pushEntry } from './eventMirror.ts';
import { fetchIntervalsWorkouts } from './plannedWorkouts.ts';

const step = (
  typeName: string,
  durationName: string,
  value: number,
  target = 'none',
  min = 0,
  max = min,
) => ({
  type: { typeName },
  duration: { durationName, value },
  target: target === 'none' ? { targetName: target } : { targetName: target, valueRange: { min, max } },
});
const workout = {
  name: 'Fives',
  steps: [
    step('warmup', 'time', 600, 'hr', 120, 140),
    { type: { typeName: 'repeatStart', value: 5 } },
    { ...step('interval', 'distance', 400, 'pace', 4, 4.5), text: 'Up to 400m' },
    step('recovery', 'time', 90, 'cadence', 80),
    { type: { typeName: 'repeatEnd' } },
    { type: { typeName: 'repeatStart', value: 2 } },
    step('interval', 'time', 3723.7, 'power', 250, 280),
    { type: { typeName: 'repeatEnd' } },
    step('interval', 'distance', 12_000, 'speed', 12, 15),
    step('interval', 'time', 60, 'power', 0, 200),
    step('interval', 'time', 60, 'power', 0),
    step('recovery', 'hr_below', 110),
    step('cooldown', 'lap', 1),
  ],
};
const entry = { uid: 'u1', date: '2026-06-20', sport: 'TrailRun', workout };

test('a workout is described in words that intervals.icu can read as steps', () => {
  const { description, ...event } = eventBody(entry, { zones: [], maxHr: 200, lthr: 160 });
  expect(event).toMatchObject({ type: 'TrailRun', external_id: 'talvor:u1', name: 'Fives' });
  expect(description).toBe(`Made in dravik.

- Warm up 10m 60-70% HR

5x
- Interval 400mtr 4:30-4:00/km Pace
- Recovery 1m30s 80rpm

2x
- Interval 1h2m3s 250-280w

- Interval 12km 5:00-4:00/km Pace
- Interval 1m 180-200w
- Interval 1m
- Recovery until the heart rate is down 5m press lap
- Cool down 5m press lap`);
  const { description: byThreshold } = eventBody(entry, { zones: [], lthr: 160 });
  expect(byThreshold).toContain('- Warm up 10m 75-88% LTHR\n');
});

test('a workout planned here is read back unchanged', async () => {
  const phone = installTestPhone({ now: Date.UTC(2026, 5, 15) });
  await connectTrainingLog(phone);
  await pushEntry({ ...entry, workout: { ...workout, name: `Long ${'n'.repeat(90)}` } });
  const { entries } = await fetchIntervalsWorkouts('2026-06-20', '2026-06-20');
  const readBack = entries[0]!.workout.steps.map(({ type, duration, target }) =>
    [
      type.typeName,
      type.value,
      duration?.durationName,
      duration?.value,
      ...Object.values(target?.valueRange ?? {}),
    ]
      .filter((part) => part !== undefined)
      .join(' '),
  );
  expect(readBack).toEqual([
    'warmup time 600 120 141',
    'repeatStart 5',
    'interval distance 400 4 4.5',
    'recovery time 90 80 80',
    'repeatEnd',
    'repeatStart 2',
    'interval time 3723 250 280',
    'repeatEnd',
    'interval distance 12000 4 5',
    'interval time 60 180 200',
    'interval time 60',
    'recovery lap 1',
    'cooldown lap 1',
  ]);
});

test('a missing event is created again, and an id can’t change the address', async () => {
  const phone = installTestPhone();
  await saveIntervalsIcuCredentials('i/1', 'key');
  const athlete = `${intervalsApi()}/athlete/i%2F1`;
  phone.http.answer(/^GET/, { json: {} });
  phone.http.answer(/^PUT/, { status: 404 });
  phone.http.answer(`POST ${athlete}/events`, { json: { id: 7 } });
  expect(await pushEntry({ ...entry, icuEventId: '../1?x' })).toBe(7);
  expect(phone.http.requests.find(({ method }) => method === 'PUT')?.url).toBe(
    `${athlete}/events/..%2F1%3Fx`,
  );

  phone.http.answer(/^PUT/, {});
  expect(await pushEntry({ ...entry, icuEventId: 7 })).toBe(7);
  phone.http.answer(/^DELETE/, { status: 404 });
  await deleteEvent(7);
  phone.http.answer(/^DELETE/, { status: 500 });
  await expect(deleteEvent(7)).rejects.toThrow('intervals.icu isn’t working');
});
