/*
 * Tests reading and writing settings on virtual watches of several models, without the panel, and
 * two features that build on it: the wearer's heart rate profile and the activity class. The
 * helpers `read` and `write` collect the progress reports and return the last one, so a failed
 * write is seen as a report with phase `error`, not as an exception. Most tests read first,
 * because a write needs the formats from that read. Operations recorded by the port show whether
 * anything was sent at all.
 */
import { beforeEach, expect, test } from 'vitest';
import { markActivitySynced } from '../../library/store/activityStore.ts';
import { saveIntervalsIcuCredentials } from '../../services/intervalsClient.ts';
import { type PhoneWithWatch, phoneWithWatch } from '../../virtual/test/phoneWithWatch.ts';
import type { Codename } from '../../virtual/watch/models.ts';
import { loadHrProfile } from '../wearer.ts';
import { isWritablePersonalField } from './personalSettings.ts';
import type { WatchSetting } from './watchSetting.ts';
import {
  type ReadSettings,
  readAmbitSettings,
  readWatchMaxRestHr,
  refreshActivityClassOnWatch,
  type SettingWriteProgress,
  writeAmbitSetting,
  writeLegacyPersonalSetting,
} from './watchSettings.ts';

/**
 * Filled before each test; the empty object only satisfies the types until then.
 */
let { phone, port, plugIn }: PhoneWithWatch = {} as PhoneWithWatch;
beforeEach(() => {
  // A new phone and port each time, so that stored values, prepared failures and recorded
  // operations don't reach the next test. The outer parentheses are needed, or the braces would be
  // parsed as a block.
  ({ phone, port, plugIn } = phoneWithWatch());
});

async function read(): Promise<ReadSettings> {
  const reports: { phase: string }[] = [];
  await readAmbitSettings((progress) => reports.push(progress));
  // Also makes a failed read stop the test here, instead of passing on a report without settings.
  expect(reports.map(({ phase }) => phase)).toEqual(['connecting', 'reading', 'done']);
  return reports.at(-1) as ReadSettings;
}

async function write({ fields, writeDevice }: ReadSettings, key: string, value: number) {
  const reports: SettingWriteProgress[] = [];
  const report = (progress: SettingWriteProgress) => reports.push(progress);
  // Chooses by the same condition as the panel: named numbers are written wherever there is no
  // settings object that the app can change.
  await (fields && writeDevice
    ? writeAmbitSetting(key, value, fields, writeDevice, report)
    : writeLegacyPersonalSetting(key, value, report));
  return reports.at(-1)!;
}

/** A different value that a person could choose. */
function otherValue({ kind, value, choices, min = 0 }: WatchSetting): number {
  // Comes first because a setting with choices accepts only certain numbers, so `min + 1` might
  // not be one of them.
  if (choices) return choices.findLast((choice) => choice.value !== value)!.value;
  if (kind === 'bool') return 1 - value;
  // Half the coordinate with the opposite sign stays within the limits and differs unless it is 0.
  // Other numbers get the lowest value plus one, for example 31 for a minimum of 30.
  return kind === 'coord' ? -value / 2 : min + 1;
}

// The number is how many settings the model shows. For Duck it is the whole table of personal
// fields, 21.
test.each<[Codename, number]>([
  ['Emu', 32],
  ['Loon', 38],
  ['Hoopoe', 13],
  ['Duck', 21],
])('every setting of %s can be changed, and no other changes with it', async (codename, count) => {
  plugIn(codename);
  let before = await read();
  expect(before.settings).toHaveLength(count);
  for (const setting of before.settings) {
    // Skips `storm_alarm` on Duck, which is shown but has no position to write to.
    if (before.readOnly && !isWritablePersonalField(setting.key)) continue;
    const value = otherValue(setting);
    expect(await write(before, setting.key, value), setting.key).toMatchObject({ phase: 'done' });
    const after = await read();
    // Compares by position, so both reads must list the settings in the same order.
    const changed = after.settings.filter((now, at) => now.value !== before.settings[at]!.value);
    expect(changed.map(({ key }) => key)).toEqual([setting.key]);
    expect(changed[0]!.value).toBeCloseTo(value, 1);
    // Changes pile up on the watch, so each one is compared with the state just before it.
    before = after;
  }
});

test('the settings of the Vertical can only be read', async () => {
  plugIn('Kaka');
  expect(await read()).toMatchObject({ readOnly: true, deviceName: 'Suunto Ambit3 Vertical' });
});

test('a setting is written only to the watch on the screen', async () => {
  const peak = plugIn('Emu');
  const shown = await read();
  port.unplug(peak);
  // One watch with a settings object and one with named numbers: the Emu's settings must reach
  // neither.
  for (const codename of ['Jabiru', 'Duck'] as const) {
    const other = plugIn(codename);
    expect(await write(shown, 'max_hr', 180)).toMatchObject({
      error: expect.stringMatching(/^Another watch/),
    });
    port.unplug(other);
  }
  port.plugIn(peak);
  // If the watch gives no identity, it can't be matched with the one on the screen, so the write
  // is refused even though it is the right watch.
  for (const nobody of [null, { name: '', model: '' }]) {
    port.control.answerNext('getDeviceInfo', nobody);
    expect(await write(shown, 'max_hr', 180)).toMatchObject({
      error: expect.stringMatching(/can’t be read/),
    });
  }
  expect(port.control.operations()).not.toContain('writeSettingsRaw');
  // The previous value of 188 confirms that none of the refused attempts changed anything.
  expect(await write(shown, 'max_hr', 180)).toMatchObject({ result: { previousValue: 188 } });
});

