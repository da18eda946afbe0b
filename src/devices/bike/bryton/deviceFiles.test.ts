/*
 * Checks the code that changes the profile and the screens file, working on bytes alone, without a
 * device. The common demand is that a change touches just its own place: the profile tests list
 * the positions that differ, and the screen tests undo their changes and expect the first file
 * again. The rest are refusals, recognised by their messages.
 */
import { expect, test } from 'vitest';
import { sameBytes } from '../../../base/bytes.ts';
import { gridFile, profileFile } from '../../../virtual/bike/brytonFiles.ts';
import { type GridPatch, parseGrid, patchGrid } from './gridFile.ts';
import { type ProfileChanges, readBrytonProfile, writeBrytonProfile } from './profileFile.ts';
import { gridPatches, withShown } from './screenEdits.ts';

/**
 * Lists the positions whose value differs. It walks `before`, so bytes added past its end wouldn't
 * show.
 */
const changedAt = (before: Uint8Array, after: Uint8Array) =>
  [...before.keys()].filter((at) => before[at] !== after[at]);

// 600.4 is stored as 600, which is too large for one byte and changes two. The maximum HR is kept
// in two places, and both have to follow.
test.each<[ProfileChanges, number[]]>([
  [{ ftp: 600.4 }, [3349, 3350]],
  [{ maxHr: 186 }, [2338, 3259]],
  [{ weight: 72.5 }, [2332]],
  [{}, []],
])('%j changes the profile only at %j', (changes, places) => {
  const before = profileFile();
  const after = writeBrytonProfile(before, changes);
  expect(changedAt(before, after)).toEqual(places);
  // The expected values as read back: the FTP is a whole number, while a weight of 72.5 keeps its
  // half.
  const rounded = Object.entries(changes).map(([name, value]) => [name, name === 'ftp' ? 600 : value]);
  expect(readBrytonProfile(after)).toEqual({
    ...readBrytonProfile(before),
    ...Object.fromEntries(rounded),
  });
});

// 29.6 is refused although it would round to 30, and 600.5 would round past the limit. NaN needs
// its own case because comparisons with it are false. Where an entry with a bad value comes before
// an unknown one, the bad value is reported.
test.each([
  [{ ftp: 700 }, 'ftp=700 out of [30,600]'],
  [{ ftp: 29.6 }, 'ftp=29.6 out of [30,600]'],
  [{ ftp: 600.5 }, 'ftp=600.5 out of [30,600]'],
  [{ weight: Number.NaN }, 'weight=NaN out of'],
  [{ gender: 1, foo: 1 }, 'unknown profile field foo'],
  [{ age: 200, foo: 1 }, 'age=200 out of'],
])('%j is refused: %s', (changes, message) =>
  expect(() => writeBrytonProfile(profileFile(), changes)).toThrow(message),
);

test('a profile of unexpected length is left alone', () =>
  expect(() => writeBrytonProfile(new Uint8Array(6694), {})).toThrow('Profile.bin is 6694 B, expected 6695'));

const latin = (bytes: Uint8Array) => String.fromCharCode(...bytes);
/**
 * A byte array keeps the lowest eight bits of a number, so this suits text with letter codes up to
 * 255.
 */
const bytesOf = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0));

test('data screens are read as the device has them', () => {
  const screens = parseGrid(gridFile());
  expect(screens.map(({ title, count, enabled, fixed }) => [title, count, enabled, fixed])).toEqual([
    ['Data 1', 4, 2, true],
    ['Data 2', 6, 1, false],
    ['Data 3', 3, 0, false],
    ['Lap 1', 4, 1, false],
    ['Follow Track', 2, 1, false],
  ]);
  // This screen shows six fields, yet its layout for two is read as well, because each size keeps
  // its own choice.
  expect(screens[1]).toMatchObject({ sizes: [2, 3, 4, 5, 6, 8], layouts: { 2: [29, 28] } });
});

// The second row encodes the text anew and gives it three zero bytes as its tail. The third puts
// the byte order mark right before the first section's header, which must still be recognised.
test.each([
  ['Latin-1', gridFile()],
  ['UTF-8', new TextEncoder().encode(`${latin(gridFile()).replace(/\0+$/, '')}\0\0\0`)],
  ['UTF-8 with a byte order mark', new TextEncoder().encode(`\ufeff${/\[Page1.*/s.exec(latin(gridFile()))}`)],
])('a change in a file in %s leaves every other byte as it was', (_, file) => {
  const fields = [2, 5, 8, 24];
  // Patches build on each other: the second gives screen 2 two fields, so the third must bring
  // exactly two. Code 0 is a real field, Calories.
  const after = patchGrid(file, [
    { page: 1, fields },
    { page: 2, count: 2 },
    { page: 2, fields: [81, 0], enabled: 0 },
  ]);
  expect(parseGrid(after)[0]).toMatchObject({ layouts: { 4: fields } });
  expect(parseGrid(after)[1]).toMatchObject({ count: 2, enabled: 0, layouts: { 2: [81, 0] } });
  // The fields of screen 2 go back before its count, since they belong to the layout of the
  // current size, still 2 here.
  const back = patchGrid(after, [
    { page: 1, fields: [2, 5, 8, 21] },
    { page: 2, fields: [29, 28], enabled: 1 },
    { page: 2, count: 6 },
  ]);
  expect(sameBytes(back, file)).toBe(true);
});

test('a screen with values that aren’t numbers is left alone while others change', () => {
  // `type=?` parses to NaN, which doesn't equal itself, so a plain comparison would report a
  // change in the untouched screen.
  const text =
    '[Page1_Cycling]\ntype=?\n2-1=2\n2-2=5\nisEnabled=\n[Page2_Cycling]\ntype=2\n2-1=2\n2-2=5\nisEnabled=1';
  const [odd, sound] = parseGrid(bytesOf(text));
  expect(gridPatches([odd!, sound!], [odd!, withShown(sound!, false)])).toEqual([{ page: 2, enabled: 0 }]);
});

/**
 * Screen 7 lacks the type and screen 8 the isEnabled key. `patchGrid` replaces lines but doesn't
 * add them, so both are refused.
 */
const noType = '[Page7_Cycling]\n2-1=2\n2-2=5\n[Page8_Cycling]\ntype=2\n2-1=2\n2-2=5\n';
test.each<[string, GridPatch, string?]>([
  ['no screen 9 on this device', { page: 9 }],
  ["screen 1: 7 fields isn't a layout it has", { page: 1, count: 7 }],
  ['screen 2: 6 fields expected', { page: 2, fields: [1, 2, 3, 4] }],
  ['screen 1: unknown field id 6', { page: 1, fields: [2, 5, 8, 6] }],
  ['screen 1 is always shown on the device', { page: 1, enabled: 0 }],
  ['enabled must be 0 or 1', { page: 2, enabled: 2 }],
  ['screen 7 has no type key', { page: 7, enabled: 1 }, noType],
  ['screen 8 has no isEnabled key', { page: 8, enabled: 1 }, noType],
])('refused: %s', (message, patch, text) => {
  const file = text ? bytesOf(text) : gridFile();
  expect(() => patchGrid(file, [patch])).toThrow(message);
});
