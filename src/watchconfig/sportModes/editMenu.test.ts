/*
 * Exercises the menu edits on trees held in memory, with no watch involved. Each test starts from
 * trees that the operations themselves have built, so createSportMode has to work before the other
 * results mean anything. Some tests look at the resulting tree, one at its encoded size, and a
 * table goes through the refusals.
 */
import { beforeEach, expect, test } from 'vitest';
import { installTestPhone } from '../../phone/test/testPhone.ts';
import {
  createMultisport,
  createSportMode,
  deleteMultisport,
  deleteSportMode,
  editMultisport,
  LimitError,
} from './editMenu.ts';
import { encodeBody } from './encodeTree.ts';
import { summarise } from './menuSummary.ts';
import type { CustomModesTree } from './tree.ts';
import { maxDisplaysForVariant, SPORT_MODE_ROWS } from './variants.ts';

// The test phone has to be there before an edit runs, since the edits take their language and,
// without `now`, their time from the phone.
beforeEach(() => void installTestPhone());

const empty: CustomModesTree = { formatType: 2, exercise_modes: [], sport_modes: [] };
const now = 1_800_000_000;
const named = (...names: string[]) => names.map((name) => ({ name }));
/**
 * at(-1) takes the last state, in which the mode has both its screens and its menu entry, and the
 * next mode is added to that.
 */
const withModes = (...names: string[]) =>
  names.reduce((tree, name) => createSportMode(tree, name, 3, { now }).at(-1)!, empty);
const withMulti = (tree: CustomModesTree, name: string, ...legs: string[]) =>
  createMultisport(tree, name, 2, named(...legs), { now })[0]!;
/**
 * Maps each menu name to its leg positions, which makes shifted positions easy to compare.
 */
const legsOf = ({ sport_modes }: CustomModesTree) =>
  Object.fromEntries(sport_modes.map(({ Name, Exercises }) => [Name, Exercises]));

const abc = withModes('A', 'B', 'C');
const full = withModes(...'ABCDEFGHIJ');

test('a new mode is written in three steps, with free numbers and the defaults of its sport', () => {
  const gap = structuredClone(abc);
  // The ids are now 1, 2 and 4, so the new mode has to fill the gap with 3.
  gap.exercise_modes[2]!.Settings!.CustomModeID = 4;
  const steps = createSportMode(gap, 'Run', 3, { now, accelerometer: true });
  const sizes = [gap, ...steps].map((tree) => encodeBody(tree).length);
  // The first step adds 158 bytes: 4 for the mode's header, 4 + 138 for its settings and 4 + 8 for
  // its timestamps. The last adds a menu entry of 100: 4 for the header, 68 for the name, 6 each
  // for activity and leg, 8 each for order and time.
  expect(sizes.slice(1).map((size, at) => size - sizes[at]!)).toEqual([158, 448, 100]);
  expect(steps[2]?.exercise_modes.at(-1)).toMatchObject({
    Settings: { Name: 'Run', CustomModeID: 3, UseHw: 263, GpsPowerMode: 1, IntTimerCount: 99 },
    AppMeta: { Timestamp1: now, Timestamp2: now + 2 },
  });
  // Three modes precede it, so its leg is position 3, counted from 0, while its order is 4,
  // counted from 1.
  expect(steps[2]?.sport_modes.at(-1)).toEqual({
    Name: 'Run',
    ActivityID: 3,
    Exercises: [3],
    Order: 4,
    AppMeta: now + 4,
  });
  // The input tree must stay as it was.
  expect(gap.exercise_modes).toHaveLength(3);
});

