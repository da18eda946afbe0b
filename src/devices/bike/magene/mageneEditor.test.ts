/*
 * Runs the editor and the byte formats below it against a virtual phone and a virtual C406. The
 * first tests go through the editor's own methods and check both its state and what the device has
 * in memory, with the virtual clock moved by hand where the moment of an edit matters. The later
 * ones call the page edits, the two block formats and the device commands directly. Each test
 * starts with a new phone, a paired device and an editor that hasn't loaded anything.
 */
import { beforeEach, expect, test } from 'vitest';
import { movedBy } from '../../../base/lists.ts';
import { sleep } from '../../../phone/clock.ts';
import { intervalsApi, saveIntervalsIcuCredentials } from '../../../services/intervalsClient.ts';
import { type PhoneWithBikes, phoneWithBikes } from '../../../virtual/test/phoneWithBikes.ts';
import { setKnownMagene } from '../bikePreferences.ts';
import { decodePages, encodePages } from './dataPages.ts';
import { localOffsetSeconds, readInfo, setTime, setTimezone, withMagene } from './device.ts';
import { decodeSettings, type MageneSettings, patchSettings } from './deviceSettings.ts';
import { arePagesChanged, createMageneEditor, settingsChanges } from './mageneEditor.ts';
import { withFieldAdded, withFieldDropped, withNewPage, withoutPage } from './pageEdits.ts';
import { setProfile } from './riderProfile.ts';
import { rideName } from './rides.ts';
import { autoLapChange, autoLapSwitch } from './settingRows.ts';

let bikes: PhoneWithBikes;
let editor: ReturnType<typeof createMageneEditor>;
beforeEach(async () => {
  bikes = phoneWithBikes();
  // The editor takes the address from this preference when it loads, so without it every load
  // would end in the phase "none".
  await setKnownMagene({ address: bikes.magene.address, name: 'C406' });
  editor = createMageneEditor();
});

test('profile, screens and settings are changed on the device, each over its own connection', async () => {
  const { during, phone, magene } = bikes;
  await saveIntervalsIcuCredentials('i1', 'key');
  const sportSettings = [{ id: 1, types: ['Ride'], ftp: 238 }];
  // The answer has to be ready before the load, because loading ends with the comparison. Its 238
  // W and 64.5 kg differ from the 220 W and 66.2 kg on the device, which gives applyProfile
  // something to send.
  phone.http.answer(intervalsApi(), { json: { sportSettings, icu_weight: 64.5, sex: 'F' } });
  await during(editor.load());
  expect(editor.get()).toMatchObject({ phase: 'ready', profile: { ftp: 220, weight: 66.2 } });

  await during(editor.applyProfile());
  expect(editor.get()).toMatchObject({
    profile: { ftp: 238, weight: 64.5, bikeWeight: 10 },
    comparison: { diffs: [] },
    outcome: { action: 'profile', text: 'Profile saved ✓' },
  });

  editor.setPages(withNewPage(editor.get().pages));
  await during(editor.savePages());
  expect(editor.get().outcome?.text).toBe('Data screens saved ✓');
  // The screens count from 0, so the new one at 3 is the fourth.
  expect(magene.contents()[0]).toMatchObject({ screens: { 3: [16, 177] } });
  expect(arePagesChanged(editor.get())).toBe(false);

  editor.change({ hrAlert: 170, backlightDuration: 60, ...autoLapSwitch(editor.get().settings, true) });
  // Only fields that differ from the stored ones are listed. The 100 that the switch fills in is
  // in tenths of a kilometre, so 10 km, if laps go by distance.
  expect(settingsChanges(editor.get())).toEqual({
    hrAlert: 170,
    backlightDuration: 60,
    autoLap: 1,
    autoLapValue: 100,
  });
  await during(editor.saveSettings());
  expect(editor.get().storedSettings).toMatchObject({
    hrAlert: 170,
    backlightDuration: 60,
    autoLapValue: 100,
  });

  await during(editor.calibrateAltitude());
  expect(magene.memory.altitudeFixes).toBe(1);
  // The pattern matches "disconnect" too. The load and the four actions make five pairs, and their
  // strict alternation shows that no two connections overlap.
  const links = magene.control.operations().filter((name) => /connect/.test(name));
  expect(links).toEqual(Array(5).fill(['connect', 'disconnect']).flat());
});

