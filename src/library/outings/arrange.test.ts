import { expect, test } from 'vitest';
import { arrange, type Outline } from './arrange.ts';
import type { TrackByMinute } from './trackComparison.ts';

const MINUTE_MS = 60_000;
const METRES = 1 / 111_195;
const DRIVEN_MIN = 30;
/** Metres a minute. */
const SPEEDS: Record<string, number> = { Hiking: 60, Running: 200 };

/**
 * Reads an outline such as "watch 0-60 Running 150 hr fit": a watch recorded minutes 0 to 60 at 150 metres a minute,
 * with heart rates and its own file. "driven": the last half hour was by car. "away": a friend recorded it elsewhere.
 * "indoors": it has no places. "log": it comes from a training log. "chosen": a person wants it in the list.
 */
function outline(text: string): Outline {
  const [id = '', span = '', ...words] = text.split(' ');
  const [start = 0, end = 0] = span.split('-').map(Number);
  const has = (word: string) => words.includes(word);
  const sport = words.find((word) => /^[A-Z]/.test(word))?.replace('_', ' ') ?? 'Cycling';
  const isLogged = id.startsWith('log');
  const speed = Number(words.find((word) => /^\d+$/.test(word)) ?? SPEEDS[sport] ?? 350);
  const leaves = has('driven') ? end - DRIVEN_MIN : end;
  const metresAt = (minute: number) => Math.min(minute, leaves) * speed + Math.max(0, minute - leaves) * 1300;
  const minutes = Array.from({ length: end - start + 1 }, (_, at) => start + at);
  const track: TrackByMinute = {
    times: minutes.map((minute) => minute * MINUTE_MS),
    latitudes: minutes.map((minute) => (has('away') ? 5 : 0) + metresAt(minute) * METRES),
    longitudes: minutes.map(() => 8),
    sensors: has('hr') ? ['heartRate'] : [],
  };
  return {
    id,
    startMs: start * MINUTE_MS,
    endMs: end * MINUTE_MS,
    sport,
    distanceM: metresAt(end) - metresAt(start),
    isLogged,
    isChosen: has('chosen'),
    hasDeviceFile: has('fit'),
    track: isLogged || !speed || has('indoors') ? null : track,
  };
}

test.each([
  [
    'the watch was started half an hour late',
    ['handheld 0-360 Hiking', 'watch 30-360 Hiking fit hr'],
    'handheld',
  ],
  ['the watch died in the last tenth', ['phone 0-360', 'watch 0-325 fit hr'], 'phone'],
  ['the same length, with more sensors', ['phone 0-60', 'watch 1-59 fit hr'], 'watch'],
  ['a friend was elsewhere', ['watch 0-60 Running', 'friend 0-62 Running away'], 'friend watch'],
  ['two parts against the whole', ['one 0-100 fit hr', 'two 110-200 fit hr', 'phone 0-200'], 'phone'],
  ['two parts that cover more', ['one 0-100', 'two 100-200', 'phone 20-160'], 'one two'],
  ['left on in the car', ['watch 0-210 Hiking fit hr driven', 'phone 0-180 Hiking'], 'phone'],
  [
    'a false start, and a hike with the drive home',
    ['phone 0-5 Hiking', 'watch 0-210 Hiking driven'],
    'watch',
  ],
  ['a run while the bike computer keeps recording', ['bike 0-180 200', 'watch 60-100 Running'], 'bike watch'],
  ['a triathlon and its ride', ['watch 0-150 Triathlon', 'bike 30-110'], 'bike watch'],
  ['a ride that the handheld calls a hike', ['handheld 0-180 Hiking 350', 'bike 0-100'], 'handheld'],
  ['the same in the mountains', ['handheld 0-300 Hiking 220', 'bike 0-180 220'], 'handheld'],
  ['two rides that hardly overlap', ['watch 0-60', 'bike 40-120'], 'bike watch'],
  ['the log’s copy', ['log 0-60', 'watch 0-50'], 'watch'],
  [
    'a hike with long rests, which only the log calls one',
    ['watch 0-300 Unspecified_sport 100', 'log 0-180 Hiking 168'],
    'watch',
  ],
  ['a log that knows more than the devices', ['log 0-300', 'watch 0-60'], 'log'],
  ['a person’s choice', ['phone 10-50 chosen', 'watch 0-60 fit hr', 'log 0-60'], 'phone'],
  ['two outings, as a person says', ['phone 10-50 chosen', 'watch 0-60 chosen'], 'phone watch'],
  ['strength training', ['one 0-60 Weight_training 0', 'two 0-45 Indoor_training 0'], 'one'],
  ['a run during a gym session', ['log 0-90 Weight_training 0', 'watch 30-50 Running'], 'log watch'],
  [
    'the same, all from the log',
    ['log1 0-90 Indoor_training 0', 'log2 30-50 Running', 'log3 60-80 Treadmill'],
    'log1 log2 log3',
  ],
  ['a treadmill that counts no metres', ['log 0-90 Yoga 0', 'watch 60-85 Treadmill 0'], 'log watch'],
  [
    'a run within what the log calls a workout',
    ['log 0-90 Indoor_training 20', 'watch 30-50 Running'],
    'log watch',
  ],
  [
    'a run within what it calls “Other”',
    ['log 0-90 Unspecified_sport 0', 'watch 30-50 Running'],
    'log watch',
  ],
  [
    'the same from a watch that names no sport',
    ['log 0-90 Unspecified_sport 0', 'watch 30-50 Unspecified_sport 200'],
    'log watch',
  ],
  [
    'a run in the log, within a training on the watch',
    ['watch 0-90 Indoor_training 0', 'log 30-50 Running'],
    'log watch',
  ],
  [
    'a track without a sport, during a gym session',
    ['log 0-90 Boxing 0', 'phone 0-20 Unspecified_sport 100'],
    'log phone',
  ],
  [
    'a track without a sport within what the log calls a workout',
    ['log 0-90 Indoor_training 0', 'phone 30-50 Unspecified_sport 100'],
    'log phone',
  ],
  [
    'an indoor ride that the watch calls a circuit, and that the bike recorded late',
    ['watch 0-60 Circuit_training 300 indoors', 'bike 15-60 Indoor_cycling 300 indoors'],
    'watch',
  ],
  [
    'a run that the strap calls a training session',
    ['strap 0-60 Indoor_training 0', 'watch 20-50 Running'],
    'watch',
  ],
  ['the same in the log', ['log 0-60 Indoor_training 0', 'watch 10-55 Running'], 'watch'],
  ['a treadmill run with and without metres', ['watch 0-60 Treadmill', 'phone 0-40 Treadmill 0'], 'watch'],
  [
    'a swim during a day’s hike',
    ['handheld 0-480 Hiking', 'watch 200-230 Pool_swimming 40 indoors'],
    'handheld watch',
  ],
])('%s: the list shows the same recordings, in whatever order they came', (_, texts, expected) => {
  const outlines = texts.map(outline);
  for (const order of [outlines, outlines.toReversed()]) {
    const places = [...arrange(order)];
    const listed = places.filter(([, beside]) => !beside).map(([id]) => id);
    expect(listed.sort().join(' ')).toBe(expected);
    for (const [, beside] of places) if (beside) expect(listed).toContain(beside);
  }
});
