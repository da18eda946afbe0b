import { expect, test } from 'vitest';
import { likeness, recordingOf } from './sameOuting.ts';

/** "09:00 3.5h 12km Running", told by a device; with "log" in front by a training log, on 1 May or the day given. */
function told(text: string) {
  const [, log, day = '1', time, hours, km, sport = 'Hiking'] =
    /^(log )?(?:(\d+) May )?(\S+) (\S+)h (\S+)km ?(.*)$/.exec(text)!;
  const start = `2024-05-${day.padStart(2, '0')}${time === '?' ? '' : `T${time!.padEnd(8, ':00')}`}`;
  const duration_s = Number(hours) * 3600;
  return recordingOf({
    date: log || time === '?' ? start : new Date(start).toISOString(),
    // Another phone may have told of the log without its time zone.
    end_ms: text.includes('shared') ? undefined : Date.parse(start) + duration_s * 1000,
    duration_s,
    distance_m: Number(km) * 1000,
    activity_type: sport || 'Hiking',
  });
}

test.each([
  ['the way to work and back', '08:00 0.5h 10km', 'log 18:00 0.5h 10km', 'different'],
  ['the way there and back by two devices', '08:00 0.5h 10km', '09:00 0.5h 10km', 'different'],
  ['two weight trainings', 'log 08:00 1h 0km', 'log 17:00 1h 0km', 'different'],
  ['a ride after another one', '08:00 1h 20km', '09:00 1h 20km', 'different'],
  ['a false start and its ride', '08:00 0.1h 1km', '08:06 1h 20km', 'different'],
  [
    'other sports, and a log that leaves the pauses out',
    '09:00 6h 12km',
    'log 09:00 3.5h 12km Trekking',
    'same',
  ],
  ['both sides of midnight', '1 May 23:59:55 2h 9km', 'log 2 May 00:00:02 2h 9km', 'same'],
  ['missing first points', '09:20 0.7h 8km', 'log 09:00 1h 12km', 'same'],
  [
    'two devices, switched on and off one after the other',
    '09:00 1h 20km',
    '09:03 1h 20.3km Cycling',
    'same',
  ],
  ['two devices on a short way', '09:00 0.2h 4km', '09:02 0.2h 4km', 'same'],
  [
    'a device that knows all of a triathlon, and one the ride alone',
    '09:00 3h 52km',
    '09:40 1.5h 40km',
    'unclear',
  ],
  ['a watch that gave up after an hour, and the log', '09:00 1h 20km', 'log 09:00 5h 110km', 'different'],
  ['a log without its time zone', '09:20 0.7h 8km', 'log 09:00 1h 12km shared', 'different'],
  ['a log without its time zone that begins with it', '09:02 0.7h 8km', 'log 09:00 1h 12km shared', 'same'],
  [
    'a device that knows the ride alone, and all of a triathlon in the log',
    '09:40 1.5h 40km',
    'log 09:00 3h 52km',
    'different',
  ],
  ['a triathlon, and its swim in the log', '09:00 3h 52km', 'log 09:00 0.5h 2km Swimming', 'same'],
  ['a watch left running, and a ride in the log', '09:00 9h 52km', 'log 14:00 2h 20km', 'different'],
  [
    'a track that begins late, with the figures of the whole outing',
    '09:09 1h 12km',
    '09:00 1h 12.05km',
    'same',
  ],
  ['a start alone', '09:00 0h 0km', '09:00 1h 12km', 'same'],
  ['only the day', '? 0h 12km', '09:00 1h 12.05km', 'same'],
  ['only the day, and another length', '? 0h 12km', '09:00 1h 13km', 'different'],
  ['only the day, and no length', '? 1h 0km', '? 1h 0km', 'different'],
])('%s', (_, one, other, expected) => {
  expect(likeness(told(one), told(other))).toBe(expected);
  expect(likeness(told(other), told(one))).toBe(expected);
});
