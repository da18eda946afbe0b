import { beforeEach, describe, expect, test } from 'vitest';
import { targetsOf } from '../../library/workouts/workoutSchema.ts';
import { serviceAddress } from '../../phone/serviceAddresses.ts';
import { installTestPhone, type TestPhone } from '../../phone/test/testPhone.ts';
import { askIntervals, saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { targetText } from '../steps/stepTexts.ts';
import { connectTrainingLog } from '../test/trainingLog.ts';
import { heartFor, resolveZoneBand, resolveZonesIntoHr } from './heartRates.ts';
import { convertWorkout, fetchIntervalsWorkouts } from './plannedWorkouts.ts';

const ATHLETE = `${serviceAddress('intervalsIcu')}/api/v1/athlete/i%2F1`;
const ZONES = [130, 150, 165, 175, 190];
let phone: TestPhone;

beforeEach(async () => {
  phone = installTestPhone();
  await saveIntervalsIcuCredentials('i/1', 'key');
});

describe('heart rates', () => {
  test.each([
    [0, { min: 0, max: 130 }],
    [1, { min: 0, max: 130 }],
    [3, { min: 151, max: 165 }],
    [5, { min: 176 }],
    [9, { min: 176 }],
  ])(
    'zone %d is converted: the lowest begins at 0, and the highest has no upper limit',
    (zone, valueRange) => {
      const steps = resolveZonesIntoHr([{ duration: 60, hr: { units: 'hr_zone', value: zone } }], ZONES);
      const { target } = convertWorkout(steps, 'w', { zones: { hr: 5 } }).steps[0]!;
      expect(target).toEqual({ targetName: 'hr', valueRange });
      expect(resolveZoneBand(zone, [])).toBeNull();
    },
  );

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
  ['Éch. Z1', 'warmup'],
  ['Cooldown', 'cooldown'],
  ['RAC', 'cooldown'],
])('a step called "%s" has the type %s, unless its author chose another', (text, typeName) => {
  const typeOf = (step: object) => convertWorkout([{ duration: 60, text, ...step }], '').steps[0]?.type;
  expect([typeOf({}), typeOf({ intensity: 'rest' }), typeOf({ intensity: 'active' })]).toEqual([
    { typeName },
    { typeName: 'recovery' },
    { typeName: 'interval' },
  ]);
});

test('planned workouts are read, and unusable ones are reported', async () => {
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

  const { entries, skipped } = await fetchIntervalsWorkouts('2026-06-15', '2026-06-29');
  expect(phone.http.requests.at(-1)?.url).toBe(
    `${ATHLETE}/events?oldest=2026-06-15&newest=2026-06-29T23:59:59&category=WORKOUT&resolve=true`,
  );
  expect(skipped).toMatchObject([
    { date: '2026-06-20', name: 'Nested', reason: 'the watch can’t handle a repeat inside a repeat' },
    { date: '2026-06-20', name: 'Endless', reason: 'a step has neither a duration nor a distance' },
    { date: '2026-06-20', name: 'Workout', reason: 'no steps in this workout' },
  ]);
  expect(entries).toMatchObject([{ date: '2026-06-20', sport: 'Run', eventId: 5 }]);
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
});

test('a coach’s steps are read in the athlete’s own watts, beats and paces', async () => {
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
  await plan(
    'Ride',
    '- Endurance 1h30m 60-65%\n- Facile 5m Z1\n- Effort 3m 290w 85rpm\n- Rouler 5m 85rpm\n- Sprint 10s Z7\n- Roue libre 1m 0%',
  );
  await plan('VirtualRide', '- Effort 3m 290w', { indoor: true });
  await plan(
    'Run',
    '- Échauffement 10m Z2 HR\n\n6x\n- Vite 800mtr 100% Pace\n- Récup 2m press lap\n\n- Fin 1km 80% LTHR',
  );
  await plan('Walk', '- Up 10m 80%');
  await plan('Swim', '- Up 400mtr 2:00/100m Pace');
  const { entries } = await fetchIntervalsWorkouts('2026-06-20', '2026-06-20');
  const summaries = entries.map(({ sport, workout, lacksTargets }) => [
    sport,
    ...workout.steps.map((step) => {
      const { type, duration } = step;
      const aims = targetsOf(step).map(
        (target) => `${target.targetName} ${targetText(target, sport === 'Swim')}`,
      );
      return [type.typeName, type.value, duration?.durationName, duration?.value, ...aims]
        .filter(Boolean)
        .join(' ');
    }),
    lacksTargets,
  ]);
  expect(summaries).toEqual([
    [
      'Ride',
      'interval time 5400 power 143–155 W',
      'recovery time 300 power < 131 W',
      'interval time 180 power 276–305 W cadence 85 rpm',
      'interval time 300 cadence 85 rpm',
      'interval time 10 power > 357 W',
      'interval time 60',
      false,
    ],
    ['VirtualRide', 'interval time 180 power 290 W', false],
    [
      'Run',
      'warmup time 600 hr 143–152 bpm',
      'repeatStart 6',
      'interval distance 800 pace 4:17–4:44/km',
      'recovery lap 1',
      'repeatEnd',
      'interval distance 1000 hr 129–143 bpm',
      false,
    ],
    ['Walk', 'interval time 600', true],
    ['Swim', 'interval distance 400 pace 1:54–2:06/100m', false],
  ]);
});
