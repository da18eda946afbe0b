/*
 * Checks the bytes of a planned move, the accepted base dates, and writing to a virtual watch. The
 * first two tests call the builders directly. The other two run the whole job against a plugged-in
 * watch and look at its memory afterwards, so their writes build on each other and their order
 * matters.
 */
import { expect, test } from 'vitest';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { plannedMoves } from '../../virtual/watch/appsMemory.ts';
import {
  buildTrainingItem,
  buildTrainingProgram,
  type MovesProgress,
  writePlannedMoves,
} from './plannedMoves.ts';

const move = { activityId: 3, durationMinutes: 60, intensity: 2, name: 'Long run' };
const date = { year: 2026, month: 12, day: 20 };

test('a planned move is written byte for byte', () => {
  // The header holds 2026 as 0xea 0x07, month 12, day 20, the signature, a count of 1 and the
  // marker. The item's 16 bytes of numbers and 24 bytes of name follow.
  expect([...buildTrainingProgram([buildTrainingItem(move)], date)]).toEqual([
    ...[0xea, 0x07, 0x0c, 0x14, 0x3c, 0x46, 0x50, 0x5a, 1, 0, 0xff, 0xff],
    ...[0, 0, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 60, 0, 2, 0],
    ...[0x4c, 0x6f, 0x6e, 0x67, 0x20, 0x72, 0x75, 0x6e, ...new Array(16).fill(0)],
  ]);
  // The name field starts at byte 16: € becomes 0xa4, and 中, which the watch's letters lack,
  // becomes a question mark (0x3f). The 32 characters are cut to 23, so byte 39 stays zero.
  const item = buildTrainingItem({ ...move, durationMinutes: -1, name: `€中${'x'.repeat(30)}` });
  expect([item.length, ...item.slice(12, 18), item[38], item[39]]).toEqual([
    40, 0xff, 0xff, 2, 0, 0xa4, 0x3f, 120, 0,
  ]);
});

test.each([
  [{ year: 2013, month: 1, day: 1 }, true],
  [{ year: 2099, month: 2, day: 31 }, true],
  [{ year: 2012, month: 12, day: 31 }, false],
  [{ year: 2026, month: 13, day: 1 }, false],
  [{ year: 2026, month: 1, day: 0 }, false],
])('%o is accepted as a base date: %s', (day, isFine) => {
  // The call is wrapped so that `toThrow` can catch the error. 31 February passes above because
  // month and day are checked separately.
  const build = () => buildTrainingProgram([], day);
  if (isFine) expect(build()).toHaveLength(12);
  else expect(build).toThrow(`out of the firmware's range: ${JSON.stringify(day)}`);
});

test('the watch gets as many moves as it has room for', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const watch = plugIn('Emu', { logs: [] });
  const progress: MovesProgress[] = [];
  const write = (count: number) => {
    const moves = Array.from({ length: count }, (_, dayOffset) => ({ ...move, dayOffset }));
    return phone.clock.during(writePlannedMoves(moves, date, (step) => progress.push(step)));
  };
  expect(await write(76)).toBe(true);
  expect(plannedMoves(watch)[1]).toMatchObject({
    title: 'Long run',
    about: 'Planned: 60 min on 2026-12-21',
  });
  // The 76 moves from the first write are recognised as duplicates, so this asks for 77 items in
  // total: 12 + 77 * 40 = 3092 bytes, against 3052 before.
  expect(await write(77)).toBe(false);
  port.unplug(watch);
  plugIn('Jabiru', { logs: [] });
  expect(await write(1)).toBe(false);
  expect(progress.filter(({ phase }) => phase === 'error')).toMatchObject([
    { error: 'The watch has no room for this. Nothing was written.' },
    { error: 'This watch has no calendar for planned workouts.' },
  ]);
});

test('moves planned from today on are kept without duplicates, and unreadable data is never overwritten', async () => {
  const { phone, plugIn } = phoneWithWatch();
  const watch = plugIn('Emu', { logs: [] });
  const write = (day: number, ...names: string[]) => {
    const moves = names.map((name, dayOffset) => ({ ...move, name, dayOffset }));
    return phone.clock.during(writePlannedMoves(moves, { ...date, day }, () => {}));
  };
  const planned = () => plannedMoves(watch).map(({ title, about }) => `${about.slice(-2)} ${title}`);
  await write(20, 'Past', 'Hills', 'Club');
  await write(21, 'Long run');
  await write(21, 'Long run');
  // Counted from the 21st, Past falls on day -1 and is dropped, while Hills moves from day 1 to 0
  // and Club from 2 to 1. Kept moves come before added ones.
  expect(planned()).toEqual(['21 Hills', '22 Club', '21 Long run']);
  const { base } = watch.model.regions.TrainingProgram!;
  // Breaks the first byte of the signature. The header is then neither erased nor valid, so the
  // write has to stop.
  watch.memory.write(base + 4, Uint8Array.of(1));
  const before = watch.memory.read(base, 200);
  expect(await write(21, 'Tempo')).toBe(false);
  expect(watch.memory.read(base, 200)).toEqual(before);
});