// Each row triggers one refusal. Since the checks run in a fixed order, the input has to pass
// those before it: the full tree has no multisport mode, for instance, so that it reaches the
// check for room.
test.each<[string, () => unknown]>([
  ['The watch holds 10 sport modes', () => createSportMode(full, 'K', 3)],
  [
    'The watch holds 5 sport modes',
    () => createSportMode(withModes(...'ABCDE'), 'F', 3, { variant: 'Jabiru' }),
  ],
  ['A sport mode needs a name', () => createSportMode(abc, '', 3)],
  ['too long for the watch', () => createSportMode(abc, 'a'.repeat(17), 3, { variant: 'Loon' })],
  ['too long for the watch', () => createSportMode(abc, `${'a'.repeat(62)}é`, 3)],
  ['A sport mode named “A” already exists', () => createSportMode(abc, 'A', 3)],
  ['activity 2 is a multisport container', () => createSportMode(abc, 'D', 2)],
  ['activity 55 has no defaults for variant Emu', () => createSportMode(abc, 'D', 55)],
  ['This watch has no multisport modes', () => createMultisport(abc, 'M', 2, [], { variant: 'Ibisbill' })],
  [
    'The watch holds 2 multisport modes',
    () => withMulti(withMulti(withMulti(abc, 'M', 'A', 'B'), 'N', 'A', 'B'), 'O', 'A', 'B'),
  ],
  ['The watch holds 10 sport modes', () => withMulti(full, 'M', 'A', 'B')],
  ['pick one of 2, 19, 61 (Multisport', () => createMultisport(abc, 'M', 3, named('A', 'B'))],
  ['A mode named “A” already exists', () => withMulti(abc, 'A', 'A', 'B')],
  ['no sport mode named “X”', () => withMulti(abc, 'M', 'A', 'X')],
  ['takes 2 to 6 sports', () => withMulti(abc, 'M', 'A')],
  ['takes 2 to 6 sports', () => withMulti(abc, 'M', ...'ABCABCA')],
  ['“A” is part of M: delete', () => deleteSportMode(withMulti(abc, 'M', 'A', 'C'), { name: 'A' })],
  ['“A” is a single sport mode - use delete', () => deleteMultisport(abc, { name: 'A' })],
])('refused: %s', (message, edit) => {
  expect(edit).toThrow(LimitError);
  expect(edit).toThrow(message);
});

test('after a mode is deleted, the menu still opens the right ones', () => {
  // B was at position 1, so C moves from 2 to 1 and the legs of M go from [0, 2] to [0, 1].
  const [left] = deleteSportMode(withMulti(abc, 'M', 'A', 'C'), { name: 'B' });
  expect(legsOf(left!)).toEqual({ A: [0], C: [1], M: [0, 1] });
});

test('a multisport mode can get a new name, kind and legs', () => {
  const tree = withMulti(abc, 'M', 'A', 'C');
  const [edited] = editMultisport(
    tree,
    { name: 'M' },
    { newName: 'N', activityId: 19, legs: named('C', 'B'), now },
  );
  // The legs follow the order in which they were asked for, not that of the tree.
  expect(edited?.sport_modes.at(-1)).toMatchObject({ Name: 'N', ActivityID: 19, Exercises: [2, 1] });
  expect(() => editMultisport(tree, { name: 'M' }, { newName: 'A' })).toThrow('“A” already');
  expect(() => editMultisport(tree, { name: 'A' }, {})).toThrow('not a multisport mode');
});

test('the menu is listed in the watch’s order, with the model’s limits', () => {
  const tree = withMulti(abc, 'M', 'A', 'C');
  // The orders are now null, 2, 3 and 2. The entry without one comes first, and B stays ahead of M
  // because equal orders keep the order of the tree.
  Object.assign(tree.sport_modes[0]!, { Order: null });
  Object.assign(tree.sport_modes[3]!, { Order: 2 });
  const summary = summarise(tree, 'Jabiru');
  // The multisport mode is counted even though this model allows none.
  expect(summary).toMatchObject({ used: 4, maxUsed: 5, multi: 1, maxMulti: 0 });
  expect(summary.modes.map(({ name, legs, usedBy }) => [name, legs, usedBy])).toEqual([
    ['A', [], ['M']],
    ['B', [], []],
    ['M', ['A', 'C'], []],
    ['C', [], ['M']],
  ]);
});

test('a codename without a row counts as an Ambit3 Peak', () => {
  expect(Object.keys(SPORT_MODE_ROWS.activityDefaults.Emu!)).toHaveLength(79);
  expect(summarise(empty, 'Zz')).toMatchObject({ maxUsed: 10, maxMulti: 2 });
  expect(['Loon', 'Kaka', undefined].map(maxDisplaysForVariant)).toEqual([4, 8, 8]);
});
