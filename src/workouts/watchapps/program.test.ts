/*
 * Checks edits to the code of compiled programs: inserting and deleting bytes, refusing malformed
 * code, and adding light calls to guided workouts. Small hand-written instruction lists make the
 * jump arithmetic visible, and the expected arrays are the resulting code. The tests of lights
 * rest on the same splicing, so their positions shift by the bytes inserted earlier in the code.
 */
import { describe, expect, test } from 'vitest';
import { guidedProgram, ruleProgram } from '../../virtual/watch/ruleProgram.ts';
import { addLights, guidanceSites, type LightChoices, lightIfStep } from './lights.ts';
import { callBytes, callSites, layout, splice, validate } from './program.ts';

const END = 31;
const codeOf = (program: Uint8Array) => [...program.subarray(layout(program).code)];
/** Returns instructions that do nothing of interest. */
const idle = (count: number) => new Array<number>(count).fill(2);

describe('splicing', () => {
  test('bytes are inserted before an instruction, and the length stays even', () => {
    const program = ruleProgram([END], 7);
    expect(codeOf(program)).toEqual([END, 0]);
    // Seven bytes of call plus the end make eight, so the old filler has to go. Six idle bytes
    // plus the end make seven, so the next case needs a filler again.
    expect(codeOf(splice(program, 0, 0, callBytes(28)))).toEqual([33, 28, 0, 0, 0, 0, 0, END]);
    expect(codeOf(splice(program, 0, 0, idle(6)))).toEqual([...idle(6), END, 0]);
    expect(codeOf(program)).toEqual([END, 0]);
  });

  test('jumps across the change keep their targets', () => {
    // The first jump goes from 0 to 5, which is the second jump, and that one goes from 5 to 8.
    const code = [13, 5, 0, 2, 3, 13, 3, 0, 4, END];
    // Position 4 lies between the first jump and its target, so its offset grows from 5 to 7. The
    // second jump moves as a whole and keeps its offset of 3.
    expect(codeOf(splice(ruleProgram(code, 1), 4, 0, idle(2)))).toEqual([
      ...[13, 7, 0, 2, 2, 2, 3, 13, 3, 0, 4, END],
    ]);
    // A jump to the position of the change leads to the inserted code.
    expect(codeOf(splice(ruleProgram(code, 1), 5, 0, idle(2)))).toEqual([
      ...[13, 5, 0, 2, 3, 2, 2, 13, 3, 0, 4, END],
    ]);
    // Bytes 3 and 4 go. The target at 5 is the first byte after them, so the jump is allowed and
    // its offset shrinks from 5 to 3.
    expect(codeOf(splice(ruleProgram(code, 1), 3, 2))).toEqual([13, 3, 0, 13, 3, 0, 4, END]);
  });

  test.each([
    ['something that isn’t a program', Uint8Array.of(1, 2), 'not an IAMRULE binary'],
    [
      'a truncated program',
      ruleProgram([2, 2, 2, END], 1).slice(0, -1),
      'code section (58+4) does not end at EOF (61)',
    ],
    ['an unknown instruction', ruleProgram([15, END], 1), 'unknown/truncated opcode 0xf at code+0'],
    ['a truncated instruction', ruleProgram([144, 0, 0, END], 1), 'opcode 0x90 at code+0'],
    ['a jump into an instruction', ruleProgram([13, 4, 0, 16, 0, END], 1), 'jump at code+0 -> 4 is not'],
    ['code without an end', ruleProgram([2, 0], 1), 'code does not end with `end`'],
  ])('%s is refused', (_, program, message) => {
    expect(() => validate(program)).toThrow(message);
  });

  // The jump at 0 leads to 5. Deleting bytes 3 to 5 takes away its target, and deleting bytes 0 to
  // 2 takes away the jump but leaves the target behind.
  test.each([
    ['a position past the end', 9, 0, 'code+9 is not an instruction start'],
    ['removing the target of a jump', 3, 3, 'jump at code+0 lands inside the deleted range'],
    ['removing a jump, but not its target', 0, 3, 'jump at code+0 leaves the deleted range'],
  ])('%s is refused', (_, at, count, message) => {
    expect(() => splice(ruleProgram([13, 5, 0, 2, 2, 2, 2, 2, END], 1), at, count)).toThrow(message);
  });
});

describe('lights in guided workouts', () => {
  const lights = (changes: Partial<LightChoices>): LightChoices => ({
    onStepStart: [],
    onLimits: [],
    onFinish: false,
    ...changes,
  });

  test('a light during some steps tests for each of them', () => {
    // Steps 1 and 3 are tested once each, in ascending order, as the floats 1.0 (128, 63) and 3.0
    // (64, 64). The jump's offset of 10 skips its own 3 bytes and the 7 of the call.
    expect([...lightIfStep(5, [3, 1, 3], 6)]).toEqual([
      ...[20, 5, 0, 144, 0, 0, 128, 63, 9, 20, 5, 0, 144, 0, 0, 64, 64, 9, 12],
      ...[22, 10, 0, 33, 28, 0, 0, 0, 0, 0],
    ]);
    // With all three steps chosen, no test is needed and the bare call remains.
    expect([...lightIfStep(5, [2, 0, 1], 3)]).toEqual(callBytes(28));
    expect(lightIfStep(5, [], 3)).toHaveLength(0);
  });

  test('each chosen place gets its light once', () => {
    const program = guidedProgram(4, 7);
    const sites = guidanceSites(program);
    expect(sites).toMatchObject({ slot: 5, total: 4, stepStart: 28, limits: 43, finish: 60 });
    const choices = lights({ onStepStart: [0, 1, 2, 3], onLimits: [1], onFinish: true, expectedTotal: 4 });
    const [lit, added] = addLights(program, choices);
    expect(added).toBe(3);
    // The light at the step start goes in at 28. The one for the limits follows 7 bytes of that
    // call, the 15 bytes between the two places, and 12 bytes of its own test. The finish at 60
    // moves by 7 for the first light and 19 for the second.
    expect(callSites(lit, 28)).toEqual([28, 28 + 7 + 15 + 12, 60 + 7 + 19]);
    // Adding the same lights again finds them in place and changes nothing.
    expect(addLights(lit, choices)).toEqual([lit, 0]);
  });

  test.each([
    [
      'another number of steps',
      guidedProgram(7, 1),
      { expectedTotal: 6 },
      'workout has 6 steps, binary runs 7',
    ],
    ['another template', ruleProgram([END], 1), {}, 'not the guided-workout template this code knows'],
    ['half a step', guidedProgram(2.5, 1), {}, 'guidance display calls not where expected'],
  ])('%s is refused', (_, program, changes, message) => {
    expect(() => addLights(program, lights({ onFinish: true, ...changes }))).toThrow(message);
  });
});