// The preparations are functions because the table is built before `beforeEach` has set `port`.
test.each([
  ['an answer cut short', 'Emu', () => port.control.cutNext('readSettingsRaw', 98), 'sent only part'],
  [
    'a write that never happened',
    'Emu',
    () => port.control.answerNext('writeSettingsRaw', true),
    'didn’t keep',
  ],
  ['a lost link', 'Emu', () => port.control.failNext('writeSettingsRaw', 'Link lost'), 'Link lost'],
  ['a refused write', 'Duck', () => port.control.answerNext('writePersonalSetting', false), 'refused'],
  [
    'a write that never happened',
    'Duck',
    () => port.control.answerNext('writePersonalSetting', true),
    'didn’t keep',
  ],
] as const)('%s is reported (%s)', async (_, codename, prepare, error) => {
  plugIn(codename);
  const shown = await read();
  // Must follow the first read, which would otherwise use up the prepared answer for
  // `readSettingsRaw`.
  prepare();
  expect(await write(shown, 'max_hr', 180)).toMatchObject({
    phase: 'error',
    error: expect.stringContaining(error),
  });
  // Whatever went wrong, a new read finds the old values, and the prepared fault applied only
  // once.
  expect(await readWatchMaxRestHr()).toEqual({ maxHr: 188, restHr: 52 });
});

// The same latitude of 91 fails for two reasons: Emu has no such setting, while Hoopoe has it with
// a limit of 90. The 2026 in the message is the year on the test phone's clock.
test.each([
  ['Emu', 'home_latitude', 91, expect.stringMatching(/^The watch doesn’t offer this/)],
  ['Emu', 'birth_date', 1899, '1899 is out of range. Enter 1900 to 2026.'],
  ['Hoopoe', 'home_latitude', 91, '91 is out of range. Enter -90 to 90.'],
  ['Duck', 'max_hr', 300, '300 is out of range. Enter 30 to 255.'],
  ['Duck', 'storm_alarm', 0, 'not a writable personal field: storm_alarm'],
] as const)('%s does not get %s %d', async (codename, key, value, error) => {
  plugIn(codename);
  expect(await write(await read(), key, value)).toMatchObject({ phase: 'error', error });
  expect(port.control.operations().filter((name) => name.startsWith('write'))).toEqual([]);
});

test('the health features learn about the wearer, unless the watch doesn’t identify itself', async () => {
  plugIn('Jabiru');
  port.control.failNext('getDeviceInfo', 'No answer');
  // The read still succeeds without the device information; only the name is absent, and no
  // profile is stored.
  expect(await read()).not.toHaveProperty('deviceName');
  expect(await loadHrProfile()).toBeNull();
  await read();
  expect(await loadHrProfile()).toEqual({ maxHr: 188, restHr: 52, male: true });
});

const hours = (hours: number) => ({ moving_time: hours * 3600 });
// The columns are the model, the activities that the service returns, the outcome, and the class
// on the watch afterwards. In the first row, 30 + 12 hours come with an entry that has no moving
// time and gives its elapsed time as text. 24 hours in four weeks, 6 a week, match the 7.5 that
// Emu already has, so nothing is written.
test.each<[Codename, object[], string, number]>([
  ['Emu', [hours(30), hours(12), { moving_time: null, elapsed_time: '3600' }], 'written', 8.5],
  ['Jabiru', [{ moving_time: 0, elapsed_time: 3600 }, hours(2)], 'written', 5],
  ['Jabiru', [], 'written', 1],
  ['Emu', [hours(24)], 'unchanged', 7.5],
  ['Hoopoe', [hours(24)], 'unsupported', 0],
  ['Kaka', [hours(50)], 'unsupported', 7.5],
  // The service doesn't report how long activities from Strava were.
  ['Emu', [hours(2), { start_date_local: '2026-06-10T08:00:00', source: 'STRAVA' }], 'skipped', 7.5],
])(
  'the activity class of %s follows four weeks of training (%j): %s',
  async (codename, activities, outcome, shown) => {
    plugIn(codename);
    // Without credentials for the service there is nothing to base a class on.
    expect(await refreshActivityClassOnWatch()).toBe('skipped');
    await saveIntervalsIcuCredentials('i1', 'key');
    // The pattern also checks the requested period: 18 May to 15 June is 28 days.
    phone.http.answer(/activities\?oldest=2026-05-18&newest=2026-06-15T23:59:59$/, { json: activities });
    expect(await refreshActivityClassOnWatch()).toBe(outcome);
    const { settings } = await read();
    // Hoopoe has no such setting, which is why its row expects 0.
    expect(settings.find(({ key }) => key === 'activity_level')?.value ?? 0).toBe(shown);
  },
);

test('an account that receives no activities yet says nothing about the training', async () => {
  plugIn('Jabiru');
  await saveIntervalsIcuCredentials('i1', 'key');
  phone.http.answer(/activities/, { json: [] });
  // The app knows of a run within the four weeks, so the service's empty list can't mean that
  // there was no training. Without this record, an empty list sets the class to 1, as in the table
  // above.
  await markActivitySynced({
    id: 'a',
    date: '2026-06-10T08:00:00.000Z',
    synced_at: 1,
    gpx_path: '',
    duration_s: 3600,
    distance_m: 10_000,
    d_plus: 0,
    activity_type: 'Running',
    device: 'Emu',
  });
  expect(await refreshActivityClassOnWatch()).toBe('skipped');
});

test.each<Codename>(['Emu', 'Duck'])(
  'a connection that is lost before a write to %s is reported as such',
  async (codename) => {
    plugIn(codename);
    const before = await read();
    // Fails the identity check that comes before the write. The message must be that of the
    // connection, not that another watch is connected.
    port.control.failNext('getDeviceInfo', 'The cable was pulled out');
    expect(await write(before, 'tones', 2)).toMatchObject({
      phase: 'error',
      error: 'The cable was pulled out',
    });
  },
);
