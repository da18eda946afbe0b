/*
 * Checks the workout text sent to the compiler site: the unit conversions, the limits a watch can
 * monitor, the labels cut to the display, and the heart rates fitted to the watch. Some tests call
 * the labelling and conversion steps directly, others parse the JSON that `workoutSource` makes of
 * both. Expected values are in converted units, such as beats per second, unless a test converts
 * them back.
 */
import { expect, test } from 'vitest';
import type { WorkoutStep, WorkoutTarget } from '../../library/workouts/workoutSchema.ts';
import { withDefaultLabels, withSiUnits, workoutSource } from './watchSource.ts';

const step = (typeName: string, more: Partial<WorkoutStep> = {}): WorkoutStep => ({
  type: { typeName },
  ...more,
});
const aim = (targetName: string, min: number, max?: number): WorkoutTarget => ({
  targetName,
  valueRange: { min, max },
});

test('the compiler site gets SI units and a text for each step', () => {
  const workout = {
    name: 'w',
    steps: [
      step('interval', {
        duration: { durationName: 'energy', value: 100 },
        target: { targetName: 'pace', valueRange: { min: 4, max: 5 } },
        text: '  ',
      }),
      step('rest', { text: 'Breathe' }),
      step('strides'),
      step('repeatEnd'),
    ],
  };
  // Freezing makes an assignment to the workout itself throw, so both steps have to return copies.
  const { steps } = withSiUnits(withDefaultLabels(Object.freeze(workout)));
  // A text of spaces counts as none and gets the label of its type. The end of a repeat is passed
  // through without a text.
  expect(steps.map(({ text }) => text)).toEqual(['Interval', 'Breathe', 'Strides', undefined]);
  // 100 kcal * 4184 is 418400 J, and paces of 4 and 5 min/km times 0.06 are 0.24 and 0.3 s/m.
  expect(steps[0]).toMatchObject({
    duration: { value: 418400 },
    target: { valueRange: { min: 0.24, max: 0.3 } },
  });
});

// A single value is widened by 5% on both sides before conversion: 90 rpm becomes 85.5 to 94.5,
// which is 1.425 to 1.575 per second. The range 199 to 201 is widened around its middle, while 162
// to 168 is wide enough to stay.
test.each<[string, WorkoutTarget, [min: number, max: number]]>([
  ['a single power', aim('power', 200, 200), [190, 210]],
  ['a single cadence', aim('cadence', 90, 90), [1.425, 1.575]],
  ['a single heart rate', aim('hr', 150, 150), [2.375, 2.625]],
  ['a single pace', aim('pace', 5, 5), [0.285, 0.315]],
  ['a single speed', aim('speed', 36, 36), [9.5, 10.5]],
  ['a range of almost a single value', aim('power', 199, 201), [190, 210]],
  ['a narrow zone', aim('hr', 162, 168), [2.7, 2.8]],
  ['an open zone', aim('power', 0, 200), [0, 200]],
  ['only a lowest value', aim('power', 200), [200, 9999]],
  ['a highest value of 0, which means none', aim('power', 200, 0), [200, 9999]],
])('the watch gets %s with limits that an athlete can keep within', (_, target, limits) => {
  const steps = [Object.freeze(step('interval', { target: Object.freeze(target) }))];
  const { min, max = 0 } = withSiUnits({ name: '', steps }).steps[0]!.target!.valueRange!;
  // Rounding hides floating-point noise from the divisions and multiplications.
  expect([min, max].map((value) => Number(value.toFixed(6)))).toEqual(limits);
});

test.each<[string, WorkoutTarget[], string, string]>([
  ['Force', [aim('cadence', 50, 60)], 'Ride', 'Force 50-60 rpm'],
  ['', [aim('power', 357), aim('cadence', 90, 90)], 'Ride', 'Interval > 357 W 90 rpm'],
  ['Endurance in the hills', [aim('power', 0, 131)], 'Ride', 'Endurance in the hill < 131 W'],
  ['Crawl', [aim('pace', 18.333, 20)], 'Swim', 'Crawl 1:50-2:00/100m'],
  ['Fast', [aim('pace', 4, 4.5)], 'Run', 'Fast 4:00-4:30/km'],
  ['🚴 Très facile, en dessous du seuil', [], 'Ride', 'Tres facile, en dessous du se'],
])('the watch text for "%s" includes the targets that it can’t monitor', (text, also, sport, shown) => {
  const { steps } = JSON.parse(
    workoutSource({ name: '', steps: [step('interval', { text, also })] }, { sport }, null),
  );
  // The extra targets end up in the text alone: neither `also` nor a `target` is left in the step.
  expect(steps).toEqual([{ type: { typeName: 'interval' }, text: shown }]);
});

test('heart rates are converted to the watch’s maximum where both are known, and an open limit stays open', () => {
  const inBeats = (maxHr: number | undefined, watch: { maxHr: number; restHr: number } | null) => {
    const steps = [[0, 130], [151, 165], [176]].map(([min = 0, max]) =>
      step('interval', { target: aim('hr', min, max) }),
    );
    const source = workoutSource({ name: '', steps }, { maxHr }, watch && { ...watch, male: true });
    return JSON.parse(source).steps.map(({ target }: { target: WorkoutTarget }) => {
      const { min, max = 0 } = target.valueRange!;
      // Anything from 9 beats per second, or 540 per minute, must come from the 9999 that stands
      // for a missing upper limit.
      return [min, max].map((perSecond) => (perSecond < 9 ? Math.round(60 * perSecond) : 'open'));
    });
  };
  const watch = { maxHr: 185, restHr: 50 };
  // The share of the range from rest to maximum is kept: 130 is 80/140 of the way from 50 to 190,
  // and the same share of 50 to 185 gives 127. A lower limit of 0 is left alone, since the formula
  // would turn it into about 2.
  expect(inBeats(190, watch)).toEqual([
    [0, 127],
    [147, 161],
    [172, 'open'],
  ]);
  for (const known of [inBeats(undefined, watch), inBeats(190, null)]) {
    expect(known).toEqual([
      [0, 130],
      [151, 165],
      [176, 'open'],
    ]);
  }
});
