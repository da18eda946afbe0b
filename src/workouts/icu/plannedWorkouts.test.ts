import { beforeEach, describe, expect, test } from 'vitest';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { askIntervals, saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { connectTrainingLog } from '../test/trainingLog.ts';
import { heartFor, resolveZoneBand, resolveZonesIntoHr } from './heartRates.ts';
import { convertWorkout, fetchIntervalsWorkouts, type WatchHeart } from './plannedWorkouts.ts';

const ATHLETE = 'https://intervals.icu/api/v1/athlete/i%2F1';
const ZONES = [130, 150, 165, 175, 190];
let phone: TestPhone;

beforeEach(async () => {
  phone = installTestPhone();
  await saveIntervalsIcuCredentials('i/1', 'key');
});

describe('heart rates', () => {
  const watch = { maxHr: 185, restHr: 50 };
  const bandOf = (zone: number, { maxHr, restHr }: WatchHeart) => {
    const heart = { zones: ZONES, maxHr: 190 };
    const steps = resolveZonesIntoHr(
      [{ duration: 60, hr: { units: 'hr_zone', value: zone } }],
      heart,
      restHr,
    );
    return convertWorkout(steps, 'w', heart.maxHr, { maxHr, restHr }).steps[0]?.target?.valueRange;
  };

  test.each([
    [1, watch, { min: 50, max: 127 }],
    [3, watch, { min: 147, max: 161 }],
    [5, watch, { min: 172, max: 185 }],
    [0, {}, { min: 114, max: 130 }],
    [9, {}, { min: 176, max: 190 }],
  ])('zone %d for a watch that knows %o', (zone, knows, range) => {
    expect(bandOf(zone, knows)).toEqual(range);
  });

  test('a zone that the service begins at 0 begins at rest on the watch', () => {
    const steps = [{ duration: 60, _hr: { start: 0, end: 130 } }];
    const { target } = convertWorkout(steps, 'w', 190, { maxHr: 210, restHr: 50 }).steps[0]!;
    expect(target?.valueRange).toEqual({ min: 50, max: 141 });
  });

  test('the lowest zone begins where it can be told', () => {
    const start = (heart: object) => resolveZoneBand(1, { zones: ZONES, ...heart })?.start;
    expect([start({ lthr: 160, maxHr: 190 }), start({ maxHr: 190 }), start({})]).toEqual([109, 114, 100]);
    expect(resolveZoneBand(1, { zones: [] })).toBeNull();
  });

  test('zones come from the sport’s own settings', () => {
    const settings = [
      { types: ['Swim'], hr_zones: [] },
      { types: ['Ride'], hr_zones: [1] },
      { types: ['VirtualRun'], hr_zones: [2] },
    ];
    expect(['Ride', 'Swim', undefined].map((sport) => heartFor(sport, settings).zones)).toEqual([
      [1],
      [1],
      [2],
    ]);
  });
});

test.each([
  ['Direct effort', 'interval'],
  ['Forest loop', 'interval'],
  ['Record pace', 'interval'],
  ['Rest of the ride', 'interval'],
  ['Récup 90rpm', 'recovery'],
  ['Rec', 'recovery'],
  ['Rest', 'recovery'],
  ['Échauffement progressif', 'warmup'],
  ['WU', 'warmup'],
  ['Cooldown', 'cooldown'],
])('a step that is called "%s" is one of type %s, unless its author says so', (text, typeName) => {
  const typeOf = (step: object) =>
    convertWorkout([{ duration: 60, text, ...step }], '', 0, {}).steps[0]?.type;
  expect([typeOf({}), typeOf({ intensity: 'rest' }), typeOf({ intensity: 'active' })]).toEqual([
    { typeName },
    { typeName: 'recovery' },
    { typeName: 'interval' },
  ]);
});

test('planned workouts are read, and those that can’t be followed are told', async () => {
  const event = (name: string, steps: unknown[], more = {}) => ({
    id: name.length,
    name,
    type: 'Run',
    start_date_local: '2026-06-20T00:00:00',
    workout_doc: { steps },
    ...more,
  });
  phone.http.answer(ATHLETE, { json: [{ sportSettings: [] }] });
  phone.http.answer(`${ATHLETE}/events`, {
    json: [
      event('Mixed', [
        { text: 'easy run', duration: 90.6, _pace: { start: 3.3333333333333335, end: 4 } },
        { reps: 3.9, steps: [{ duration: 0, distance: 400, power: { units: 'w', start: 200 } }] },
        { reps: 1, steps: [{ text: ' Go ', warmup: true, duration: 60, _hr: { start: 150, end: 140 } }] },
      ]),
      event('Nested', [{ reps: 1, steps: [{ reps: 2, steps: [] }] }]),
      event('Endless', [{ text: 'Run' }]),
      event('', []),
    ],
  });

  const { entries, skipped } = await fetchIntervalsWorkouts('2026-06-15', '2026-06-29', 'Running', {});
  expect(phone.http.requests.at(-1)?.url).toBe(
    `${ATHLETE}/events?oldest=2026-06-15&newest=2026-06-29T23:59:59&category=WORKOUT&resolve=true`,
  );
  expect(skipped).toMatchObject([
    { date: '2026-06-20', name: 'Nested', reason: 'a repeat inside a repeat doesn’t fit the watch' },
    { date: '2026-06-20', name: 'Endless', reason: 'a step has neither a duration nor a distance' },
    { date: '2026-06-20', name: 'Workout', reason: 'no steps' },
  ]);
  expect(entries).toMatchObject([{ date: '2026-06-20', mode: 'Running', sport: 'Run', eventId: 5 }]);
  expect(entries[0]?.workout.steps).toEqual([
    {
      type: { typeName: 'recovery' },
      duration: { durationName: 'time', value: 91 },
      target: { targetName: 'pace', valueRange: { min: 4.17, max: 5 } },
      text: 'easy run',
    },
    { type: { typeName: 'repeatStart', value: 3 } },
    {
      type: { typeName: 'interval' },
      duration: { durationName: 'distance', value: 400 },
      target: { targetName: 'power', valueRange: { min: 200, max: 200 } },
    },
    { type: { typeName: 'repeatEnd' } },
    {
      type: { typeName: 'warmup' },
      duration: { durationName: 'time', value: 60 },
      target: { targetName: 'hr', valueRange: { min: 140, max: 150 } },
      text: 'Go',
    },
  ]);
  // The watch's own maximum changes nothing where the athlete's isn't known.
  const onWatch = await fetchIntervalsWorkouts('', '', '', { maxHr: 180, restHr: 50 });
  expect(onWatch.entries.map(({ workout }) => workout)).toEqual(entries.map(({ workout }) => workout));
});

test('steps as a coach writes them, in the athlete’s own watts, beats and paces', async () => {
  await connectTrainingLog(phone);
  const plan = async (type: string, description: string, more = {}) => {
    const event = {
      category: 'WORKOUT',
      start_date_local: '2026-06-20T07:00:00',
      name: type,
      type,
      description,
    };
    await askIntervals('/athlete/{me}/events', { method: 'POST', json: { ...event, ...more } });
  };
  await plan('Ride', '- Endurance 1h30m 60-65%\n- Facile 5m Z1\n- Effort 3m 290w 85rpm\n- Rouler 5m 85rpm');
  await plan('VirtualRide', '- Effort 3m 290w', { indoor: true });
  await plan(
    'Run',
    '- Échauffement 10m Z2 HR\n\n6x\n- Vite 800mtr 100% Pace\n- Récup 2m press lap\n\n- Fin 1km 80% LTHR',
  );
  await plan('Walk', '- Up 10m 80%');
  await plan('Swim', '- Up 400mtr 2:00/100m Pace');
  const { entries } = await fetchIntervalsWorkouts('2026-06-20', '2026-06-20', '', {});
  const told = entries.map(({ sport, workout, lacksTargets }) => [
    sport,
    ...workout.steps.map(({ type, duration, target }) => {
      const { min, max } = target?.valueRange ?? {};
      const aim = target?.valueRange ? [target.targetName, min, max] : [];
      return [type.typeName, type.value, duration?.durationName, duration?.value, ...aim]
        .filter(Boolean)
        .join(' ');
    }),
    lacksTargets,
  ]);
  expect(told).toEqual([
    [
      'Ride',
      'interval time 5400 power 143 155',
      'recovery time 300 power 131',
      'interval time 180 power 276 305',
      'interval time 300 cadence 85 85',
      false,
    ],
    ['VirtualRide', 'interval time 180 power 290 290', false],
    [
      'Run',
      'warmup time 600 hr 143 152',
      'repeatStart 6',
      'interval distance 800 pace 4.29 4.74',
      'recovery lap 1',
      'repeatEnd',
      'interval distance 1000 hr 129 143',
      false,
    ],
    ['Walk', 'interval time 600', true],
    ['Swim', 'interval distance 400', false],
  ]);
});
