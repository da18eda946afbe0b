/*
 * Drives the sport mode store against a simulated phone and a virtual watch. Before each test, a
 * new phone and a new store are made; most tests then call `lay`, which plugs in a watch and reads
 * it, since changes do nothing while no modes are held. Actions run inside `during`, which hands
 * their promise to the phone's clock. The outcome is checked in the held state, in the dialogs, in
 * the port's list of operations and, for some tests, in the watch's memory.
 */
import { beforeEach, expect, test } from 'vitest';
import { base64ToBytes, bytesToBase64 } from '../../base/bytes.ts';
import {
  BACKUPS_DIR,
  readCustomModesRaw,
  setBleTransportActive,
  writeCustomModesRaw,
} from '../../devices/watch/connector.ts';
import { linkedJob } from '../../devices/watch/watchJobs.ts';
import { sleep } from '../../phone/clock.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import type { Codename } from '../../virtual/watch/models.ts';
import { createVirtualWatch, deviceInfo, type VirtualWatch } from '../../virtual/watch/virtualWatch.ts';
import { applySportModeEdit } from './applyEdit.ts';
import type { ModeChanges } from './decode.ts';
import { longestName, newNameProblem } from './nameProblem.ts';
import { changeMode } from './patchRegion.ts';
import { createSportModes, type SportModes } from './sportModes.ts';

/**
 * `setting` and `modes` are replaced before each test. `watch` is not: it changes only when a test
 * or `lay` assigns it.
 */
let setting: PhoneWithWatch;
let watch: VirtualWatch;
let modes: SportModes;

/**
 * Opens the modes right after plugging in, because a change made while nothing is held returns
 * without an alert or a write.
 */
const lay = async (codename: Codename) => {
  watch = setting.plugIn(codename, { logs: [] });
  await during(modes.open());
};
/**
 * Takes only a `Promise<void>`, which is why tests that wait for several promises end with
 * `.then(() => {})`.
 */
const during = (work: Promise<void>) => setting.phone.clock.during(work);
/**
 * Usable only after a successful read. Tests that expect nothing to be held look at `modes.get()`
 * instead.
 */
const held = () => modes.get().held!;
/**
 * The exercise modes in the order of their positions. Multisport entries are found in `menu` only.
 */
const names = () => held().modes.map(({ settings }) => settings.name);
/**
 * Fails on a first-generation watch, whose `menu` is null.
 */
const menu = () => held().menu!.modes.map(({ name }) => name);
const lastAlert = () => setting.phone.dialogs.alerts.at(-1)?.message;
/**
 * Counts attempts, including those that the watch refuses. Writes to a first-generation watch's
 * region aren't counted under this name.
 */
const writes = () =>
  setting.port.control.operations().filter((name) => name === 'writeCustomModesRaw').length;

beforeEach(() => {
  setting = phoneWithWatch();
  modes = createSportModes();
});

test('a mode gets a new name, settings and field on the watch', async () => {
  await lay('Emu');
  await during(modes.changeMode(0, { name: 'Course à pied' }));
  await during(modes.changeMode(0, { hrLow: 130, hrHigh: 170, hrLimitsUse: 1 }));
  await during(modes.changeFieldType(0, 1, 0, 33));
  // Each of the three changes was saved, because the toast comes only after the write and the
  // reading that follows it.
  expect(setting.phone.dialogs.toasts).toHaveLength(3);

  // Drops the held modes first, so the expectations below rest on a new read, not on the state
  // shown while writing.
  await during(modes.open());
  // `autolap` wasn't among the changes and has to keep its value.
  expect(held().modes[0]?.settings).toMatchObject({ hrLow: 130, hrHigh: 170, hrLimitsUse: 1, autolap: 1000 });
  expect(held().modes[0]?.displays[1]?.fields[0]?.typeLabel).toBe('Ascent');
  expect([names()[0], menu()[0]]).toEqual(['Course à pied', 'Course à pied']);
  // The last menu entry stores its legs as positions. Its last leg is position 0, so it shows the
  // new name without being edited itself.
  expect(held().menu?.modes.at(-1)?.legs.at(-1)).toBe('Course à pied');
});