test('a screen that has to wait for another job says so', async () => {
  const { during, magene } = bikes;
  const { clock } = bikes.phone;
  // Started first and not awaited, this job occupies the queue for a second, so the load below has
  // to wait behind it.
  const job = withMagene(magene.address, () => sleep(clock, 1000));
  const loading = editor.load();
  await clock.advance(1);
  expect(editor.get()).toMatchObject({ phase: 'loading', isWaiting: true });
  // Both are awaited together, since the load can't finish before the job does.
  await during(Promise.all([job, loading]));
  expect(editor.get()).toMatchObject({ phase: 'ready', isWaiting: false });
});

test('edits made while the device stores earlier ones are kept as unsaved', async () => {
  const { during } = bikes;
  await during(editor.load());
  editor.change({ hrAlert: 170 });
  // Not awaited on purpose: saveSettings takes its snapshot of the state during this call, so the
  // change on the next line counts as made later.
  const savingSettings = editor.saveSettings();
  editor.change({ backlightDuration: 60 });
  await during(savingSettings);
  expect(editor.get().storedSettings?.hrAlert).toBe(170);
  expect(settingsChanges(editor.get())).toEqual({ backlightDuration: 60 });

  const pages = withNewPage(editor.get().pages);
  editor.setPages(pages);
  const savingPages = editor.savePages();
  // Unlike the settings, the pages are taken from the state only once the connection is open.
  // Without this step the second new screen would be part of the save.
  await bikes.phone.clock.advance(6);
  editor.setPages(withNewPage(pages));
  await during(savingPages);
  expect(editor.get()).toMatchObject({ storedPages: pages, pages: withNewPage(pages) });
});

test('the editor shows when a device keeps its old screens, is asleep, or isn’t paired', async () => {
  const { during, magene } = bikes;
  await during(editor.load());
  editor.setPages(withoutPage(editor.get().pages, 0));
  const saving = editor.savePages();
  // The write is the second command.
  await bikes.phone.clock.advance(6);
  // The write isn't confirmed, and the block read back afterwards differs from the one sent, which
  // writePages reports as a failure.
  magene.control.answerNext('write', undefined);
  await during(saving);
  expect(editor.get().outcome).toMatchObject({
    text: 'The C406 didn’t accept the new screens',
    isFailure: true,
  });

  magene.switchOff();
  await during(editor.load());
  expect(editor.get()).toMatchObject({ phase: 'error', error: 'The C406 does not answer' });
  await setKnownMagene(null);
  // Without a known device, load opens no connection, so this one needs no help from the virtual
  // clock.
  await editor.load();
  expect(editor.get().phase).toBe('none');
});

test('edits that the device would not accept change nothing', () => {
  // The first screen has the fewest fields allowed and the second the most, so dropping from one
  // and adding to the other both hit a limit. An edit that is refused returns the very same array.
  const pages = [
    [16, 177],
    [16, 17, 18, 19, 20, 26, 27, 28],
  ];
  expect(withFieldDropped(pages, 0)).toBe(pages);
  expect(withFieldAdded(pages, 1)).toBe(pages);
  expect(movedBy(pages, 1, 1)).toEqual(pages);
  expect(movedBy(movedBy(pages, 1, -1), 0, 1)).toEqual(pages);
  expect(withoutPage([[16, 177]], 0)).toEqual([[16, 177]]);
  // In tenths of a kilometre, 7.25 km is 72.5 and rounds to 73, while 0.1 and 5000 are brought to
  // the nearest accepted values, 1 and 1000.
  expect([7.25, 0.01, 500].map((km) => autoLapChange({ autoLapType: 0 }, km).autoLapValue)).toEqual([
    73, 1, 1000,
  ]);
});

