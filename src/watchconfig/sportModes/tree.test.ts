/*
 * Checks that decoding a region and encoding it again loses nothing, and that a region with
 * anything the tree can't express is recognised. Most images come from the virtual watch's own
 * encoder, and some tests overwrite a few of their bytes. The rest build small trees or bytes by
 * hand to check sizes, names and refusals.
 */
import { expect, test } from 'vitest';
import { type Codename, watchModels } from '../../virtual/watch/models.ts';
import { encodeSportModes } from '../../virtual/watch/sportModeRegion.ts';
import { encodeBody, encodeRegion, reEncodesExact } from './encodeTree.ts';
import { type CustomModesTree, decode } from './tree.ts';

/**
 * Fills the rest of the region with 255, as `encodeRegion` does, so that whole images can be
 * compared. The fixed time gives the same bytes in each run.
 */
function imageOf(codename: Codename): Uint8Array {
  const image = new Uint8Array(12288).fill(255);
  image.set(encodeSportModes(watchModels[codename], Date.UTC(2026, 5, 15)));
  return image;
}

const empty: CustomModesTree = { formatType: 2, exercise_modes: [], sport_modes: [] };

test.each(['Emu', 'Kaka', 'Loon'] as const)(
  'the sport modes of %s stay the same byte for byte when they are decoded and encoded',
  (model) => {
    const image = imageOf(model);
    expect(reEncodesExact(image)).toBe(true);
    expect(encodeRegion(decode(image))).toEqual(image);
  },
);

test('a mode is read with its raw numbers, its screens, apps and menu entries', () => {
  const { exercise_modes, sport_modes } = decode(imageOf('Emu'));
  const [run] = exercise_modes;
  expect(run).toMatchObject({
    Settings: {
      Name: 'Running',
      ActivityID: 3,
      CustomModeID: 1,
      UseHw: 259,
      Autolap: 1000,
      IntTimerCount: 99,
    },
    Rules: [{ RuleIdx: 0, UseRule: false, LogRule: false }],
  });
  // The length exists in the first slot only. The sixth differs from the middle four by its flags.
  expect(run?.Settings?.IntervalSlots.map(({ Flags, Len }) => [Flags, Len])).toEqual([
    [0, 0],
    ...Array(4).fill([0, undefined]),
    [255, undefined],
  ]);
  expect(run?.Displays[0]).toEqual({
    Template: 260,
    Type: 10,
    Fields: [
      { Index: 0, Type: 10, Shortcuts: [] },
      { Index: 1, Type: 28, Shortcuts: [] },
      { Index: 2, Type: 0, Shortcuts: [5, 1] },
    ],
  });
  // The legs are positions in `exercise_modes`, so the last one, 0, is “Running”.
  expect(sport_modes.at(-1)).toMatchObject({ Name: 'Triathlon', ActivityID: 19, Exercises: [5, 2, 0] });
});

// In each case, `found` and `put` have the same length and differ in one byte, so nothing else in
// the region moves.
test.each<[what: string, found: number[], put: number[]]>([
  ['an unknown tag', [0xff, 0x01, 8, 0], [0xfe, 0x01, 8, 0]],
  ['a menu entry without its order', [0xfe, 0x02, 4, 0], [0xfd, 0x02, 4, 0]],
  ['a flag that is neither 0 nor 1', [0x0d, 0x01, 6, 0, 0, 0, 0, 0], [0x0d, 0x01, 6, 0, 0, 0, 2, 0]],
  ['something after the last mode', [0xff, 0xff, 0xff, 0xff], [0xff, 0xff, 0xff, 0]],
])('a region with %s isn’t fully understood', (_, found, put) => {
  const image = imageOf('Emu');
  // The first place where all the bytes of `found` follow one another.
  const at = image.findIndex((_, start) => found.every((byte, i) => image[start + i] === byte));
  image.set(put, at);
  expect(reEncodesExact(image)).toBe(false);
});

test('a region always has its full size, and what doesn’t fit is refused', () => {
  // Tags and lengths are stored low byte first. The root has tag 3 and length 14. In it are list
  // 0x100 with 6 bytes, which hold tag 0x10b with the format type 2, and the empty list 0x200.
  // With the root's own 4 bytes, that makes 18.
  const body = [3, 0, 14, 0, 0, 1, 6, 0, 11, 1, 2, 0, 2, 0, 0, 2, 0, 0];
  expect([...encodeRegion(empty, 20)]).toEqual([...body, 255, 255]);
  expect(encodeRegion(empty)).toHaveLength(12288);
  // One byte less than the 18 that the body needs.
  expect(() => encodeRegion(empty, 17)).toThrow('no room for that');
  expect(() => decode(Uint8Array.of(255, 255, 255, 255))).toThrow('can’t be understood');
});

// Byte 0xa4 is read as “€”, so both spellings come back the same. Characters that can't be stored
// become “?”, and a name is cut after 64.
test.each([
  ['5 €', '5 €'],
  ['5 \xa4', '5 €'],
  ['Ωmega', '?mega'],
  ['Žluť', 'Žlu?'],
  ['a'.repeat(70), 'a'.repeat(64)],
])('the name %j is stored as %j', (Name, kept) => {
  // The missing order is written as 0, so null doesn't survive a round trip.
  const tree = { ...empty, sport_modes: [{ Name, ActivityID: 3, Exercises: [], Order: null, AppMeta: 0 }] };
  expect(decode(encodeBody(tree)).sport_modes).toEqual([
    { Name: kept, ActivityID: 3, Exercises: [], Order: 0, AppMeta: 0 },
  ]);
});

test('a mode needs its six interval slots', () => {
  const tree = decode(imageOf('Emu'));
  tree.exercise_modes[0]!.Settings!.IntervalSlots.pop();
  expect(() => encodeBody(tree)).toThrow('expected 6 interval slots, got 5');
});