test('single and multisport modes are created and deleted', async () => {
  await lay('Emu');
  await during(modes.remove({ name: 'Home trainer' }));
  await during(modes.removeMultisport({ name: 'Triathlon' }));
  await during(modes.create('Yoga', 10));
  // The same mode may serve as more than one leg.
  const legs = ['Yoga', 'Running', 'Yoga'].map((name) => ({ name }));
  await during(modes.createMultisport('Strange day', 61, legs));
  expect(held().menu).toMatchObject({ used: 9, maxUsed: 10, multi: 1, maxMulti: 2 });

  await during(modes.open());
  expect(names().at(-1)).toBe('Yoga');
  expect(held().modes.at(-1)?.displays).toHaveLength(8);
  expect(held().menu?.modes.find(({ multisport }) => multisport)).toMatchObject({
    name: 'Strange day',
    legs: ['Yoga', 'Running', 'Yoga'],
  });
  // “Running” is now the middle leg of “Strange day”. Deleting it would leave that entry with a
  // leg that no longer exists, so it is refused.
  await during(modes.remove({ name: 'Running' }));
  expect(lastAlert()).toContain('“Running” is part of Strange day');
});

test('an edit that the watch has no room for is refused, and nothing is written', async () => {
  await lay('Loon');
  await during(modes.create('Sixth', 3));
  expect(lastAlert()).toMatch(/^The watch holds 5 sport modes/);
  // Skips the store and gives the editor two steps: the unchanged tree, then one with 200 menu
  // entries. The second doesn't fit, and the refusal must come before the first is written.
  await during(
    linkedJob(() =>
      applySportModeEdit(
        (tree) => [tree, { ...tree, sport_modes: Array(200).fill(tree.sport_modes[0]) }],
        () => {},
      ),
    ).catch((error) => expect(error.message).toMatch('no room for that')),
  );
  // Covers both refusals, that of the sixth mode and that of the oversized tree.
  expect(writes()).toBe(0);
});

test.each([
  ['Emu', 63],
  ['Loon', 16],
  ['Duck', 16],
] as const)('a name on %s has up to %i characters', async (codename, length) => {
  await lay(codename);
  expect(longestName(held())).toBe(length);
});

// 32 times “é” is within the 63 characters of Emu, but makes 64 bytes in UTF-8 and is refused. “Ž”
// and “ý” can be stored while “ť” can't, so accents alone are no problem.
test.each([
  ['Running', 'The watch already has a mode of this name.'],
  ['é'.repeat(32), 'This name is too long for the watch.'],
  ['Žluť', 'The watch has no character “ť”.'],
  ['Žlutý', null],
])('a new mode can be named %j unless there is a problem: %j', async (name, problem) => {
  await lay('Emu');
  expect(newNameProblem(name, names(), held())).toBe(problem);
});

test('of two modes with the same name, the right one is changed', async () => {
  await lay('Emu');
  const [, second] = names();
  // The store changes modes by position and doesn't refuse a name that is taken, so two modes are
  // now called “Running”.
  await during(modes.changeMode(1, { name: 'Running' }));
  await during(modes.changeMode(1, { name: 'Twin' }));
  expect([names()[0], names()[1], menu()[1]]).toEqual(['Running', 'Twin', 'Twin']);
  await during(modes.changeMode(1, { name: 'Running' }));
  // The name alone would fit both modes; the position picks the second.
  await during(modes.remove({ name: 'Running', position: 1 }));
  expect(names()).toContain('Running');
  expect(names()).not.toContain(second);
  // The mode left at position 0 still has the activity of the original “Running”, so the other one
  // was deleted.
  expect(held().modes[0]?.settings.activityId).toBe(3);
});

