/*
 * Runs the settings panel against virtual watches, from typed text to the value that the watch
 * holds. A test plugs in a watch by codename, calls `show` to read it, then types, saves or
 * writes, and looks at the panel's state, the phone's alerts and the operations that the port
 * recorded. `port.control` makes an operation fail, give a set answer or take time. Where
 * operations take time, the test has to move the phone's clock itself, or the pending promise
 * would not settle.
 */
import { expect, test } from 'vitest';
import { phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import { canChange, createSettingsPanel, fieldText, homeOf, isUnsaved, valueText } from './settingsPanel.ts';
import { settingOf } from './watchSetting.ts';

test('typed numbers are checked, written, and shown as the watch has them', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  plugIn('Emu');
  const panel = createSettingsPanel();
  await panel.show();
  // Looked up afresh on each call, because a confirmed write puts new setting objects into the
  // state and an old one would keep the old value.
  const setting = (key: string) => settingOf(panel.get().read!.settings, key)!;
  const weight = () => setting('body_weight');
  const saveWeight = async (text: string) => {
    panel.type('body_weight', text);
    await panel.save(weight());
    return phone.dialogs.alerts.at(-1)?.message;
  };
  panel.type('body_height', '180.5');
  await panel.save(setting('body_height'));
  // The height has no scale, so `save` rounds 180.5 to a whole number before writing.
  expect(fieldText(panel.get(), setting('body_height'))).toBe('181');
  expect(phone.dialogs.alerts).toEqual([]);
  expect(await saveWeight('heavy')).toBe('This is not a number.');
  expect(await saveWeight('251')).toBe('251 is out of range. Enter 30 to 250.');
  // The one write is that of the height. Both refused weights were stopped before the watch was
  // asked.
  expect(port.control.operations().filter((name) => name === 'writeSettingsRaw')).toHaveLength(1);
  // A decimal comma, a leading space and the unit are all accepted.
  await saveWeight(' 72,355 kg');
  expect(fieldText(panel.get(), weight())).toBe('72.36');

  // The write is answered with success but not carried out, so the value read afterwards is still
  // the old one.
  port.control.answerNext('writeSettingsRaw', true);
  expect(await saveWeight('80')).toBe('The watch didn’t keep this change.');
  // The confirmed value replaces the typed 80, even though the save failed.
  expect(fieldText(panel.get(), weight())).toBe('72.36');
});

test('after a failed read, the settings stay visible but can’t be changed', async () => {
  const { port, plugIn } = phoneWithWatch();
  plugIn('Emu');
  const panel = createSettingsPanel();
  await panel.show();
  expect(canChange(panel.get(), 'tones')).toBe(true);
  port.control.failNext('readSettingsRaw', 'No answer');
  await panel.show();
  // Only a successful read replaces `read` and `hasGlonass`, so both survive; it is the phase that
  // blocks changes.
  expect(panel.get()).toMatchObject({ phase: 'error', error: 'No answer', hasGlonass: true });
  expect(panel.get().read?.settings).toHaveLength(32);
  // `write` returns early here, without an alert.
  await panel.write('tones', 0);
  expect(port.control.operations()).not.toContain('writeSettingsRaw');
});

test('a change is written only to the watch on the screen, and another watch then shows its own settings', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const first = plugIn('Emu');
  const panel = createSettingsPanel();
  await panel.show();
  const shown = () => settingOf(panel.get().read!.settings, 'max_hr')!;
  await panel.write('max_hr', 170);
  panel.type('max_hr', '175');

  port.unplug(first);
  await panel.save(shown());
  expect(phone.dialogs.alerts.at(-1)?.message).toMatch(/^No watch is connected/);
  // The failed save brought no confirmed value, so the typed text is kept for another try.
  expect(fieldText(panel.get(), shown())).toBe('175');

  plugIn('Emu');
  await panel.save(shown());
  expect(phone.dialogs.alerts.at(-1)?.message).toMatch(/^Another watch is connected now/);
  // This is the second watch's own value. The refused save makes the panel read again, and a new
  // serial number discards the typed 175.
  expect(fieldText(panel.get(), shown())).toBe('188');
});

