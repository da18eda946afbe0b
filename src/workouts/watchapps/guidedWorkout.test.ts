/*
 * Checks how a workout's steps are written out and matched with a program's lights, how a
 * program's rule id is changed, and how ids are made unique across the entries of a watch. The
 * programs come from the simulated watch, where `guidedProgram` takes the number of steps and then
 * the id.
 */
import { expect, test } from 'vitest';
import type { WorkoutStep } from '../../library/workouts/workoutSchema.ts';
import { guidedProgram, readRule, ruleProgram } from '../../virtual/watch/ruleProgram.ts';
import { buildAppsRegion, decodeApps, entryChecksum } from './appsRegion.ts';
import { lightChoices, stepSequence, withLights } from './guidedWorkout.ts';
import { freeRuleId, programKey, restampRuleIds, ruleIdOf, withRuleId } from './ruleIds.ts';

const step = (typeName: string, more: Partial<WorkoutStep> = {}): WorkoutStep => ({
  type: { typeName },
  ...more,
});
const repeated = (value: number) => ({
  name: 'w',
  steps: [
    step('warmup'),
    { type: { typeName: 'repeatStart', value } },
    step('interval', { notify: { light: false, limitLight: true }, target: { targetName: 'hr' } }),
    step('recovery', { notify: { light: true, limitLight: true }, target: { targetName: 'none' } }),
    step('repeatEnd'),
    step('cooldown'),
  ],
});

test('repeats are written out, and lights match the steps', () => {
  // The warm-up and cool-down surround two steps per round: 2 + 2 * 3 = 8. A value of 2.5 counts
  // as 2 rounds, and 0 leaves out the repeated steps.
  expect([3, 2.5, 0].map((times) => stepSequence(repeated(times)).length)).toEqual([8, 6, 2]);
  // The order is warm-up 0, interval 1, recovery 2, interval 3, recovery 4, cool-down 5. A step
  // without `notify` lights up at its start. The recoveries ask for a limit light but have no
  // target, so they get none.
  expect(lightChoices(repeated(2))).toEqual({
    onStepStart: [0, 2, 4, 5],
    onLimits: [1, 3],
    onFinish: true,
    expectedTotal: 6,
  });
  expect(withLights(guidedProgram(6, 1), repeated(2))[1]).toBe(3);
  // Seven steps don't match the six of the workout, so the program comes back as it was, with 0.
  const other = guidedProgram(7, 1);
  expect(withLights(other, repeated(2))).toEqual([other, 0]);
});

test('a program’s id is changed in both places', () => {
  const program = guidedProgram(4, 7);
  const stamped = withRuleId(program, 3);
  // The result has no magic, whether or not the input had its 8 bytes. The key below ignores both
  // the magic and the id.
  expect(stamped).toEqual(guidedProgram(4, 3).slice(8));
  expect(withRuleId(program.slice(8), 3)).toEqual(stamped);
  expect(programKey(program)).toEqual(programKey(stamped));
  expect(readRule(program)).toEqual({ ruleId: 7, steps: 4 });
  for (const id of [0, 10, 2.5]) expect(() => withRuleId(program, id)).toThrow('must be 1..9');
  expect(() => withRuleId(ruleProgram([31], 12), 3)).toThrow('no single one-digit');
  // The lowest free id from 1 to 9 is chosen. Ids outside that range, such as 0 and 12, take up
  // nothing.
  expect(
    [
      [1, 2, 3],
      [2, 3],
      [0, 12],
      [1, 2, 3, 4, 5, 6, 7, 8, 9],
    ].map(freeRuleId),
  ).toEqual([4, 1, 1, undefined]);
});

test('guided workouts on the watch get unique ids, and apps keep theirs', () => {
  const apps = [
    { type: 0, ruleId: 2, activityId: 5 },
    { type: 1, ruleId: 2, activityId: 1 },
    { type: 1, ruleId: 4, activityId: 5 },
    { type: 1, ruleId: 4, activityId: 1 },
  ];
  const blocks = apps.map(({ type, ruleId, activityId }) => {
    const app = { binary: guidedProgram(3, ruleId), activityId, name: `n${ruleId}` };
    return decodeApps(buildAppsRegion([], app, type))[0]!;
  });
  const mended = restampRuleIds(blocks);
  // The app of type 0 keeps 2, so the first guided workout moves to 1. The next keeps 4, and the
  // last, which repeats it, gets 3, the lowest id still free.
  expect(mended.map(({ binary }) => ruleIdOf(binary))).toEqual([2, 1, 4, 3]);
  expect(mended.map(({ activityId }) => activityId)).toEqual([5, 1, 1, 1]);
  expect(mended.map(({ name }) => name)).toEqual(['n2', 'n2', 'n4', 'n4']);
  for (const { rawBlock, binary, marker } of mended) {
    // The id is part of the program that the checksum covers, so both the stored byte and `marker`
    // must be renewed.
    expect([rawBlock[2], marker]).toEqual([entryChecksum(binary), entryChecksum(binary)]);
    // The program without its magic starts at 3 + 29 + 8 = 40.
    expect(rawBlock.slice(40)).toEqual(binary);
  }
});