test('over Bluetooth, a change keeps what other screens have written, and doesn’t reconnect', async () => {
  const { port } = setting;
  // `lay` would plug the watch in. Here it is only offered over Bluetooth, and is connected before
  // the store first reads it.
  watch = createVirtualWatch('Emu', { logs: [] });
  port.offerBluetooth(watch);
  await port.ble.scanAndConnect();
  setBleTransportActive(true);
  await during(modes.open());
  // Writes past the store, as another screen would: it reads the region, patches one mode and
  // writes the result, so the held modes are out of date afterwards.
  const changeElsewhere = async (changes: ModeChanges) => {
    const image = base64ToBytes(await readCustomModesRaw());
    await writeCustomModesRaw(bytesToBase64(changeMode(image, { name: 'Running' }, changes)));
  };
  await changeElsewhere({ hrHigh: 199 });
  // The held modes still have the old `hrHigh`. It survives because the change patches the
  // region's bytes and doesn't write back what is held.
  await during(modes.changeMode(0, { autolap: 400 }));
  expect(held().modes[0]?.settings).toMatchObject({ hrHigh: 199, autolap: 400 });
  await changeElsewhere({ hrLow: 99 });
  // Reads again because the count of writes no longer matches the one noted with the held modes.
  await during(modes.catchUp());
  expect(held().modes[0]?.settings).toMatchObject({ hrLow: 99, autolap: 400 });
  expect(port.control.operations()).not.toContain('connect');
});

test('half-written sport modes stay as they are for the phone that can repair them', async () => {
  await lay('Emu');
  const { base } = watch.model.regions.CustomModes!;
  // The damage still lets the modes be read. If nothing were held, the change below would end
  // without an alert.
  watch.memory.erase(base + 2048);
  await during(modes.open());
  await during(modes.changeMode(0, { autolap: 400 }));
  expect(lastAlert()).toMatch(/^The sport modes on the watch are damaged/);
  expect(writes()).toBe(0);
});

test('a write that didn’t arrive is reported, and the screen shows what the watch holds', async () => {
  await lay('Emu');
  const { control } = setting.port;
  // The write is reported as successful although nothing reaches the watch, so only a comparison
  // with the watch's content can reveal it.
  control.answerNext('writeCustomModesRaw', true);
  await during(modes.changeMode(0, { autolap: 400 }));
  expect(lastAlert()).toBe('The watch didn’t keep this change.');
  // 400 was shown during the write. The reading after the failure brings back the 1000 that the
  // watch holds.
  expect(held().modes[0]?.settings.autolap).toBe(1000);

  await during(modes.remove({ name: 'Home trainer' }));
  control.delay(10);
  const made = modes.create('Yoga', 10);
  // Lets the creation run for a second first, so the refusal goes to a write that starts later
  // than that.
  await setting.phone.clock.advance(1000);
  control.answerNext('writeCustomModesRaw', false);
  await during(made);
  expect(lastAlert()).toBe('The watch refused this change.');
  expect(names()).not.toContain('Yoga');
});

test('after a connection was lost during a write, the screen shows what the watch holds as soon as it is back', async () => {
  await lay('Emu');
  const { control } = setting.port;
  control.delay(10);
  const renaming = modes.changeMode(0, { name: 'Course' });
  // Moves the clock in small steps until the write has begun, to lose the connection at a known
  // point.
  while (!control.operations().includes('writeCustomModesRaw')) await setting.phone.clock.advance(5);
  // 12 ms outlast the delay of 10, so the write gets through before the watch is unplugged, and
  // “Course” is found on it later.
  await setting.phone.clock.advance(12);
  setting.port.unplug(watch);
  await during(renaming);
  expect(modes.get()).toMatchObject({
    held: null,
    readError: expect.stringMatching(/^No watch is connected/),
  });
  // Nothing is held, so this does nothing, and the count stays at the one write from before.
  await during(modes.changeMode(0, { name: 'Again' }));
  expect(writes()).toBe(1);
  setting.port.plugIn(watch);
  // With nothing held, the linked watch's serial can't match, which makes `catchUp` read.
  await during(modes.catchUp(deviceInfo(watch)));
  expect(names()[0]).toBe('Course');
  await during(modes.changeMode(0, { name: 'Again' }));
  expect(names()[0]).toBe('Again');
});