test('without a watch, or after a connection was lost during a write, nothing can be changed until one is read', async () => {
  const { phone, port, plugIn } = phoneWithWatch();
  const panel = createSettingsPanel();
  await panel.show();
  expect(panel.get()).toMatchObject({ read: null, isMissing: true });
  const watch = plugIn('Emu');
  await panel.show();
  expect(panel.get().isMissing).toBe(false);
  const shown = () => settingOf(panel.get().read!.settings, 'max_hr')!.value;
  expect(shown()).toBe(188);

  port.control.delay(10);
  const writing = panel.write('max_hr', 170);
  // Stops as soon as the write has been sent but not yet answered.
  while (!port.control.operations().includes('writeSettingsRaw')) await phone.clock.advance(5);
  // 12 is more than the delay of 10, so the write reaches the watch before the plug is pulled, but
  // its confirmation is cut off.
  await phone.clock.advance(12);
  port.unplug(watch);
  await phone.clock.during(writing);
  expect(canChange(panel.get(), 'max_hr')).toBe(false);
  port.plugIn(watch);
  await phone.clock.during(panel.show());
  // The change had arrived in spite of the lost connection, which only a new read can show.
  expect(shown()).toBe(170);
  expect(canChange(panel.get(), 'max_hr')).toBe(true);
});

// The columns are the moment of the loss, the value the watch then holds, and whether the typed
// 170 still counts as unsaved.
test.each([
  ['before', '188', true],
  ['after', '170', false],
])(
  'a typed value counts as saved only once the watch reports it, if the connection is lost %s the write',
  async (moment, held, unsaved) => {
    const { phone, port, plugIn } = phoneWithWatch();
    const watch = plugIn('Emu');
    const panel = createSettingsPanel();
    await panel.show();
    const setting = () => settingOf(panel.get().read!.settings, 'max_hr')!;
    port.control.delay(10);
    panel.type('max_hr', '170');
    const saving = panel.save(setting());
    while (!port.control.operations().includes('writeSettingsRaw')) await phone.clock.advance(5);
    if (moment === 'after') await phone.clock.advance(12);
    port.unplug(watch);
    await phone.clock.during(saving);
    // True in both cases: until the next read, the panel knows only the old 188.
    expect(isUnsaved(panel.get(), setting())).toBe(true);
    port.plugIn(watch);
    await phone.clock.during(panel.show());
    expect(valueText(setting())).toBe(held);
    expect(isUnsaved(panel.get(), setting())).toBe(unsaved);
    // The same text from two sources: the kept typed text if the write was lost, otherwise the
    // value from the watch.
    expect(fieldText(panel.get(), setting())).toBe('170');
  },
);

test('a value that was never set on a first-generation watch can be set, and nonsense is refused', async () => {
  const { phone, plugIn } = phoneWithWatch();
  const watch = plugIn('Duck');
  // Clears bytes 48 to 51, which hold the weight and the birth year, two bytes each.
  watch.settings.fill(0, 48, 52);
  const panel = createSettingsPanel();
  await panel.show();
  const setting = (key: string) => settingOf(panel.get().read!.settings, key)!;
  const save = async (key: string, text: string) => {
    panel.type(key, text);
    await panel.save(setting(key));
    return phone.dialogs.alerts.at(-1)?.message;
  };
  expect(['weight', 'birth_year'].map((key) => fieldText(panel.get(), setting(key)))).toEqual(['', '']);
  expect(await save('weight', '0')).toMatch(/^0 is out of range/);
  expect(await save('birth_year', '2030')).toMatch(/^2030 is out of range/);
  // Calls `write` directly, which skips the range check in `save`, so the refusal comes from the
  // check just before sending.
  await panel.write('backlight_brightness', 105);
  expect(phone.dialogs.alerts.at(-1)?.message).toMatch(/^105 is out of range/);
  // Emptied so that `undefined` from `save` below means that no new alert appeared.
  phone.dialogs.alerts.length = 0;
  expect(await save('weight', '70')).toBeUndefined();
  expect(await save('birth_year', '1990')).toBeUndefined();
  expect(['weight', 'birth_year'].map((key) => fieldText(panel.get(), setting(key)))).toEqual(['70', '1990']);
});

test('the home of a Dedozev can be typed as people write coordinates', async () => {
  const { plugIn } = phoneWithWatch();
  plugIn('Hoopoe');
  const panel = createSettingsPanel();
  await panel.show();
  panel.type('home_latitude', "33°54' S");
  await panel.save(settingOf(panel.get().read!.settings, 'home_latitude')!);
  // 54 minutes are 0.9 degrees, and S makes the latitude negative.
  expect(homeOf(panel.get()).lat).toBeCloseTo(-33.9, 5);
});
