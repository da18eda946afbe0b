/*
 * Checks the decoder against a region that is built by hand, byte by byte. The small helpers nest
 * tags the way the watch stores them, independently of the app's own encoder, so a mistake shared
 * by encoder and decoder can't hide here. The last tests cover refused input and the letters
 * allowed in a name.
 */
import { expect, test } from 'vitest';
import { decode } from './decode.ts';
import { fieldTypeLabel } from './fieldTypes.ts';
import { inWatchLetters } from './region.ts';

const u16 = (...values: number[]) => values.flatMap((value) => [value & 255, value >> 8]);
/**
 * A tag is its id, the byte length of its payload and the payload, so an outer tag can only be
 * built once its content is complete.
 */
const tag = (id: number, ...payload: number[]) => [...u16(id, payload.length), ...payload];
const name = (text: string) => {
  const field = Array(64).fill(0);
  for (let at = 0; at < text.length; at++) field[at] = text.charCodeAt(at);
  return field;
};
const display = (template: number, type: number, ...fields: number[]) =>
  tag(262, ...tag(263, ...u16(template, type)), ...fields);

test('modes, their screens and the menu are read', () => {
  // The id of the mode is stored as two halves, low one first: 5 and 0x8000 make 0x80000005, which
  // is 2147483653. The byte 0xa4 must come out as €.
  const settings = [...name('Run \xa4'), ...u16(3, 5, 0x8000, 65), ...Array(66).fill(0)];
  const shortcuts = tag(
    264,
    ...tag(265, ...u16(1, 0)),
    ...[16, 1, 65534].flatMap((type) => tag(266, ...u16(type))),
  );
  const mode = tag(
    257,
    ...tag(259, ...settings),
    ...tag(261, ...display(256, 10, ...shortcuts), ...display(336, 4), ...display(295, 10)),
  );
  const menuEntry = (text: string) =>
    tag(528, ...tag(533, ...name(text)), ...tag(531, ...u16(3)), ...tag(532, ...u16(0)));
  // The second menu entry has an empty name and must be missing from the view. The first also
  // loses nothing by it.
  const root = tag(
    3,
    ...tag(256, ...tag(267, ...u16(2)), ...mode),
    ...tag(512, ...menuEntry('Run'), ...menuEntry('')),
  );
  // The 255 bytes after the root stand for the unused rest of the region and must be ignored.
  const view = decode(Uint8Array.from([...root, 255, 255, 255, 255, 255]));

  expect(view.sportModes).toEqual([{ name: 'Run', activityId: 3, legs: [0] }]);
  const [run] = view.exerciseModes;
  expect(run?.settings).toMatchObject({ name: 'Run €', activityId: 3, customModeId: 2147483653, useHw: 65 });
  // The third screen keeps number 3 because built-in screens are counted too, though they get no
  // number themselves. Its template 295 has no known name, so it is shown in hex as 0x0127.
  expect(
    run?.displays.map(({ isBuiltIn, screenNumber, templateLabel }) => [
      isBuiltIn,
      screenNumber,
      templateLabel,
    ]),
  ).toEqual([
    [false, 1, 'Screen 1'],
    [true, undefined, 'Screen 50 - Map Draw'],
    [false, 3, '0x0127'],
  ]);
  expect(run?.displays[0]?.fields[0]?.typeLabel).toBe('Compass Direction, Day time, MT_NONE');
  expect(fieldTypeLabel('PID_RUNNER_GPS_TEMPLATE_1G_GRAPH')).toBe('Screen 1G - Graph');
});

test.each([[[3, 0]], [[255, 255, 255, 255]]])('other bytes are refused: %j', (bytes) =>
  expect(() => decode(Uint8Array.from(bytes))).toThrow('can’t be understood'),
);

test('a name is reduced to the letters that the watch has', () => {
  expect(inWatchLetters('🚴 Łódź – Žižkov, 5 €')).toBe('Lódz - Žižkov, 5 €');
});