test('a region that the app doesn’t fully understand gets only small changes', async () => {
  await lay('Emu');
  const { base, size } = watch.model.regions.CustomModes!;
  // The region's last byte is no longer the filler 255. Writing a whole new tree would lose it, so
  // creating a mode is refused, while a change of a few bytes in place is allowed.
  watch.memory.write(base + size - 1, Uint8Array.of(0));
  await during(modes.create('Yoga', 10));
  expect(lastAlert()).toContain('nothing was written');
  await during(modes.changeMode(0, { autolap: 400 }));
  expect(held().modes[0]?.settings.autolap).toBe(400);
  expect(watch.memory.read(base + size - 1, 1)).toEqual(Uint8Array.of(0));
});

test('on a first-generation watch, only a mode’s settings are changed', async () => {
  await lay('Duck');
  // The address and size of the region where this generation keeps its modes.
  const before = watch.memory.read(8192, 16384);
  await during(modes.changeMode(1, { name: 'A name that is too long' }));
  const { files } = setting.phone;
  // The first change has left a copy of the region as it was before the write.
  const [copy] = await files.list(`${BACKUPS_DIR}/LegacySportModes/${watch.serial}`);
  expect(await files.readBase64(copy!.path)).toBe(bytesToBase64(before));
  // 70000 doesn't fit in 16 bits and is stored as 65535, the highest value that does. The
  // 23-character name above is cut to 16.
  await during(modes.changeMode(1, { autolap: 70000, hrLimitsUse: 1 }));
  await during(modes.open());
  expect(held()).toMatchObject({ isLegacy: true, menu: null });
  expect(held().modes[1]?.settings).toMatchObject({
    name: 'A name that is t',
    autolap: 65535,
    hrLimitsUse: 1,
  });
  const after = watch.memory.read(8192, 16384);
  const changed = [...after.keys()].filter((at) => before[at] !== after[at]);
  // The first and last changed bytes are less than 38 apart, so the rest of the region, other
  // modes included, is untouched.
  expect(changed.at(-1)! - changed[0]!).toBeLessThan(38);
});

test('a change is written only to the watch on the screen, not to another one that is plugged in', async () => {
  await lay('Emu');
  setting.port.unplug(watch);
  const other = setting.plugIn('Finch', { logs: [] });
  // The store still holds the modes of the unplugged watch. Their serial is compared with the
  // connected one before anything is written.
  await during(modes.changeMode(0, { name: 'Mine' }));
  expect(lastAlert()).toMatch(/^Another watch/);
  expect(writes()).toBe(0);
  // The reading after a failed change has already brought in the other watch's modes.
  expect(held().serial).toBe(other.serial);
});

test('a deletion that the user chose for one watch isn’t done on the next, even while that one is being read', async () => {
  await lay('Emu');
  const asked = held();
  setting.port.unplug(watch);
  // The same model with the same modes, so only the serial tells the two watches apart.
  watch = setting.plugIn('Emu', { logs: [] });
  setting.port.control.delay(10);
  const reading = modes.catchUp(deviceInfo(watch));
  // The deletion waits for the reading to end; otherwise it would be dropped silently because a
  // job is running. It then checks the serial of `asked`, not that of the newly read watch.
  await during(Promise.all([reading, modes.remove({ name: 'Running', position: 0 }, asked)]).then(() => {}));
  expect(lastAlert()).toMatch(/^Another watch/);
  expect(writes()).toBe(0);
  expect(held()).toMatchObject({ serial: watch.serial, modes: asked.modes });
});

test('a job that waits for another one says so', async () => {
  setting.plugIn('Emu', { logs: [] });
  // Occupies the watch for 5 seconds. `lay` isn't used, since it would wait for the reading to
  // finish.
  const other = linkedJob(() => sleep(setting.phone.clock, 5000));
  const reading = modes.open();
  // Checked before the clock moves, while the other job is still running.
  expect(modes.get().job).toEqual({ phase: 'waiting' });
  await during(Promise.all([other, reading]).then(() => {}));
  expect(modes.get()).toMatchObject({ job: null, readError: null });
});
