/*
 * Runs the editor against a virtual phone with a virtual Bryton, so that loads, edits and saves go
 * through the real file code. The tests read the outcome in two places: the editor's state, and
 * the files or operations of the virtual device. They cover applying the profile, saving screens
 * offline, a device swapped between load and save, and one that is unreadable or unplugged.
 */
import { expect, test } from 'vitest';
import { intervalsApi, saveIntervalsIcuCredentials } from '../../../services/intervalsClient.ts';
import { phoneWithBikes } from '../../../virtual/test/phoneWithBikes.ts';
import { createBrytonEditor } from './brytonEditor.ts';
import { readGrid, writeGrid } from './gridFile.ts';
import { writeProfile } from './profileFile.ts';
import { gridPatches, withCount, withField, withShown } from './screenEdits.ts';

const athlete = {
  sportSettings: [{ id: 1, types: ['Ride'], ftp: 265, lthr: 162, max_hr: 185 }],
  icu_weight: 66.4,
};

/**
 * The credentials and the answer have to be in place before `load`, because the comparison with
 * intervals.icu is made during it.
 */
async function openWithAthlete(json: object = athlete) {
  const bikes = phoneWithBikes();
  await saveIntervalsIcuCredentials('i1', 'key');
  bikes.phone.http.answer(intervalsApi(), { json });
  const editor = createBrytonEditor();
  await editor.load();
  return { ...bikes, editor };
}
const diffsOf = ({ comparison }: { comparison: unknown }) =>
  (comparison as { diffs: { field: string }[] }).diffs.map(({ field }) => field);

test('values from intervals.icu are written to the device, and unsaved edits of its screens stay', async () => {
  const { editor, bryton } = await openWithAthlete();
  // The athlete's threshold HR, maximum HR and weight give no difference, so applying changes just
  // these two.
  expect(diffsOf(editor.get())).toEqual(['ftp', 'map']);
  editor.edit(2, (screen) => withShown(screen, false));
  await editor.apply();
  expect(diffsOf(editor.get())).toEqual([]);
  expect(bryton.limits()).toMatchObject({ ftp: 265, isSound: true });
  // `apply` reads back the profile and the comparison but leaves the screens in the store alone.
  // Index 1 is page 2, as the screens are sorted by page.
  expect(editor.get().edited[1]!.enabled).toBe(0);
});

test('a value that the device would not accept is refused, and nothing is written', async () => {
  const sportSettings = [{ id: 1, types: ['Ride'], ftp: 700 }];
  const { editor, bryton } = await openWithAthlete({ sportSettings });
  await editor.apply();
  expect(editor.get().profileOutcome).toEqual({ text: 'ftp=700 out of [30,600]', isFailure: true });
  // The range is checked before the file is written, so a refusal can't leave a half-changed
  // profile.
  expect(bryton.control.operations()).not.toContain('writeFile');
});

test('data screens can be edited and saved without a network', async () => {
  const { phone, bryton } = phoneWithBikes();
  await saveIntervalsIcuCredentials('i1', 'key');
  phone.http.fail = true;
  const editor = createBrytonEditor();
  await editor.load();
  expect(editor.get()).toMatchObject({ phase: 'ready', comparison: { trouble: expect.any(String) } });
  // Applied from the inside out: show the screen, give it two fields, then set the second one,
  // index 1, to 81.
  editor.edit(3, (screen) => withField(withCount(withShown(screen, true), 2), 1, 81));
  await editor.saveScreens();
  expect(editor.get().screensOutcome?.text).toMatch(/^Saved to the Bryton ✓/);
  expect(bryton.contents()[0]).toMatchObject({ screens: { 2: [18, 81] } });

  editor.edit(3, (screen) => withField(screen, 1, 14));
  // Not awaited yet: the save has already taken its snapshot, so the next edit falls in the middle
  // of it.
  const saving = editor.saveScreens();
  editor.edit(2, (screen) => withShown(screen, false));
  await saving;
  const { stored, edited } = editor.get();
  // The change to 14 is now stored, while the later edit of page 2 is still there and still counts
  // as unsaved.
  expect(gridPatches(stored!, edited)).toEqual([{ page: 2, enabled: 0 }]);
});

test('changes made for one device aren’t written to the next, whose own values are shown instead', async () => {
  const { editor, bryton } = await openWithAthlete();
  editor.edit(2, (screen) => withShown(screen, false));
  /** Changes the device as if another one had taken its place. */
  const replace = async (ftp: number, enabled: number) => {
    // Writes past the editor, which therefore still holds what it read from the first device.
    await writeProfile({ ftp });
    await writeGrid([{ page: 3, enabled }], await readGrid());
    return { ...bryton.state.files };
  };
  const second = await replace(310, 1);
  await editor.saveScreens();
  expect(editor.get().screensOutcome?.text).toMatch(/^Another Bryton is connected now/);
  expect(editor.get().profile?.ftp).toBe(310);
  // Page 2 is back at 1, so the edit made for the first device is gone, and page 3 shows the
  // second device's 1.
  expect(editor.get().edited.map(({ enabled }) => enabled)).toEqual([2, 1, 1, 1, 1]);
  expect(bryton.state.files).toEqual(second);
  const third = await replace(225, 0);
  await editor.apply();
  expect(editor.get().profileOutcome?.text).toMatch(/^Another Bryton is connected now/);
  expect(bryton.state.files).toEqual(third);
});

test('a device without readable screens still shows its profile, and an unplugged one shows an error', async () => {
  const { bryton } = phoneWithBikes();
  // Without this file `readGrid` fails, which the editor turns into `stored: null` instead of an
  // error.
  delete bryton.state.files['System/Grid.ini'];
  const editor = createBrytonEditor();
  await editor.load();
  expect(editor.get()).toMatchObject({ phase: 'ready', name: 'Aero 60', stored: null });
  bryton.unplug();
  await editor.load();
  expect(editor.get()).toMatchObject({ phase: 'error', error: 'No Bryton is attached' });
});