const hex = (text: string) => Uint8Array.from(text.split(' '), (byte) => Number.parseInt(byte, 16));
test('data screens are decoded and encoded, and wrong ones refused', () => {
  // Two pages in 6 bytes. The 07 lies beyond the stated length and is left out.
  expect(decodePages(hex('02 06 02 10 11 02 20 21 07'))).toEqual([
    [16, 17],
    [32, 33],
  ]);
  expect(() => decodePages(hex('03 06 02 10 11 02 20 21'))).toThrow('says 3 pages, has 2');
  expect(() => decodePages(hex('02 09 02 10 11'))).toThrow('says 9 bytes, has 3');
  // The page claims 5 fields, so it would end at 0 + 1 + 5 = 6 in a body of 2 bytes.
  expect(() => decodePages(hex('01 02 05 10'))).toThrow('truncated page');
  const layout = (pages: number, fields: number, code = 16) => Array(pages).fill(Array(fields).fill(code));
  // The 28 screens take 252 bytes, and the two bytes of the head make 254.
  expect(encodePages(layout(28, 8))).toHaveLength(254);
  expect(() => encodePages(layout(30, 8))).toThrow('too many fields');
  expect(() => encodePages(layout(31, 2))).toThrow('1..30 screens');
  expect(() => encodePages(layout(1, 1))).toThrow('screen 1: 2..8 fields');
  expect(() => encodePages(layout(1, 2, 12))).toThrow('screen 1: unknown field code 0xc');
});

// A reply of 24 bytes holds all 15 fields. One of 20 bytes ends after powerAlert, which leaves 12,
// and one of 19 is refused whatever the changes are, even none.
test.each<[number, MageneSettings, string]>([
  [24, { hrAlert: 99 }, 'hrAlert=99 is outside what the device accepts'],
  [24, { timezoneOffset: 0 }, 'timezoneOffset is not a writable setting on this device'],
  [20, { autoLap: 1 }, 'autoLap is not a writable setting on this device'],
  [19, {}, 'unsupported settings block (19-byte reply)'],
])('a settings reply of %d bytes refuses %j', (length, changes, message) => {
  expect(() => patchSettings(new Uint8Array(length), changes)).toThrow(message);
  expect(Object.keys(decodeSettings(new Uint8Array(length)) ?? {})).toHaveLength(
    { 24: 15, 20: 12 }[length] ?? 0,
  );
});

test('the device gets the phone’s time and time zone, and identifies itself', async () => {
  const { during, magene, phone } = bikes;
  await during(
    withMagene(magene.address, async () => {
      await setTime();
      // The half hour shows the two commands apart: the one for hours can only carry a whole
      // number, here -9, while the one for seconds keeps the exact -34,200.
      await setTimezone(-9.5 * 3600);
      expect(await readInfo()).toMatchObject({ model: 'C406', firmware: '1.42' });
      // A null leaves the value on the device as it was, so the FTP stays 220.
      expect(await setProfile({ weight: 72.5, ftp: null })).toMatchObject({ weight: 72.5, ftp: 220 });
    }),
  );
  const clockS = phone.clock.now() / 1000;
  expect(magene.memory).toMatchObject({ zoneHours: -9, zoneS: -34_200 });
  // The device got whole seconds, and time passes during the commands, so the clocks are compared
  // with some tolerance.
  expect(Math.abs(magene.memory.clockS - clockS)).toBeLessThan(5);
  // The sum is 0 in whatever time zone the test runs.
  expect(localOffsetSeconds() + new Date(phone.clock.now()).getTimezoneOffset() * 60).toBe(0);
  expect(rideName(1_700_000_000)).toBe('2023-11-14-22-13-20.fit');
});
