import { expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { deleteEvent, eventBody, pushEntry, sportType, workoutDoc } from './eventMirror.ts';

const step = (typeName: string, value: number, target = {}) => ({
  type: { typeName },
  duration: { durationName: 'time', value },
  target: { targetName: 'none', ...target },
});
const workout = {
  name: 'Fives',
  steps: [
    step('warmup', 600),
    { type: { typeName: 'repeatStart', value: 5 } },
    step('interval', 90.7, { targetName: 'power', valueRange: { min: 250, max: 280 } }),
    step('rest', 120, { targetName: 'pace', valueRange: { min: 4, max: 5 } }),
    { type: { typeName: 'repeatEnd' } },
    { ...step('cooldown', 1), duration: { durationName: 'lap', value: 1 } },
  ],
};
const entry = { uid: 'u1', date: '2026-06-20', device: 'suunto', mode: 'Trail running', workout };

test('a workout is told as intervals.icu tells them', () => {
  expect(eventBody(entry)).toMatchObject({ type: 'Run', external_id: 'talvor:u1', name: 'Fives' });
  expect(workoutDoc(workout).steps).toEqual([
    { text: 'Warm up', warmup: true, duration: 600 },
    {
      text: '5x',
      reps: 5,
      steps: [
        { text: 'Interval', duration: 90, power: { start: 250, end: 280, units: 'w' } },
        { text: 'Recovery', duration: 120 },
      ],
    },
    { text: 'Cool down', cooldown: true },
  ]);
});

test.each([
  ['magene', 'Running', 'Ride'],
  ['suunto', 'Hiking', 'Walk'],
  ['suunto', 'Open water swim', 'OpenWaterSwim'],
  ['', 'Indoor rowing', 'Rowing'],
  ['', 'Cross-country skiing', 'NordicSki'],
  ['', '', 'Ride'],
])('the sport of "%s" with "%s" is %s', (device, mode, sport) => {
  expect(sportType(device, mode)).toBe(sport);
});

test('an event that has gone is made anew, and its id stays within its address', async () => {
  const phone = installTestPhone();
  await saveIntervalsIcuCredentials('i/1', 'key');
  const athlete = 'https://intervals.icu/api/v1/athlete/i%2F1';
  phone.http.answer(/^PUT/, { status: 404 });
  phone.http.answer(`POST ${athlete}/events`, { json: { id: 7 } });
  expect(await pushEntry({ ...entry, icuEventId: '../1?x' })).toBe(7);
  expect(phone.http.requests[0]?.url).toBe(`${athlete}/events/..%2F1%3Fx`);

  phone.http.answer(/^PUT/, {});
  expect(await pushEntry({ ...entry, icuEventId: 7 })).toBe(7);
  phone.http.answer(/^DELETE/, { status: 404 });
  await deleteEvent(7);
  phone.http.answer(/^DELETE/, { status: 500 });
  await expect(deleteEvent(7)).rejects.toThrow('intervals.icu is out of order');
});
